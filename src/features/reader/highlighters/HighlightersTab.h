#pragma once

#include <QCoreApplication>

class ReaderHost;

/// Puts "My Highlighters" into the "Reader Preferences" sheet. Owned by the reader's screen.
class HighlightersTab
{
    Q_DECLARE_TR_FUNCTIONS(HighlightersTab)

public:
    explicit HighlightersTab(ReaderHost& host);

private:
    QWidget* makeView() const;

    ReaderHost& m_host;
};
