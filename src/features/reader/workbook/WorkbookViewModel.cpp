/*
 * Takes the reader to a row's place and tells that move from others by its number. goTo() and
 * moveEnded() share the last own and the last ended number, and count on later moves having
 * greater ones.
 */
#include "features/reader/workbook/WorkbookViewModel.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/model/TableOfContentsViewModel2.h"
#include "features/study/annotations/rows/BookmarksViewModel.h"

WorkbookViewModel::WorkbookViewModel(ReaderViewModel& reader)
    : annotations(reader.bookViewModel->book, *reader.bookViewModel->tableOfContentsViewModel2()),
      bookmarks(*reader.bookViewModel->childViewModel<BookmarksViewModel>()), m_reader(reader)
{
    reader.bookReaderDelegate.didEndMove.subscribe(
        this, [this](const BookReaderDelegate::Move& move) { moveEnded(move.navigation.id); });
}

void WorkbookViewModel::goTo(const LXBookLocation& location)
{
    const int move = m_reader.navigation.navigate(location);
    // Zero means that no move began, so the earlier mark and its wait stay.
    if (move == 0)
        return;
    m_ownMove = move;
    currentPage.set(location);

    // A view may arrive before it answers.
    pageLoadPending.set(m_lastEndedMove < move);
    m_loadTimeout.start(longestPageLoad, [this] { pageLoadPending.set(false); });
}

void WorkbookViewModel::moveEnded(int move)
{
    m_lastEndedMove = move;
    // With 7 as the own move, an end of 6 changes nothing, 7 ends the wait but keeps the mark, and
    // 8 ends both.
    if (move >= m_ownMove)
        pageLoadPending.set(false);
    if (move > m_ownMove)
        clearCurrentPage();
}
