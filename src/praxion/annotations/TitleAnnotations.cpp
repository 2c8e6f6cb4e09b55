#include "praxion/annotations/TitleAnnotations.h"

#include "formats/decoder/Protocol.h"
#include "praxion/EngineLog.h"
#include "praxion/account/AccountContext.h"
#include "praxion/annotations/Anchoring.h"
#include "praxion/annotations/Highlighters.h"
#include "praxion/content/TitleContent.h"

using sqlite::Database;

namespace {

// In UTC, which spares a look at the time zone's rules for each of thousands of rows.
QDateTime timeFrom(qint64 milliseconds)
{
    return QDateTime::fromMSecsSinceEpoch(milliseconds, Qt::UTC);
}

template <class Record>
const Record* recordIn(const std::unordered_map<qint32, Record>& records, qint32 id)
{
    const auto found = records.find(id);
    return found == records.end() ? nullptr : &found->second;
}

template <class Token>
void removeFrom(Published<QList<Token>>& list, Token token)
{
    QList<Token> tokens = list.value();
    tokens.removeOne(token);
    list.set(tokens);
}

} // namespace

TitleAnnotations::TitleAnnotations(std::shared_ptr<AccountContext> account,
                                   std::shared_ptr<Highlighters> highlighters, QString bookId)
    : m_account(std::move(account)), m_highlighters(std::move(highlighters)), m_bookId(std::move(bookId))
{
    m_account->store().read([this](Database& database) {
        loadHighlights(database);
        loadBookmarks(database);
    });
    m_highlighters->changes().subscribe(&m_subscriber,
                                        [this](const QString& guid) { highlighterChanged(guid); });
    m_highlighters->followedChanges().subscribe(&m_subscriber, [this] { followedChanged(); });
}

template <class Token>
QList<Token> TitleAnnotations::inReadingOrder(QList<Token> tokens) const
{
    std::vector<std::pair<const LXBookLocation*, Token>> placed;
    for (const Token token : tokens)
        placed.emplace_back(&placeOf(token), token);
    std::ranges::sort(placed, {}, [](const auto& entry) { return std::tie(*entry.first, entry.second); });
    std::ranges::transform(placed, tokens.begin(), [](const auto& entry) { return entry.second; });
    return tokens;
}

template <class Token>
void TitleAnnotations::insert(Published<QList<Token>>& list, Token token)
{
    QList<Token> tokens = list.value();
    const auto isBefore = [this](Token a, Token b) { return placeOf(a) < placeOf(b); };
    tokens.insert(std::upper_bound(tokens.cbegin(), tokens.cend(), token, isBefore), token);
    list.set(tokens);
}

template <class Collection, class Token>
Stream<Collection> TitleAnnotations::observe(const Published<QList<Token>>& list,
                                             QList<LXBookTextRange> ranges)
{
    return list.map([self = shared_from_this(), ranges](QList<Token> tokens) {
        if (!ranges.isEmpty())
            tokens.removeIf([&](Token token) { return !isInRanges(self->placeOf(token), ranges); });
        return Collection(self, tokens);
    });
}

Stream<LXHighlightCollection> TitleAnnotations::observeHighlights(QList<LXBookTextRange> ranges)
{
    return observe<LXHighlightCollection>(m_highlights, std::move(ranges));
}

Stream<LXBookmarkCollection> TitleAnnotations::observeBookmarks(QList<LXBookTextRange> ranges)
{
    return observe<LXBookmarkCollection>(m_bookmarks, std::move(ranges));
}

const HighlightRecord* TitleAnnotations::find(LXHighlightToken token) const
{
    return recordIn(m_highlightRecords, token.id);
}

const BookmarkRecord* TitleAnnotations::find(LXBookmarkToken token) const
{
    return recordIn(m_bookmarkRecords, token.id);
}

