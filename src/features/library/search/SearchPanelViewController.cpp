/*
 * Shows the hits of one title in a side panel, under a header with its cover. The panel is reused:
 * showResults() replaces title, query and outline, then slides it in. A picked hit is sent out
 * together with the title and query shown at that moment. The library does the closing, in answer
 * to closeRequested.
 */
#include "features/library/search/SearchPanelViewController.h"

#include "core/Colors.h"
#include "features/library/details/BookPanelHeader.h"
#include "features/library/model/LibraryActions.h"
#include "features/study/searchresults/HitOutlineView.h"
#include "ui/support/Spacing.h"
#include "ui/views/Divider.h"

#include <QBoxLayout>

SearchPanelViewController::SearchPanelViewController(LibraryActions& library, QWidget* parent)
    : SidePanel(tr("Book Information"), parent), m_header(new BookPanelHeader(body())),
      m_outline(new HitOutlineView(body()))
{
    m_outline->setAccessibleName(tr("Content results"));
    m_outline->setBackgroundColor(Colors::PaletteAllOnes);

    auto* column = new QVBoxLayout(body());
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(m_header);
    column->addSpacing(Spacing::small);
    column->addWidget(new Divider);
    column->addWidget(m_outline, 1);

    // Title and query are read when a hit is picked, not when the connection is made, so they
    // match the latest showResults().
    connect(&m_marker, &HitMarker::picked, this,
            [this](const LXBookLocation& place) { emit hitPicked(m_book, place, m_query); });
    connect(m_header, &BookPanelHeader::closePressed, this, &SidePanel::closeRequested);
    // The panel asks to be closed before the book opens. The library is captured by reference and
    // must outlive the panel.
    connect(m_header, &BookPanelHeader::coverPressed, this, [this, &library] {
        emit closeRequested();
        library.openBook(m_book, false);
    });
    connect(this, &SidePanel::closeRequested, this, [&library] { library.closeBookInfoPanel(true, true); });
}

void SearchPanelViewController::showResults(const QString& query,
                                            const BookContentSearchResultsViewModel& results,
                                            const std::optional<FlattenedTOC>& contents)
{
    // Another title may have a place of the same name.
    if (std::exchange(m_book, results.bookViewModel) != results.bookViewModel)
        m_marker.clear();
    m_query = query;
    m_header->configure(m_book);
    // Without a table of contents the hits are still listed, just with no chapters to place them
    // among. The marker must have been cleared by now if the title changed.
    m_outline->setContentHits(
        contents ? interleaveSearchHits(results.hits(), contents->collection, contents->tokens)
                 : interleaveSearchHits(results.hits(), std::nullopt, {}),
        m_marker);
    slideIn(tr("Showing book information for %1").arg(m_book->book->titleNoEdition()));
}
