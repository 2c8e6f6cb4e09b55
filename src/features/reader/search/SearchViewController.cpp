/*
 * Keeps the search box above a stack of pages and swaps the page as a search moves on. Each public
 * show method builds or reuses a page and hands it to present(), which alone changes the stack.
 * The results page is made at the first hits and then kept and refilled, while the other pages are
 * made for one showing and discarded when the next takes over.
 */
#include "features/reader/search/SearchViewController.h"

#include "core/Colors.h"
#include "features/reader/search/BookResultsViewController.h"
#include "features/reader/search/IntegratedBookSearchViewModel.h"
#include "features/reader/search/SearchEmptyPages.h"
#include "features/reader/search/WorkbookMatchViewController.h"
#include "features/study/searchresults/SearchBoxViewController.h"
#include "platform/Announcements.h"
#include "ui/containers/ProgressIndicatorViewController.h"
#include "ui/support/Discard.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/support/TabOrder.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>
#include <QStackedLayout>

namespace {

SearchBoxViewController::Setup searchBoxSetup()
{
    return {.name = SearchViewController::tr("Search book"),
            .placeholder = SearchViewController::tr("Search book"),
            .showAllRows = {{SearchViewController::tr("Search for %1")}},
            .makeTypeAheadRow = [](const TypeAheadResults& place) {
                return new WorkbookMatchViewController(place);
            }};
}

QWidget* makeBusyPage(const QString& text)
{
    auto* message = new BasicLabel(text, Fonts::semibold(15), Colors::PaletteBrightText);
    message->setMaxLines(3);
    message->setAlignment(Qt::AlignCenter);
    auto* progress = new ProgressIndicatorViewController;

    auto* page = new QWidget;
    auto* column = new QVBoxLayout(page);
    column->setContentsMargins(QMargins() + Spacing::large);
    column->setSpacing(Spacing::medium);
    column->addWidget(message);
    column->addWidget(progress, 0, Qt::AlignHCenter);
    column->addStretch();
    progress->showProgress(true);
    return page;
}

} // namespace

SearchViewController::SearchViewController(BookPtr book, HitMarker& marker)
    : searchBox(new SearchBoxViewController(searchBoxSetup(), *this)), m_book(std::move(book)),
      m_marker(marker), m_pages(new QStackedLayout)
{
    searchBox->layout()->setContentsMargins(Spacing::medium, Spacing::tiny, Spacing::medium, Spacing::small);

    // A view of their own, so that a page comes to the front only among the pages.
    auto* pages = new QWidget;
    pages->setLayout(m_pages);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(searchBox);
    column->addWidget(pages, 1);
    showNullScreen();
}

void SearchViewController::showNullScreen()
{
    // Asking again while this page is in front leaves it alone, instead of building a second one.
    if (!qobject_cast<SearchNullScreenViewController*>(m_pages->currentWidget()))
        present(new SearchNullScreenViewController);
}

void SearchViewController::showSearching(const QString& term)
{
    present(makeBusyPage(tr("Searching for “%1”...").arg(term)));
}

void SearchViewController::showResults(const BookSearchHits& hits)
{
    if (hits.count() == 0)
        return showNoResults(hits.term);
    // Kept in the stack even while another page is in front, so later searches fill the same
    // object.
    if (!m_results)
        m_results = new BookResultsViewController(m_book, m_marker);
    m_results->showResults(hits);
    present(m_results);
    announceForAccessibility(hits.count() == 1 ? tr("1 result") : tr("%1 results").arg(hits.count()));
}

void SearchViewController::showNoResults(const QString& term)
{
    auto* page = new SearchNoResultsViewController(term);
    // The term is captured by value, as the button is pressed long after the reference has gone.
    connect(page, &SearchNoResultsViewController::librarySearchWanted, this,
            [this, term] { emit librarySearchWanted(term); });
    present(page);
    announceForAccessibility(tr("No results"));
}

void SearchViewController::showNotice(const QString& text, const QString& picture)
{
    present(EmptyPage::notice(text, picture));
    announceForAccessibility(text);
}

// A page other than the results must be new on each call: if the one in front were passed again,
// it would be discarded while still in use.
void SearchViewController::present(QWidget* page)
{
    QWidget* former = m_pages->currentWidget();
    // Done before the switch, since Qt moves the focus on by itself when the widget that has it is
    // hidden. At the first call, from the constructor, there is no former page.
    if (former && former->isAncestorOf(window()->focusWidget()))
        searchBox->setFocus();

    // Only the results page can be in the stack already. In the sequence results, searching,
    // results, it is added once, and the busy page alone is removed.
    if (m_pages->indexOf(page) < 0)
        m_pages->addWidget(page);
    m_pages->setCurrentWidget(page);
    if (former && former != m_results) {
        m_pages->removeWidget(former);
        discard(former);
    }
    // Set anew each time, because the page after the search box has changed.
    arrangeTabOrder({searchBox, page});
}
