#pragma once

#include "features/library/search/BookContentSearchResultsViewModel.h"
#include "features/study/common/PlaceRow.h"

class BasicButton;
class LibraryActions;

/// A title in whose text the search found something: its cover, name and author, which lead to the first
/// hit, and the number of hits, which like the rest of the row leads to them all.
class LibraryContentMatchItem : public PlaceRow
{
    Q_OBJECT

public:
    LibraryContentMatchItem(const BookContentSearchResultsViewModel& match, const QString& query,
                            LibraryActions& library);

signals:
    void firstHitWanted();

    /// `opener` is to have the focus afterwards.
    void allHitsWanted(QWidget* opener);

private:
    BasicButton* makeCover(const BookViewModelPtr& book);
    QLayout* makeTexts(const BookViewModelPtr& book);
    BasicButton* makeResultsButton(qsizetype hitCount);
};
