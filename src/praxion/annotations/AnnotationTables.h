#pragma once

#include "praxion/AnnotationTokens.h"
#include "praxion/LXBookTextRange.h"

#include <QDateTime>

#include <vector>

namespace sqlite {
class Database;
}

struct HighlightRecord
{
    LXBookTextRange range;
    QString highlighterGuid;
    QString selectionText;
    QString note;
    QDateTime modified;

    /// The version of the title that `range` holds for; empty if that is not known.
    QString anchoredIn;
    /// The words were not found in that version, and `range` is near where they would be.
    bool isLost = false;
    /// As in `Anchor`.
    QString around = {};
    bool isInFileOrder = false;
};

struct BookmarkRecord
{
    LXBookLocation location;
    QDateTime marked;
    /// As in `Anchor`.
    QString around = {};
};

/// Where the student last read.
struct LastPlace
{
    formats::Cfi place;
    /// As in `Anchor`.
    QString around;
};

/// One account's rows for whatever holds a place in one title, as records. Made for one piece of work on the
/// store.
class AnnotationTables
{
public:
    using Highlight = std::pair<LXHighlightToken, HighlightRecord>;
    using Bookmark = std::pair<LXBookmarkToken, BookmarkRecord>;

    AnnotationTables(sqlite::Database& database, qint64 account, QString title)
        : m_database(database), m_account(account), m_title(std::move(title))
    {}

    std::vector<Highlight> highlights();
    /// Without a token it gets the next one.
    LXHighlightToken add(const HighlightRecord& record, std::optional<LXHighlightToken> token = {});
    /// Of any title.
    qint32 latestHighlightId();
    /// What the student can change: its highlighter and its note.
    void update(const Highlight& highlight);
    void move(const Highlight& highlight);
    void remove(LXHighlightToken token);
    /// Empty text is no draft.
    void keepDraft(LXHighlightToken token, const QString& typed);

    std::vector<Bookmark> bookmarks();
    LXBookmarkToken add(const BookmarkRecord& record);
    /// Of two that come to the same place, one is left.
    void move(const std::vector<Bookmark>& bookmarks);
    void remove(LXBookmarkToken token);

    std::optional<LastPlace> lastPlace();
    /// Unless the student has read on from `former`.
    void moveLastPlace(const formats::Cfi& former, const LastPlace& present);

    /// The version that the bookmarks and the last place hold for; empty if that is not known.
    QString placesVersion();
    void setPlacesVersion(const QString& version);

private:
    sqlite::Database& m_database;
    qint64 m_account;
    QString m_title;
};
