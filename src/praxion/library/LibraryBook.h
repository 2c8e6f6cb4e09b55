#pragma once

#include "platform/Timer.h"
#include "praxion/Book.h"
#include "praxion/library/TitleRecord.h"

class AccountContext;
class Highlighters;

/// Where a title stands in its library. A higher rank is more recent.
struct TitleStanding
{
    qint64 addedRank = 0;

    /// 0 for a title never opened.
    qint64 openedRank = 0;
    bool isFavorite = false;
};

/// What licensed and side-loaded titles have in common: the record, the file's content, and what the
/// student has done with them. Owned by the `Library`, and by whoever shows the title.
class LibraryBook : public Book
{
public:
    LibraryBook(std::shared_ptr<AccountContext> account, std::shared_ptr<Highlighters> highlighters,
                TitleRecord record, TitleStanding standing);

    QString id() const override { return m_record.id(); }
    MetadataPtr metadata() const override { return m_metadata; }
    LXContentKindEnum contentKind() const override { return m_record.contentKind; }
    bool containsPageLabels() const override { return m_record.hasPageLabels; }
    bool isDownloaded() const override;
    std::shared_ptr<TitleContent> content() const override;

    void markOpened(Opening opening = Opening::Chosen) override;
    void markRead() override;
    std::optional<LXBookLocation> lastLocation() const override;
    double lastMiddle() const override;
    void setLastLocation(const LXBookLocation& location, double middle) override;

    const TitleRecord& record() const { return m_record; }
    const TitleStanding& standing() const { return m_standing; }

    /// Takes a record that the store already holds.
    virtual void setRecord(TitleRecord record);

    /// Throws if it cannot be stored.
    void setFavorite(bool favorite);

    /// Lets go of content that was only searched, not opened.
    void releaseMemory();

protected:
    std::shared_ptr<TitleAnnotations> annotations() const override;

    const std::shared_ptr<AccountContext>& account() const { return m_account; }

    /// Empty while the title is not on the device.
    const QString& filePath() const { return m_filePath; }
    void setFilePath(QString path);

    /// Differs between any two files that the title has had.
    virtual QString fileVersion() const = 0;

    /// Deletes the file and its search index; false if there was no file, or it could not be deleted.
    bool deleteFile();

private:
    bool putFirstInActivity();
    QString indexPath() const;

    std::shared_ptr<AccountContext> m_account;
    std::shared_ptr<Highlighters> m_highlighters;
    TitleRecord m_record;
    MetadataPtr m_metadata;
    TitleStanding m_standing;
    QString m_filePath;
    bool m_wasOpenedInThisRun = false;
    mutable std::shared_ptr<TitleContent> m_content;
    mutable std::shared_ptr<TitleAnnotations> m_annotations;
    Timer m_lookAround;
};
