/*
 * Sets up a page that scrolls only vertically, around an empty column which derived classes fill
 * in their constructors. Any change of the scroll position closes the card options menu.
 */
#include "features/library/search/TitleResultsPage.h"

#include "features/library/bookoptions/BookOptionsMenuCoordinator.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>
#include <QScrollBar>

namespace {

constexpr int wheelStep = 40;

} // namespace

TitleResultsPage::TitleResultsPage(BookOptionsMenuCoordinator& optionsMenu) : column(new QVBoxLayout)
{
    setAcceptsFirst(false);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    verticalScrollBar()->setSingleStep(wheelStep);
    connect(verticalScrollBar(), &QScrollBar::valueChanged, &optionsMenu,
            &BookOptionsMenuCoordinator::closeMenu);

    column->setContentsMargins(Spacing::medium, Spacing::large, Spacing::medium, Spacing::large);
    column->setSpacing(0);
    auto* page = new QWidget;
    // The page widget takes ownership of the column here, so the base class keeps only a pointer.
    page->setLayout(column);
    setDocumentView(page);
}
