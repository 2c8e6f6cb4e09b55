#pragma once

#include "state/BookState.h"

#include <QObject>

class ReaderViewModel;

/// How large and how dark the page is shown: restores and keeps a title's zoom, steps its size, and lets its
/// colour follow the program's appearance. Owned by the reader's screen.
class PagePresentation : public QObject
{
public:
    enum class Step { Smaller = -1, Larger = 1 };

    explicit PagePresentation(ReaderViewModel& reader);

    /// The text's size where that can change, or else the page's.
    bool canStepSize(Step step) const;
    void stepSize(Step step);

private:
    void restoreZoom();
    void storeScale();
    void applyBackgroundColor(bool isDark);

    ReaderViewModel& m_reader;
    BookState m_bookState;
};
