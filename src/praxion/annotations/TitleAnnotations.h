#pragma once

#include "platform/Published.h"
#include "praxion/LXBookmarkCollection.h"
#include "praxion/LXHighlightCollection.h"

#include <unordered_map>

class AccountContext;
class Highlighters;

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

    bool addBookmark(const LXBookLocation& location);
    bool remove(LXBookmarkToken token);

private:
    void loadHighlights(sqlite::Database& database);
    void loadBookmarks(sqlite::Database& database);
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
    std::unordered_map<qint32, HighlightRecord> m_highlightRecords;
    std::unordered_map<qint32, BookmarkRecord> m_bookmarkRecords;
    Published<QList<LXHighlightToken>> m_highlights;
    Published<QList<LXBookmarkToken>> m_bookmarks;
    QObject m_subscriber;
};
