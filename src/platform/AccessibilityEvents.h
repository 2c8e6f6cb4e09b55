#pragma once

#include <QtGlobal>

/// From now on, keeps from screen readers the events of Qt's that mislead or swamp them.
void filterAccessibilityEvents();

/// Whether so many have just been passed on that a screen reader might drop the next.
bool isScreenReaderFlooded();

/// While it lives, a page takes another's place. Its hundred controls come into sight and as many go, and a
/// screen reader asks about each before it speaks of the focus. So it is told of few at a time, and only of
/// those that matter once the student has stopped at a page.
class PageChange
{
    Q_DISABLE_COPY_MOVE(PageChange)

public:
    PageChange();
    ~PageChange();
};
