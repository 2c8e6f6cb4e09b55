/*
 * Gives a tab its title: the caller's name for the explore tab, a translated text for the others.
 */
#include "features/library/model/TabTitle.h"

QString tabTitle(LibraryViewModel_V2::Tab tab, const QString& exploreName)
{
    using enum LibraryViewModel_V2::Tab;
    switch (tab) {
    case explore:
        return exploreName;
    case search:
        return LibraryViewModel_V2::tr("Search");
    case myLibrary:
        return LibraryViewModel_V2::tr("My Library");
    case favorites:
        return LibraryViewModel_V2::tr("Favorites");
    // Leaves the switch for the final return, which also serves any value outside the enumeration.
    case home:
        break;
    }
    return LibraryViewModel_V2::tr("Home");
}
