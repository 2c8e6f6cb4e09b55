#pragma once

#include "ui/views/BasicScrollView.h"

class BookOptionsMenuCoordinator;
class QBoxLayout;

/// The base of the pages of the "Titles" tab: a column that scrolls as a whole, which closes a card's menu.
class TitleResultsPage : public BasicScrollView
{
    Q_OBJECT

protected:
    explicit TitleResultsPage(BookOptionsMenuCoordinator& optionsMenu);

    static QString libraryHeading() { return tr("Title Results in My Library"); }

    QBoxLayout* const column;
};
