#pragma once

#include "features/librarymodel/LibraryViewModel_V2.h"

class PraxionError;

/// Tells the student of what happens in the library unasked or out of sight: errors, changes to the
/// favourites, and writes that the store could not make. Owned by the library's coordinator.
class LibraryReporter : public QObject
{
    Q_OBJECT

public:
    explicit LibraryReporter(const LibraryViewModel_V2& model);

private:
    static void reportFavorite(const LibraryViewModel_V2::FavoriteChange& change);
    void reportStoreFailure(const PraxionError& error);

    QSet<qint32> m_recentStoreFailures;
};
