#pragma once

#include "platform/Published.h"

class LXBookLocation;
class ReaderViewModel;

/// Follows the loading of a reader's pages: times each, and tells of a slow or a failed one. Owned by the
/// book container.
class PageLoadMonitor : public QObject
{
    Q_OBJECT

public:
    /// Failures are reported on the window of `view`.
    PageLoadMonitor(ReaderViewModel& reader, QWidget* view);

    /// A load has been going on for long enough to show a busy indicator.
    Published<bool> isSlow;

private:
    void begin();
    void finish();
    void reportFailure(const LXBookLocation& location, const QString& error);

    ReaderViewModel& m_reader;
    QWidget* m_view;
    std::optional<std::chrono::milliseconds> m_beginning;
    Timer m_patience;
};
