#pragma once

#include "features/library/model/LibraryViewModel_V2.h"

/// Tells the student of what happens in the library unasked or out of sight: errors and changes to the
/// favourites. Owned by the library's coordinator.
class LibraryReporter : public QObject
{
    Q_OBJECT

public:
    explicit LibraryReporter(const LibraryViewModel_V2& model);

private:
    static void reportFavorite(const LibraryViewModel_V2::FavoriteChange& change);
};
