/*
 * Loads a book's figures when the model becomes active and publishes them twice: first as a flat
 * list in items, then grouped by table of contents entry in figuresByChapter. isLoading stays true
 * until both are done. Failed loads are logged and leave an empty optional, so load() still goes
 * on to clear isLoading.
 */
#include "features/study/figures/model/FigureListViewModel.h"

#include "core/Log.h"
#include "praxion/LXCollectionUtil.h"

QList<FiguresInTOCItem> FiguresInTOCItem::group(const LXFigureCollection& figures,
                                                const LXTableOfContentsCollection& toc,
                                                const QList<LXTableOfContentsToken>& headings)
{
    QList<FiguresInTOCItem> chapters;
    for (const auto& [entry, tokens] :
         LXCollectionUtil::groupFiguresByTOC(toc, headings, figures, figures.tokens()))
        chapters.append(
            {toc.getTitle(entry), toc.getBookLocation(entry), FigureViewModel::listOf(figures, tokens)});
    return chapters;
}

FigureListViewModel::FigureListViewModel(BookPtr book) : m_book(std::move(book))
{
    didBecomeActive().subscribe(this, [this] { load(); });
}

Job<> FigureListViewModel::load()
{
    isLoading.set(true);
    if (const auto figures = co_await loadFigures()) {
        // Published before the table of contents is loaded, so that subscribers need not wait for
        // it.
        items.set(FigureViewModel::listOf(*figures, figures->tokens()));
        co_await groupFiguresByChapter(*figures);
    }
    isLoading.set(false);
}

Job<std::optional<LXFigureCollection>> FigureListViewModel::loadFigures()
{
    try {
        co_return co_await m_book->getFigures();
    } catch (const std::exception&) {
        qCWarning(Log::error) << "Load book figures failed";
    }
    co_return std::nullopt;
}

// Takes the figures by value, so that the coroutine has its own after co_await. Without a table of
// contents, figuresByChapter is left as it was.
Job<> FigureListViewModel::groupFiguresByChapter(LXFigureCollection figures)
{
    std::optional<LXTableOfContentsCollection> toc;
    try {
        toc = co_await m_book->loadTableOfContents();
    } catch (const std::exception&) {
        qCWarning(Log::error) << "Load book table of contents failed";
    }
    if (toc)
        figuresByChapter.set(FiguresInTOCItem::group(figures, *toc, toc->tokens()));
}
