#pragma once

#include "praxion/library/LibraryBook.h"

#include <QFileInfo>

/// An EPUB in the side-loaded folder. It is known by its file name, so a file that replaces it under
/// that name is the same title.
class SideLoadedBook : public LibraryBook
{
public:
    SideLoadedBook(std::shared_ptr<AccountContext> account, std::shared_ptr<Highlighters> highlighters,
                   TitleRecord record, TitleStanding standing, std::function<void()> onDeleted);

    /// Any folders in `path` play no part.
    static QString idOf(const QString& path);

    /// Differs between any two files, and whenever one of them changes.
    static QString versionOf(const QFileInfo& file);

    /// None unless the file is a readable EPUB. For a worker thread. Reads no chapter, since one may
    /// take very long.
    static std::optional<TitleRecord> describe(const QFileInfo& file);

    /// Whether the record was read from the file as it is now.
    bool isCurrent(const QFileInfo& file) const;

    bool isSideLoaded() const override { return true; }
    /// Known once the title has been opened.
    bool containsPageLabels() const override;
    void deleteFromDevice() override;
    Task<std::optional<LXImage>> loadCover() override;
    void setRecord(TitleRecord record) override;

protected:
    QString fileVersion() const override { return versionOf(QFileInfo(filePath())); }

private:
    void attachFile();

    std::function<void()> m_onDeleted;
};
