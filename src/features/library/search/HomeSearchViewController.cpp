/*
 * Lays out the search page as a grid: the band with the search box on top, and below it one cell
 * that the content and the overlay share. showContent replaces what is in that cell and repairs
 * the focus and tab order, while setSearching shows or hides the overlay. A press on the overlay
 * and an Escape both lead to resetSearch.
 */
#include "features/library/search/HomeSearchViewController.h"

#include "features/library/search/LibraryMatchViewController.h"
#include "features/study/searchresults/SearchBoxViewController.h"
#include "ui/containers/LayoutHelpers.h"
#include "ui/containers/UpdateOverlay.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Spacing.h"
#include "ui/support/TabOrder.h"
#include "ui/text/FocusEventSearchField.h"
#include "ui/views/GradientView.h"

#include <QGridLayout>
#include <QKeyEvent>

namespace {

constexpr int widestBox = 640;
constexpr int fieldHeight = 40;

// Describes the box for this page. Each of the two fixed rows pairs its texts with the kind of
// results it asks for, and the texts are passed on with “%1” still in them.
SearchBoxViewController::Setup boxSetup()
{
    using Page = HomeSearchViewController;
    return {
        .name = Page::tr("Library Search"),
        .placeholder = Page::tr("Search by ISBN, title, author or publisher..."),
        .showAllRows = {{Page::tr("%1 - in all titles"), Page::tr("View all title search results for “%1”"),
                         PreferedSearchResults::title},
                        {Page::tr("%1 - inside my books"),
                         Page::tr("View all content search results for “%1”"),
                         PreferedSearchResults::content}},
        .makeTypeAheadRow = [](const TypeAheadResults& item) {
            return new LibraryMatchViewController(item);
        }};
}

} // namespace

// The box is made in the initialiser list because its pointer is const. It gets the page before
// m_contentView and m_overlay are set, so its constructor must not reach for them.
HomeSearchViewController::HomeSearchViewController(QWidget* parent)
    : BasicView(parent), searchBox(new SearchBoxViewController(boxSetup(), *this)),
      m_contentView(new QWidget(this)), m_overlay(new UpdateOverlay(this))
{
    setBackgroundColor(Colors::PaletteTOCBackground);
    setAccessibleRole(this, QAccessible::Pane, tr("Search Page"));

    m_overlay->setAcceptsFirst(false);
    connect(m_overlay, &BasicView::pressed, this, &HomeSearchViewController::resetSearch);

    auto* grid = new QGridLayout(this);
    grid->setContentsMargins({});
    grid->setSpacing(0);
    grid->addWidget(makeHeader(), 0, 0);
    grid->addWidget(m_contentView, 1, 0);
    // Same cell as the content. The overlay was created after it and therefore lies on top.
    grid->addWidget(m_overlay, 1, 0);
    grid->setRowStretch(1, 1);
}

QWidget* HomeSearchViewController::makeHeader()
{
    searchBox->setMaximumWidth(widestBox);
    searchBox->searchField->setFixedHeight(fieldHeight);

    auto* header = new GradientView;
    // Dark in both appearances: the pale counterparts of these colours would glare.
    header->setColors(Colors::PaletteLibrarySelectTabColor.light(), Colors::ThemeColor9C.light());
    auto* row = new QHBoxLayout(header);
    row->setContentsMargins(QMargins() + Spacing::huge);
    row->addStretch();
    // Only the box has a stretch factor, so it grows first and the sides share what its maximum
    // leaves: 1000 within the margins gives a box of 640 with 180 on each side, while 500 all goes
    // to the box.
    row->addWidget(searchBox, 1);
    row->addStretch();
    return header;
}

void HomeSearchViewController::showContent(QWidget* content)
{
    // The old content is about to be deleted, and a focus inside it would be lost with it.
    if (m_contentView->isAncestorOf(window()->focusWidget()))
        searchBox->setFocus();
    myPresent(content, m_contentView);
    // New widgets join the end of the tab chain, so the order is set again after each change of
    // content.
    arrangeTabOrder({searchBox, m_contentView});
}

void HomeSearchViewController::setSearching(bool isSearching)
{
    if (!isSearching)
        return m_overlay->hide();
    m_overlay->present(tr("Searching your books,"), tr("this may take a moment!"));
}

void HomeSearchViewController::resetSearch()
{
    searchBox->setFocus(); // first, for an empty field would drop its list
    searchBox->cancelSearch();
}

// Receives the keys that the focused child leaves unhandled. Anything but Escape goes on to the
// base class.
void HomeSearchViewController::keyPressEvent(QKeyEvent* event)
{
    if (event->matches(QKeySequence::Cancel))
        resetSearch();
    else
        BasicView::keyPressEvent(event);
}
