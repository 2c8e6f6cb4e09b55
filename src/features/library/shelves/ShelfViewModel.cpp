/*
 * Gives a shelf page its wording, its list of books and the decision whether to introduce itself.
 * The shelf type is settled in the constructor through the config, and later picks the flag to set
 * and the support page to open. The flags live in the user state, so a dismissal outlasts the view
 * model that made it.
 */
#include "features/library/shelves/ShelfViewModel.h"

#include "features/common/Browser.h"
#include "features/library/model/LibraryActions.h"
#include "state/UserState.h"

ShelfViewModel::Config ShelfViewModel::Config::myLibrary(const QString& brand)
{
    return {.shelfType = ShelfType::myLibrary,
            .title = tr("My Library"),
            .gridName = tr("My Books"),
            .introductionTitle = tr("Quickly Access Your Content"),
            .introductionParagraphs = {tr("All items that you add to your account will show up here."),
                                       tr("Not seeing what you expect? You may need to redeem a code or "
                                          "double check the email associated with your %1 account.")
                                           .arg(brand)},
            .helpTitle = tr("Learn More"),
            .helpDescription = tr("Go to our library help page in your browser"),
            .emptyShelfImage = "library_graphic",
            .onboardingImage = "book_icon_new"};
}

ShelfViewModel::Config ShelfViewModel::Config::favorites()
{
    return {.shelfType = ShelfType::favorites,
            .title = tr("Favorites"),
            .gridName = tr("Favorite Books"),
            .introductionTitle = tr("Organize Your Content for Quick Access"),
            .introductionParagraphs = {tr("Add any title to your Favorites folder for quick reference or to "
                                          "save it for later. Simply select the more options icon and choose "
                                          "“Add to Favorites.”")},
            .helpTitle = tr("View FAQs"),
            .helpDescription = tr("Go to our frequently asked questions page in your browser"),
            .emptyShelfImage = "favorites_graphic",
            .onboardingImage = "heart_icon"};
}

// The order of the members matters: config is declared before books and so is ready when
// isMyLibrary() reads its shelfType to choose the stream. The reference to userState is kept, so
// it must outlive this object.
ShelfViewModel::ShelfViewModel(ShelfType type, LibraryActions& library, UserState& userState)
    : config(type == ShelfType::myLibrary ? Config::myLibrary(library.switches.brand) : Config::favorites()),
      books(isMyLibrary() ? library.unfilteredBooklist : library.favoritesBooklist), m_userState(userState)
{}

/// Whoever has met the favourites needs no introduction to the library either.
bool ShelfViewModel::shouldShowOnboarding() const
{
    // With just the library flag set, the library page is silent but the favourites page still
    // shows its banner. With the favourites flag set, both are silent.
    return !m_userState.hasUserSeen11_0_FavoritesOnBoarding.value()
           && !(isMyLibrary() && m_userState.hasUserSeen11_0_LibraryOnBoarding.value());
}

void ShelfViewModel::dismissOnboarding()
{
    // Sets the flag of its own shelf and leaves the other alone; shouldShowOnboarding() does the
    // combining.
    if (isMyLibrary())
        m_userState.hasUserSeen11_0_LibraryOnBoarding.set(true);
    else
        m_userState.hasUserSeen11_0_FavoritesOnBoarding.set(true);
}

void ShelfViewModel::openSupportPage() const
{
    const auto& locations = dependency<LocationsClient>();
    openInBrowser(isMyLibrary() ? locations.getLibrarySupportUrl() : locations.getFavoritesSupportUrl());
}
