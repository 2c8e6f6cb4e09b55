#pragma once

#include "publisher/catalog/FileIndex.h"
#include "publisher/catalog/Listing.h"
#include "publisher/catalog/SoundCatalogues.h"
#include "publisher/catalog/TitleIds.h"

#include <mutex>

namespace publisher {

struct ServerOptions;

/// The titles on offer, from a list of folders. Owned by the Service.
class Catalog
{
public:
    Catalog(Store& store, const ServerOptions& options, std::stop_token stop);

    /// Looks for changes in the folders first.
    std::shared_ptr<const Listing> rescan();
    /// As of the last scan, without waiting for one that is under way.
    std::shared_ptr<const Listing> latest();
    /// Scans until no file is left for later, by when every mistake is in the log, but no longer than a few
    /// seconds.
    void readAllFiles();
    /// Read afresh, but without a look at the titles: signing in must not wait for a scan.
    CatalogSettings settings();

    /// From now on a student may have notes in the title.
    void noteDownload(const Title& title);

private:
    QStringList canonicalFolders() const;
    QStringList addFolder(const QString& folder, const QMap<QString, Title>& files, Listing& listing,
                          QStringList& remarks);
    void report(const QStringList& mistakes, const QStringList& remarks);

    Store& m_store;
    QStringList m_folders;
    std::mutex m_scanMutex;
    FileIndex m_files;
    TitleIds m_titleIds;
    SoundCatalogues m_soundCatalogues;
    QStringList m_reportedMistakes;
    QStringList m_reportedRemarks;
    std::mutex m_latestMutex;
    std::shared_ptr<const Listing> m_latest;
};

} // namespace publisher
