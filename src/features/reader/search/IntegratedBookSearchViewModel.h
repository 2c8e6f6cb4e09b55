#pragma once

#include "features/reader/model/TableOfContentsItemViewModel.h"
#include "features/study/annotations/rows/BookmarksViewModel.h"
#include "features/study/annotations/rows/HighlightItem.h"
#include "features/study/figures/model/FigureListViewModel.h"
#include "features/study/searchresults/SearchHitViewModel.h"

#include <variant>

class BookViewModel;
class TableOfContentsViewModel;

/// A highlight, note or bookmark that a search found.
using WorkbookSearchHitViewModel = std::variant<HighlightItem, BookmarkViewModel>;

/// What one search found, each list in reading order.
struct BookSearchHits
{
    QString term;
    QList<ContentResultsDataItem> content = {};
    QList<FiguresInTOCItem> figures = {};
    QList<WorkbookSearchHitViewModel> workbook = {};

    qsizetype contentCount() const;
    qsizetype figureCount() const;
    qsizetype count() const { return contentCount() + figureCount() + workbook.size(); }
};

/// Searches one title and sorts what it finds into chapters. Owned by the search's coordinator.
class IntegratedBookSearchViewModel : public QObject
{
    Q_OBJECT

public:
    explicit IntegratedBookSearchViewModel(BookViewModel& title);

    /// Waits for the contents too. Throws if the title cannot be searched.
    Job<BookSearchHits> search(QString term, std::stop_token stop);

    /// The chapters, and the entries of the two levels below them, whose titles hold `text` in any case.
    QList<TableOfContentsItemViewModel> searchContents(const QString& text, qsizetype most) const;

private:
    BookSearchHits splitSearchResults(const LXBookSearchResults& results) const;
    QList<FiguresInTOCItem> groupFiguresByTOC(const LXFigureCollection& figures) const;
    QList<WorkbookSearchHitViewModel> makeWorkbookSearchHits(const LXBookSearchResults& results) const;
    std::optional<LXTableOfContentsCollection> contents() const;
    QList<LXTableOfContentsToken> headings() const;

    const BookPtr m_book;
    TableOfContentsViewModel& m_contents;
};
