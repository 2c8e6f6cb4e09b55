#pragma once

#include "publisher/catalog/Title.h"
#include "publisher/catalog/TitleFolders.h"

#include <QThreadPool>

#include <memory>
#include <stop_token>

namespace publisher {

class Store;
class TitleIds;

/// Knows every EPUB and PDF in the catalogue's folders, and reads one again only when it has changed,
/// even one that could not be read. Owned by the Catalog, which uses it from one thread at a time.
class FileIndex
{
public:
    FileIndex(Store& store, std::stop_token stop);

    /// Every file that was ever readable, as it last was, by canonical path. The catalogues' folders are
    /// canonical too. A file that is slow to read holds up no other: a later scan has it.
    QMap<QString, Title> scan(const QStringList& catalogues, TitleIds& titles);
    // As of the last scan.
    const TitleFolders& folders() const { return m_folders; }
    /// The files that are there but can't be read, by path, each with a sentence that says why.
    const QMap<QString, QString>& refusals() const { return m_refusals; }

    /// Whether the last scan had a verdict on every file. If not, another is worth its while soon.
    bool isComplete() const { return m_isComplete; }

private:
    using Stamp = TitleFolders::Stamp;

    struct Entry
    {
        Stamp stamp;
        std::optional<Title> title = {}; ///< as it last could be read, if ever
        QString refusal = {};            ///< why it can't be read as it is; empty when it can
    };

    class Reading;
    using Readings = QHash<QString, std::shared_ptr<Reading>>;

    void load();
    void read(const QStringList& paths, const QHash<QString, Stamp>& present);
    void followPassedOnNames(const Readings& readings, const QHash<QString, Stamp>& present);
    void store(const QString& path, Entry& entry, const QHash<QString, Stamp>& present);
    QString chooseId(const Title& title, const QHash<QString, Stamp>& present);
    void replaceGoneFiles(const QString& catalogue, const QHash<QString, Stamp>& present, TitleIds& titles);
    void replaceGoneExports(const QString& catalogue, const QHash<QString, Stamp>& present, TitleIds& titles);
    bool isTaken(const QString& path) const;
    void replaceFile(const QString& oldPath, const QString& newPath, TitleIds& titles);

    Store& m_store;
    std::stop_token m_stop;
    TitleFolders m_folders;
    std::optional<QHash<QString, Entry>> m_entries;
    Readings m_readings;
    QMap<QString, QString> m_refusals;
    QHash<QString, int> m_hindrances; ///< of files without a verdict
    bool m_isComplete = true;
    QThreadPool m_readers; ///< the global pool belongs to the program that we may be running in
};

/// In hexadecimal. Throws std::runtime_error when the file can't be read, or on `stop`.
QString sha256OfFile(const QString& path, std::stop_token stop = {});

} // namespace publisher
