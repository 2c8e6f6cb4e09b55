/*
 * Runs a search in one book and splits the result into content hits by chapter, figures by
 * chapter, and workbook items. The splitting relies on contents and headings, which read whatever
 * the contents model holds at that moment, so search waits for that model as well as for the
 * book's answer. searchContents is separate: it looks through the titles in the contents without
 * waiting and returns nothing if there are none yet.
 */
#include "features/reader/search/IntegratedBookSearchViewModel.h"

#include "features/reader/model/TableOfContentsViewModel.h"
#include "praxion/LXCollectionUtil.h"
#include "state/BookViewModel.h"

namespace {

constexpr int deepestSuggestedLevel = 3;

} // namespace

qsizetype BookSearchHits::contentCount() const
{
    qsizetype count = 0;
    // Chapters themselves are not counted: two chapters with 3 and 4 hits give 7.
    for (const ContentResultsDataItem& chapter : content)
        count += chapter.children.size();
    return count;
}

qsizetype BookSearchHits::figureCount() const
{
    qsizetype count = 0;
    for (const FiguresInTOCItem& chapter : figures)
        count += chapter.figures.size();
    return count;
}

IntegratedBookSearchViewModel::IntegratedBookSearchViewModel(BookViewModel& title)
    : m_book(title.book), m_contents(*title.tableOfContentsViewModel())
{}

Job<BookSearchHits> IntegratedBookSearchViewModel::search(QString term, std::stop_token stop)
{
    const auto results = co_await m_book->search(term, LXSearchOptionEnum::Everything, stop);
    // Callers must expect this exception. SearchCoordinator::searchBookContent catches it and
    // shows a notice.
    if (!results)
        throw std::runtime_error("The title is not on the device");
    // Without this wait, a search made while the contents still load could be split with no
    // chapters, and the figures would all land in one group.
    co_await firstValue(this, m_contents.isLoading.filter(std::logical_not()));
    co_return splitSearchResults(*results);
}

BookSearchHits IntegratedBookSearchViewModel::splitSearchResults(const LXBookSearchResults& results) const
{
    return {.term = results.getSearchTerms().trimmed(),
            .content =
                interleaveSearchHits(SearchHitViewModel::hitsOf(m_book, results), contents(), headings()),
            .figures =
                results.getFigures() ? groupFiguresByTOC(*results.getFigures()) : QList<FiguresInTOCItem>(),
            .workbook = makeWorkbookSearchHits(results)};
}

QList<FiguresInTOCItem>
IntegratedBookSearchViewModel::groupFiguresByTOC(const LXFigureCollection& figures) const
{
    const QList<LXFigureToken> found = figures.tokens();
    if (found.isEmpty())
        return {};
    if (const auto toc = contents(); toc && !headings().isEmpty())
        return FiguresInTOCItem::group(figures, *toc, headings());
    // Without contents or headings, all figures go into a single group named after the book.
    return {{m_book->title(), {}, FigureViewModel::listOf(figures, found)}};
}

QList<WorkbookSearchHitViewModel>
IntegratedBookSearchViewModel::makeWorkbookSearchHits(const LXBookSearchResults& results) const
{
    const auto& highlights = results.getAnnotations();
    const auto& bookmarks = results.getBookmarks();
    // The merge below takes both collections together, so if either is absent there are no
    // workbook hits.
    if (!highlights || !bookmarks)
        return {};

    QList<WorkbookSearchHitViewModel> hits;
    for (const LXCombinedToken& token : LXCollectionUtil::combinedSortNotes(
             *highlights, *bookmarks, LXCombinedSortOptionEnum::ReadingOrder)) {
        if (const auto* bookmark = std::get_if<LXBookmarkToken>(&token))
            hits.append(BookmarkViewModel(*bookmarks, *bookmark, m_book));
        else
            hits.append(HighlightItem(m_book, std::get<LXHighlightToken>(token)));
    }
    return hits;
}

QList<TableOfContentsItemViewModel> IntegratedBookSearchViewModel::searchContents(const QString& text,
                                                                                  qsizetype most) const
{
    const auto toc = contents();
    if (!toc)
        return {};

    QList<TableOfContentsItemViewModel> matches;
    for (const LXTableOfContentsToken token : toc->tokens()) {
        // An empty text would match every title here; SearchCoordinator::suggestPlaces turns it
        // away before calling.
        if (toc->getDepth(token) <= deepestSuggestedLevel
            && toc->getKind(token) != LXTableOfContentsKindEnum::Cover
            && toc->getTitle(token).contains(text, Qt::CaseInsensitive))
            matches.append({*toc, token});
        // Tokens are tried in the order of the contents, so when more titles match than are
        // wanted, the earliest are kept.
        if (matches.size() == most)
            break;
    }
    return matches;
}

std::optional<LXTableOfContentsCollection> IntegratedBookSearchViewModel::contents() const
{
    const auto& root = m_contents.rootItem.value();
    return root ? std::optional(root->collection) : std::nullopt;
}

QList<LXTableOfContentsToken> IntegratedBookSearchViewModel::headings() const
{
    QList<LXTableOfContentsToken> tokens;
    for (const TableOfContentsItemViewModel& entry : m_contents.flattenedItems.value())
        tokens << entry.token;
    return tokens;
}
