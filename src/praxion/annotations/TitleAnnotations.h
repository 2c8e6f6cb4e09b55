#pragma once

#include "platform/Published.h"
#include "platform/Task.h"
#include "praxion/LXBookmarkCollection.h"
#include "praxion/LXHighlightCollection.h"
#include "praxion/annotations/Anchoring.h"
#include "praxion/annotations/AnnotationTables.h"

#include <QSet>

#include <stop_token>
#include <unordered_map>

class AccountContext;
class Highlighters;
class TitleContent;

/// One account's highlights, notes and bookmarks in one title, behind the collection handles. Owned
/// by the title's `Book`; main thread only. Memory changes only after the store has, but for a highlight
/// that awaits its note. Observers hear of it before the call returns.
class TitleAnnotations : public std::enable_shared_from_this<TitleAnnotations>
{
public:
    TitleAnnotations(std::shared_ptr<AccountContext> account, std::shared_ptr<Highlighters> highlighters,
                     QString bookId);

    const std::shared_ptr<Highlighters>& highlighters() const { return m_highlighters; }

    LXHighlightCollection highlights() { return {shared_from_this(), m_highlights.value()}; }
    LXBookmarkCollection bookmarks() { return {shared_from_this(), m_bookmarks.value()}; }
    Stream<LXHighlightCollection> observeHighlights(QList<LXBookTextRange> ranges);
    Stream<LXBookmarkCollection> observeBookmarks(QList<LXBookTextRange> ranges);

    /// Null for an unknown token. A deleted annotation keeps its record, for the rows that still show it.
    const HighlightRecord* find(LXHighlightToken token) const;
    const BookmarkRecord* find(LXBookmarkToken token) const;

    /// If there is no room to store it, one that `awaitsNote` is kept in memory and stored with its note.
    std::optional<LXHighlightToken> addHighlight(const LXBookTextRange& range, const QString& selectionText,
                                                 bool awaitsNote);
    bool update(LXHighlightToken token, const std::function<void(HighlightRecord&)>& change);
    bool remove(LXHighlightToken token);
    bool keepDraft(LXHighlightToken token, const QString& typed);

    /// Names the title's file, in which new highlights are made; empty while there is none.
    void setVersion(QString version);

    /// Whether the highlight's place holds for that file, so that it may be drawn.
    bool isAnchored(LXHighlightToken token) const;
    /// Whether its words were looked for in that file in vain.
    bool isGone(LXHighlightToken token) const;

    /// Finds whatever was kept in another version again in `content`, in the background, and from now on also
    /// the followed highlights that arrive.
    Task<> anchorIn(std::shared_ptr<TitleContent> content);

    /// Moves all that is kept in the title to where it is in `file`, which is about to take the place of
    /// `present`, if there is one. Nothing has changed if it is stopped, which throws `Cancelled`, or cut
    /// short. Throws `PraxionError` if it cannot be stored.
    Task<> moveTo(QString file, QString present, std::stop_token stop);

    /// Notes what is written around new places, in the background.
    Task<> lookAroundPlaces();

    bool addBookmark(const LXBookLocation& location);
    bool remove(LXBookmarkToken token);

private:
    /// Anything that holds a place in the title.
    struct Kept
    {
        enum class Kind { Highlight, Bookmark, LastPlace };
        Kind kind;
        qint32 id;
        Anchor anchor;
    };

    /// For one piece of work on the store.
    AnnotationTables tablesIn(sqlite::Database& database) const;
    LXHighlightToken tokenAhead() const;
    void loadHighlights(sqlite::Database& database);
    void loadBookmarks(sqlite::Database& database);
    void followedChanged();
    QList<Kept> highlightsWhere(const std::function<bool(const HighlightRecord&)>& isWanted) const;
    QList<Kept> bookmarksAndLastPlace() const;
    /// `found` says where each one is in `version`, and `pictures` which of the
    /// flashcards' have another path.
    void move(const QList<Kept>& kept, const QList<Anchor>& found, const QString& version,
              const QHash<QString, QString>& pictures = {});
    void storeMoved(AnnotationTables tables, const QList<Kept>& kept, const QList<Anchor>& found) const;
    /// Leads the student's highlights back to what was marked, once after the title is read in another way.
    Task<> followReading(std::shared_ptr<TitleContent> content);
    void highlighterChanged(const QString& guid);
    bool isEditable(LXHighlightToken token) const;
    bool isInTitle(const LXBookLocation& location) const;

    const LXBookLocation& placeOf(LXHighlightToken token) const { return find(token)->range.startLocation; }
    const LXBookLocation& placeOf(LXBookmarkToken token) const { return find(token)->location; }

    template <class Token>
    QList<Token> inReadingOrder(QList<Token> tokens) const;
    template <class Token>
    void insert(Published<QList<Token>>& list, Token token);
    template <class Collection, class Token>
    Stream<Collection> observe(const Published<QList<Token>>& list, QList<LXBookTextRange> ranges);

    std::shared_ptr<AccountContext> m_account;
    std::shared_ptr<Highlighters> m_highlighters;
    QString m_bookId;
    QString m_version;
    /// What the bookmarks and the last place hold for; empty if that is not known.
    QString m_placesVersion;
    bool m_isLookingAround = false;
    bool m_isFollowingReading = false;
    std::weak_ptr<TitleContent> m_openedContent;
    std::unordered_map<qint32, HighlightRecord> m_highlightRecords;
    std::unordered_map<qint32, BookmarkRecord> m_bookmarkRecords;
    QSet<LXHighlightToken> m_unstored;
    Published<QList<LXHighlightToken>> m_highlights;
    Published<QList<LXBookmarkToken>> m_bookmarks;
    QObject m_subscriber;
};
