#pragma once

#include "features/library/details/SidePanel.h"
#include "features/library/search/BookContentSearchResultsViewModel.h"
#include "features/study/searchresults/HitMarker.h"
#include "state/FlattenedTOC.h"

class BookPanelHeader;
class HitOutlineView;
class LibraryActions;

/// The side panel that lists one title's hits under its chapters. Owned by the view that it covers, and kept
/// for every title.
class SearchPanelViewController : public SidePanel
{
    Q_OBJECT

public:
    SearchPanelViewController(LibraryActions& library, QWidget* parent);

    /// Fills the panel and slides it in. Without `contents`, the hits stand under the title's name.
    void showResults(const QString& query, const BookContentSearchResultsViewModel& results,
                     const std::optional<FlattenedTOC>& contents);

signals:
    void hitPicked(const BookViewModelPtr& book, const LXBookLocation& place, const QString& query);

private:
    BookPanelHeader* m_header;
    HitOutlineView* m_outline;
    HitMarker m_marker;
    BookViewModelPtr m_book;
    QString m_query;
};
