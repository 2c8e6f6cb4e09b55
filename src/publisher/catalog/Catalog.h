#pragma once

#include "publisher/catalog/FileIndex.h"
#include "publisher/catalog/Listing.h"

#include <mutex>

namespace publisher {

/// The titles on offer, from a list of folders. Owned by the Service.
class Catalog
{
public:
    Catalog(Store& store, QStringList folders, std::stop_token stop);

    /// Looks for changes in the folders first.
    std::shared_ptr<const Listing> rescan();
    /// As of the last scan, without waiting for one that is under way.
    std::shared_ptr<const Listing> latest();
    /// Read afresh, but without a look at the titles: signing in must not wait for a scan.
    CatalogSettings settings() const;

private:
    QStringList existingFolders() const;

    QStringList m_folders;
    std::mutex m_scanMutex;
    FileIndex m_files;
    QStringList m_loggedProblems;
    std::mutex m_latestMutex;
    std::shared_ptr<const Listing> m_latest;
};

} // namespace publisher
