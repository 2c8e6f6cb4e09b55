/*
 * Adapts the workbook's highlight and bookmark rows to search hits. A highlight row sets its
 * passage and note again, with the term emphasised, when the book's highlights change or its own
 * width does.
 */
#include "features/reader/search/WorkbookMatchRows.h"

#include "features/study/annotations/rows/BookmarksViewModel.h"
#include "features/study/searchresults/Emphasis.h"
#include "ui/text/BasicLabel.h"

#include <QResizeEvent>

NotebookMatchItemCellView::NotebookMatchItemCellView(HighlightItem item, QString searchTerm)
    : HighlightRow(std::move(item)), m_searchTerm(std::move(searchTerm))
{
    highlightItem.book->observeHighlights().subscribe(this, [this] { emphasiseTerm(); });
}

void NotebookMatchItemCellView::resizeEvent(QResizeEvent* event)
{
    HighlightRow::resizeEvent(event);
    // The snippet is cut to the width, so a change of height alone needs no new one.
    if (event->size().width() != event->oldSize().width())
        emphasiseTerm();
}

void NotebookMatchItemCellView::emphasiseTerm()
{
    const QString passage = highlightItem.collection.getSelectionText(highlightItem.token);
    // Until the row has been given a size, the label's width means nothing, and 0 is passed
    // instead.
    const int width = testAttribute(Qt::WA_Resized) ? passageLabel()->width() : 0;
    passageLabel()->setAttributedText(makeSearchSnippet(m_searchTerm, passage, passageLines, width));

    const HitStyle inNote{.plain = {}, .term = HitStyle::standard().term};
    noteLabel()->setAttributedText(emphasised(highlightItem.noteText(), m_searchTerm, inNote));
}

BookmarkMatchItemCellView::BookmarkMatchItemCellView(const BookmarkViewModel& bookmark)
    : BookmarkRow(bookmark)
{
    const QString title = bookmark.chapterTitle();
    // A bookmark without a chapter title, on the page labelled 12, is named “Page 12”.
    setNames(title.isEmpty() ? tr("Page %1").arg(bookmark.pageLabel()) : title);
}