std::optional<LXHighlightToken> TitleAnnotations::addHighlight(const LXBookTextRange& range,
                                                               const QString& selectionText)
{
    if (!isInTitle(range.startLocation) || !isInTitle(range.endLocation)
        || range.endLocation < range.startLocation)
        return std::nullopt;

    const HighlightRecord record{range, m_highlighters->activeGuid(),    selectionText,
                                 {},    QDateTime::currentDateTimeUtc(), m_version};
    LXHighlightToken token;
    const bool stored = m_account->store().write([&](Database& database) {
        database.execute("INSERT INTO highlights (account, title, highlighter, start_cfi, end_cfi, "
                         "selection, modified_ms, anchored_in) VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
                         m_account->id(), m_bookId, record.highlighterGuid, range.startLocation.getCFI(),
                         range.endLocation.getCFI(), selectionText, record.modified.toMSecsSinceEpoch(),
                         m_version);
        token.id = qint32(database.lastInsertId());
    });
    if (!stored)
        return std::nullopt;
    m_highlightRecords.emplace(token.id, record);
    m_highlighters->highlightsEdited.send();
    insert(m_highlights, token);
    return token;
}

bool TitleAnnotations::update(LXHighlightToken token, const std::function<void(HighlightRecord&)>& change)
{
    if (!isEditable(token))
        return false;
    HighlightRecord record = *find(token);
    change(record);
    record.modified = QDateTime::currentDateTimeUtc();
    if (!m_highlighters->isOwn(record.highlighterGuid))
        return false;

    const bool stored = m_account->store().write([&](Database& database) {
        database.execute("UPDATE highlights SET highlighter = ?, note = ?, modified_ms = ? WHERE id = ?",
                         record.highlighterGuid, record.note, record.modified.toMSecsSinceEpoch(), token.id);
    });
    if (stored) {
        m_highlightRecords[token.id] = record;
        m_highlighters->highlightsEdited.send();
        m_highlights.set(m_highlights.value());
    }
    return stored;
}

bool TitleAnnotations::remove(LXHighlightToken token)
{
    const bool stored = isEditable(token) && m_account->store().write([&](Database& database) {
        database.execute("DELETE FROM highlights WHERE id = ?", token.id);
    });
    if (stored) {
        m_highlighters->highlightsEdited.send();
        removeFrom(m_highlights, token);
    }
    return stored;
}

void TitleAnnotations::keepDraft(LXHighlightToken token, const QString& typed)
{
    if (!isEditable(token))
        return;
    m_account->store().writeDraft([&](Database& database) {
        if (typed.isEmpty())
            database.execute("DELETE FROM highlight_drafts WHERE highlight = ?", token.id);
        else
            database.execute("REPLACE INTO highlight_drafts VALUES (?, ?)", token.id, typed);
    });
}

void TitleAnnotations::setVersion(QString version)
{
    m_version = std::move(version);
    m_openedContent.reset();
}

Task<> TitleAnnotations::anchorIn(std::shared_ptr<TitleContent> content)
{
    const auto self = shared_from_this();
    m_openedContent = content;
    const QString version = m_version;

    // The lost ones too: their chapter may only have failed to be read.
    QList<LXHighlightToken> tokens;
    QList<Anchor> anchors;
    for (const LXHighlightToken token : m_highlights.value()) {
        if (const HighlightRecord& record = *find(token); record.anchoredIn != version || record.isLost) {
            tokens.append(token);
            anchors.append(
                {{record.range.startLocation.cfi(), record.range.endLocation.cfi()}, record.selectionText});
        }
    }
    if (!content || tokens.isEmpty())
        co_return;
    try {
        const auto ranges = co_await inBackground(
            [content, anchors] { return findAnchors(*content->publication(), anchors); });
        if (version == m_version)
            move(tokens, ranges);
    } catch (const std::exception& error) { // the file, its decoder or the store
        qCInfo(engineLog) << "The highlights were not looked for in the new version:" << error.what();
    }
}

/// Memory changes even if the store cannot: the search is simply made again another time.
void TitleAnnotations::move(const QList<LXHighlightToken>& tokens,
                            const QList<std::optional<formats::CfiRange>>& ranges)
{
    for (qsizetype index = 0; index < tokens.size(); ++index) {
        HighlightRecord& record = m_highlightRecords.at(tokens[index].id);
        record.anchoredIn = m_version;
        record.isLost = !ranges[index];
        if (ranges[index])
            record.range = {{m_bookId, ranges[index]->start}, {m_bookId, ranges[index]->end}};
    }
    m_highlights.set(inReadingOrder(m_highlights.value()));

    m_account->store().writeOrThrow([&](Database& database) {
        for (const LXHighlightToken token : tokens) {
            const HighlightRecord& record = *find(token);
            database.execute(
                "UPDATE highlights SET start_cfi = ?, end_cfi = ?, anchored_in = ?, lost = ? WHERE id = ?",
                record.range.startLocation.getCFI(), record.range.endLocation.getCFI(), record.anchoredIn,
                record.isLost, token.id);
        }
    });
}

