#pragma once

#include "features/library/search/BookContentSearchResultsViewModel.h"

#include <QWidget>

class LibraryActions;

/// The page of the "Book Content" tab: a row for each title in whose text the search found something.
class LibraryContentResultsViewController : public QWidget
{
    Q_OBJECT

public:
    LibraryContentResultsViewController(const ContentMatches& contentMatches, const QString& query,
                                        LibraryActions& library);

signals:
    void firstHitWanted(const BookContentSearchResultsViewModel& match);
    void allHitsWanted(const BookContentSearchResultsViewModel& match, QWidget* opener);
};
