#include "publisher/catalog/Catalog.h"

#include "publisher/Refusal.h"
#include "publisher/catalog/CatalogFile.h"

#include <QDir>

namespace publisher {

Catalog::Catalog(Store& store, QStringList folders, std::stop_token stop)
    : m_folders(std::move(folders)), m_files(store, std::move(stop))
{
    m_folders.removeAll(QString());
    for (const QString& folder : std::as_const(m_folders))
        QDir().mkpath(folder); // so that people find the place for their own books
}

std::shared_ptr<const Listing> Catalog::rescan()
{
    const std::scoped_lock scanning(m_scanMutex);
    const QStringList folders = existingFolders();
    const auto files = m_files.scan(folders);

    auto listing = std::make_shared<Listing>();
    listing->isComplete = m_files.isComplete();
    QStringList problems;
    for (const QString& folder : folders) {
        CatalogFile catalogFile(folder);
        catalogFile.addTo(*listing, files);
        problems += catalogFile.problems();
    }
    if (problems != std::exchange(m_loggedProblems, problems)) {
        for (const QString& problem : std::as_const(problems))
            qCWarning(serviceLog).noquote() << problem;
    }

    const std::scoped_lock lock(m_latestMutex);
    return m_latest = std::move(listing);
}

std::shared_ptr<const Listing> Catalog::latest()
{
    if (const std::scoped_lock lock(m_latestMutex); m_latest)
        return m_latest;
    return rescan();
}

CatalogSettings Catalog::settings() const
{
    CatalogSettings settings;
    for (const QString& folder : existingFolders())
        CatalogFile(folder).addSettings(settings);
    return settings;
}

QStringList Catalog::existingFolders() const
{
    QStringList folders;
    for (const QString& folder : m_folders)
        folders.append(QDir(folder).canonicalPath());
    folders.removeAll(QString());
    return folders;
}

} // namespace publisher
