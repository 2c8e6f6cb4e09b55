#pragma once

#include "features/library/model/LibraryActions.h"
#include "features/library/search/TitleResultsPage.h"

/// The library's titles that a search found, as a grid of cards. For an account without Explore.
class TitleResultsViewController : public TitleResultsPage
{
    Q_OBJECT

public:
    TitleResultsViewController(const BookList& titleMatches, LibraryActions& library,
                               BookOptionsMenuCoordinator& optionsMenu);
};
