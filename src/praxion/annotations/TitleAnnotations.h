#pragma once

#include "platform/Published.h"
#include "platform/Task.h"
#include "praxion/LXBookmarkCollection.h"
#include "praxion/LXHighlightCollection.h"

#include <unordered_map>

class AccountContext;
class Highlighters;
class TitleContent;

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
    /// The words were not found in that version, and `range` is where they last were.
    bool isLost = false;
};

struct BookmarkRecord
{
    LXBookLocation location;
    QDateTime marked;
};

/// One account's highlights, notes and bookmarks in one title, behind the collection handles. Owned
/// by the title's `Book`; main thread only. Memory changes only after the store has, and observers
/// hear of it before the call returns.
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

    std::optional<LXHighlightToken> addHighlight(const LXBookTextRange& range, const QString& selectionText);
    bool update(LXHighlightToken token, const std::function<void(HighlightRecord&)>& change);
    bool remove(LXHighlightToken token);
    void keepDraft(LXHighlightToken token, const QString& typed);

    /// Names the title's file, in which new highlights are made; empty while there is none.
    void setVersion(QString version);

    /// Moves the highlights of other versions to their words in `content`, in the background, and from now
    /// on also the followed ones that arrive.
    Task<> anchorIn(std::shared_ptr<TitleContent> content);

    bool addBookmark(const LXBookLocation& location);
    bool remove(LXBookmarkToken token);

private:
    void loadHighlights(sqlite::Database& database);
    void loadBookmarks(sqlite::Database& database);
    void followedChanged();
    void move(const QList<LXHighlightToken>& tokens, const QList<std::optional<formats::CfiRange>>& ranges);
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
    std::weak_ptr<TitleContent> m_openedContent;
    std::unordered_map<qint32, HighlightRecord> m_highlightRecords;
    std::unordered_map<qint32, BookmarkRecord> m_bookmarkRecords;
    Published<QList<LXHighlightToken>> m_highlights;
    Published<QList<LXBookmarkToken>> m_bookmarks;
    QObject m_subscriber;
};