bool TitleAnnotations::addBookmark(const LXBookLocation& location)
{
    if (!isInTitle(location))
        return false;
    if (std::ranges::any_of(m_bookmarks.value(),
                            [&](LXBookmarkToken token) { return placeOf(token) == location; }))
        return true;

    const BookmarkRecord record{location, QDateTime::currentDateTimeUtc()};
    LXBookmarkToken token;
    const bool stored = m_account->store().write([&](Database& database) {
        database.execute("INSERT INTO bookmarks (account, title, cfi, marked_ms) VALUES (?, ?, ?, ?)",
                         m_account->id(), m_bookId, location.getCFI(), record.marked.toMSecsSinceEpoch());
        token.id = qint32(database.lastInsertId());
    });
    if (stored) {
        m_bookmarkRecords.emplace(token.id, record);
        insert(m_bookmarks, token);
    }
    return stored;
}

bool TitleAnnotations::remove(LXBookmarkToken token)
{
    const bool stored =
        m_bookmarks.value().contains(token) && m_account->store().write([&](Database& database) {
            database.execute("DELETE FROM bookmarks WHERE id = ?", token.id);
        });
    if (stored)
        removeFrom(m_bookmarks, token);
    return stored;
}

void TitleAnnotations::loadHighlights(Database& database)
{
    QList<LXHighlightToken> tokens;
    for (const auto& row : database.query(
             "SELECT id, start_cfi, end_cfi, highlighter, selection, note, modified_ms, anchored_in, "
             "lost FROM highlights WHERE account = ? AND title = ? ORDER BY id",
             m_account->id(), m_bookId)) {
        tokens.append({row.get<qint32>(0)});
        m_highlightRecords.insert_or_assign(
            tokens.last().id, HighlightRecord{{{m_bookId, row.text(1)}, {m_bookId, row.text(2)}},
                                              row.text(3),
                                              row.text(4).remove(formats::brokenWord),
                                              row.text(5),
                                              timeFrom(row.integer(6)),
                                              row.text(7),
                                              row.get<bool>(8)});
    }
    m_highlights.set(inReadingOrder(tokens));
}

void TitleAnnotations::loadBookmarks(Database& database)
{
    QList<LXBookmarkToken> tokens;
    for (const auto& row :
         database.query("SELECT id, cfi, marked_ms FROM bookmarks WHERE account = ? AND title = ?",
                        m_account->id(), m_bookId)) {
        tokens.append({row.get<qint32>(0)});
        m_bookmarkRecords.emplace(tokens.last().id,
                                  BookmarkRecord{{m_bookId, row.text(1)}, timeFrom(row.integer(2))});
    }
    m_bookmarks.set(inReadingOrder(tokens));
}

void TitleAnnotations::followedChanged()
{
    m_account->store().read([this](Database& database) { loadHighlights(database); });
    if (const auto content = m_openedContent.lock())
        anchorIn(content);
}

// The store has already deleted a deleted highlighter's highlights along with it.
void TitleAnnotations::highlighterChanged(const QString& guid)
{
    const auto usesIt = [&](LXHighlightToken token) { return find(token)->highlighterGuid == guid; };
    QList<LXHighlightToken> tokens = m_highlights.value();
    if (std::ranges::none_of(std::as_const(tokens), usesIt))
        return;
    if (!m_highlighters->exists(guid))
        tokens.removeIf(usesIt);
    m_highlights.set(tokens);
}

bool TitleAnnotations::isEditable(LXHighlightToken token) const
{
    return m_highlights.value().contains(token) && m_highlighters->isOwn(find(token)->highlighterGuid);
}

bool TitleAnnotations::isInTitle(const LXBookLocation& location) const
{
    return !location.isEmpty() && location.bookId() == m_bookId;
}
