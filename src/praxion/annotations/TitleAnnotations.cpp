/*
 * Loads a title's highlights and bookmarks from the account's store, publishes them as lists of
 * tokens in reading order, and carries their places over from one version of the title's file to
 * another. The records lie in maps by id, and the lists hold only tokens, so a record has to be in
 * its map before its token is published. The searches are coroutines: they copy the anchors and
 * the version, search in the background, compare the version again and hand the result to move(),
 * which changes memory first and then the store. setVersion() comes before anchorIn(), since it
 * forgets the opened content.
 */
#include "praxion/annotations/TitleAnnotations.h"

#include "formats/Publication.h"
#include "praxion/EngineLog.h"
#include "praxion/StorageEntity.h"
#include "praxion/account/AccountContext.h"
#include "praxion/annotations/Anchoring.h"
#include "praxion/annotations/EarlierReading.h"
#include "praxion/annotations/Highlighters.h"
#include "praxion/content/TitleContent.h"
#include "praxion/flashcards/CardPictures.h"
#include "praxion/flashcards/FlashcardTables.h"
#include "praxion/search/SearchIndex.h"

#include <QFileInfo>
#include <QScopeGuard>

using sqlite::Database;

namespace {

using Found = QList<Anchor>;

// Looks an id up without adding an empty record for an unknown one, as operator[] would. The
// pointer stays good while other records are added, because an unordered_map does not move its
// elements.
template <class Record>
const Record* recordIn(const std::unordered_map<qint32, Record>& records, qint32 id)
{
    const auto found = records.find(id);
    return found == records.end() ? nullptr : &found->second;
}

// A copy that a background search can work on while the record changes. move() later compares it
// with the record to see whether the owner has marked something else in the meantime.
Anchor anchorOf(const HighlightRecord& record)
{
    return {{record.range.startLocation.cfi(), record.range.endLocation.cfi()},
            record.selectionText,
            record.around,
            record.isLost,
            record.isInFileOrder};
}

// Keeps the order of `kept`, since move() and storeMoved() match results to it by index alone.
// `Kept` is private to the class, and as a template parameter it needs no naming here.
template <class Kept>
QList<Anchor> anchorsOf(const QList<Kept>& kept)
{
    QList<Anchor> anchors;
    for (const Kept& each : kept)
        anchors.append(each.anchor);
    return anchors;
}

/// Where things are in a new edition.
struct Moves
{
    Found found;
    QHash<QString, QString> pictures;
};

Moves findMoves(const QList<Anchor>& anchors, const QStringList& pictures, const QString& file,
                const QString& present, const std::stop_token& stop)
{
    // With nothing to look for, neither file is opened. The empty result still goes through
    // move(), which notes the new version.
    if (anchors.isEmpty() && pictures.isEmpty())
        return {};
    // Opened outside the try: an error in the new file ends the whole search and reaches moveTo(),
    // while a FormatError in the former one only leaves `former` null.
    const auto updated = formats::Publication::open(file);
    std::shared_ptr<formats::Publication> former;
    try {
        if (!present.isEmpty())
            former = formats::Publication::open(present);
    } catch (const formats::FormatError&) {
        // A damaged file is replaced too.
    }
    // Without the former edition the anchors are still looked for, by what they hold themselves.
    // Pictures are matched between two editions, so then none gets another path.
    return {anchors.isEmpty() ? Found() : findAnchors(anchors, *updated, former.get(), stop),
            former ? findMovedPictures(pictures, *former, *updated) : QHash<QString, QString>()};
}

template <class Token>
void removeFrom(Published<QList<Token>>& list, Token token)
{
    QList<Token> tokens = list.value();
    tokens.removeOne(token);
    list.set(tokens);
}

} // namespace

// The handlers hold a bare `this`, as shared_from_this() does not work before a shared_ptr owns
// the object. For the same reason nothing called from here may use it, which rules out starting
// one of the coroutines.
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

AnnotationTables TitleAnnotations::tablesIn(Database& database) const
{
    return {database, m_account->id(), m_bookId};
}

// Sorts by place and, at the same place, by token, so that the order does not depend on the one
// that came in. Equal places end up side by side, which move() needs to drop doubles. Each token
// must have its record, for placeOf() does not check.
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

// Expects a list that is already in order by place. upper_bound puts the new token after those at
// the same place.
template <class Token>
void TitleAnnotations::insert(Published<QList<Token>>& list, Token token)
{
    QList<Token> tokens = list.value();
    const auto isBefore = [this](Token a, Token b) { return placeOf(a) < placeOf(b); };
    tokens.insert(std::upper_bound(tokens.cbegin(), tokens.cend(), token, isBefore), token);
    list.set(tokens);
}

// The filter runs anew for each list that is published, and no ranges mean the whole title. Of a
// highlight only the start is asked about. The stream's function holds `self`, so the records live
// as long as somebody may still receive a collection.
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
                                                               const QString& selectionText, bool awaitsNote)
{
    // Both ends must lie in this title and in order. A range that ends where it starts passes.
    if (!isInTitle(range.startLocation) || !isInTitle(range.endLocation)
        || range.endLocation < range.startLocation)
        return std::nullopt;

    // `around` is still empty here, and that is how lookAroundPlaces() recognises the record as
    // one it has to complete.
    const HighlightRecord record{range, m_highlighters->activeGuid(),    selectionText,
                                 {},    QDateTime::currentDateTimeUtc(), m_version};
    LXHighlightToken token;
    const bool stored =
        m_account->store().write([&](Database& database) { token = tablesIn(database).add(record); });
    if (!stored) {
        // Without a note to come, a highlight that could not be stored is refused, and memory
        // stays as it was. Otherwise it is listed under a token of its own until update() stores
        // it.
        if (!awaitsNote)
            return std::nullopt;
        token = tokenAhead();
        m_unstored.insert(token);
    }
    // Before insert(), which looks up the place of the token through this record.
    m_highlightRecords.emplace(token.id, record);
    m_highlighters->highlightsEdited.send();
    insert(m_highlights, token);
    // Nobody waits for it. If a search is already under way this call ends at once, and the next
    // round of that search finds the new highlight.
    lookAroundPlaces();
    return token;
}

/// For a highlight that is stored later. Others will have been given the ids before it by then.
LXHighlightToken TitleAnnotations::tokenAhead() const
{
    constexpr qint32 roomForOthers = 10'000;
    // Shared by all titles, so that two highlights waiting in different titles do not get the same
    // id.
    static qint32 last = 0;
    const qint32 latest = m_account->store().read(
        [this](Database& database) { return tablesIn(database).latestHighlightId(); });
    // If the latest stored id is 120, the first token is 10120. If a second is needed while 120 is
    // still the latest, it becomes 20120, because `last` is then the greater of the two.
    last = std::max(last, latest) + roomForOthers;
    return {last};
}

// Works on a copy of the record and puts it back only once it is stored, so a failed write leaves
// memory as it was and returns false.
bool TitleAnnotations::update(LXHighlightToken token, const std::function<void(HighlightRecord&)>& change)
{
    if (!isEditable(token))
        return false;
    HighlightRecord record = *find(token);
    change(record);
    record.modified = QDateTime::currentDateTimeUtc();
    // isEditable() has looked at the highlighter before the change. The change may have chosen
    // another, which must be the student's own too.
    if (!m_highlighters->isOwn(record.highlighterGuid))
        return false;

    const bool stored = m_account->store().write([&](Database& database) {
        // A highlight that was only in memory gets its row now, under the token that is already in
        // use. If the write fails it stays in `m_unstored`, and the next update tries again.
        if (m_unstored.contains(token))
            tablesIn(database).add(record, token);
        tablesIn(database).update({token, record});
    });
    if (stored) {
        m_unstored.remove(token);
        m_highlightRecords[token.id] = record;
        m_highlighters->highlightsEdited.send();
        // The tokens are the same as before. They are published again because the record behind
        // one of them is new.
        m_highlights.set(m_highlights.value());
    }
    return stored;
}

bool TitleAnnotations::remove(LXHighlightToken token)
{
    // One that was never stored only has to be forgotten, and the store is not asked. For any
    // other, a failed write keeps it in the list. The record remains in either case.
    const bool isGone =
        m_unstored.remove(token) || (isEditable(token) && m_account->store().write([&](Database& database) {
            tablesIn(database).remove(token);
        }));
    if (isGone) {
        m_highlighters->highlightsEdited.send();
        removeFrom(m_highlights, token);
    }
    return isGone;
}

bool TitleAnnotations::keepDraft(LXHighlightToken token, const QString& typed)
{
    // For a highlight that cannot be edited nothing is written, and that counts as success: false
    // means only that the draft could not be written.
    return !isEditable(token) || m_account->store().writeDraft([&](Database& database) {
        tablesIn(database).keepDraft(token, typed);
    });
}

void TitleAnnotations::setVersion(QString version)
{
    m_version = std::move(version);
    // That content belongs to the former version. Searches still under way hold a copy of the old
    // name, notice the difference after their wait and drop what they found.
    m_openedContent.reset();
}

bool TitleAnnotations::isAnchored(LXHighlightToken token) const
{
    const HighlightRecord* record = find(token);
    // While `anchoredIn` names another version, both this and isGone() say no: the highlight is
    // neither drawn nor given up until it has been looked for.
    return record && !record->isLost && record->anchoredIn == m_version;
}

bool TitleAnnotations::isGone(LXHighlightToken token) const
{
    const HighlightRecord* record = find(token);
    return record && record->isLost && record->anchoredIn == m_version;
}

Task<> TitleAnnotations::anchorIn(std::shared_ptr<TitleContent> content)
{
    // Keeps the object alive across the waits, even if its owner lets go of it meanwhile.
    const auto self = shared_from_this();
    m_openedContent = content;
    if (!content)
        co_return;
    const QString version = m_version;
    QList<Kept> kept =
        highlightsWhere([&](const HighlightRecord& record) { return record.anchoredIn != version; });
    // If it is not known what the bookmarks and the last place hold for, they stay where they are,
    // and move() notes them as belonging to this version.
    if (!m_placesVersion.isEmpty() && m_placesVersion != version)
        kept += bookmarksAndLastPlace();
    try {
        // The background gets copies of the anchors and shares the content, so it never reads the
        // records, which may change on the main thread meanwhile.
        const auto found =
            co_await inBackground([content, anchors = anchorsOf(kept), stop = m_account->retired()] {
                return anchors.isEmpty() ? Found()
                                         : findAnchors(anchors, *content->publication(), nullptr, stop);
            });
        // The title may have got another file during the wait, and the places found would not hold
        // for that one.
        if (version != m_version)
            co_return;
        // Also called with nothing to move if only the version of the places has to be noted.
        if (!kept.isEmpty() || m_placesVersion != version)
            move(kept, found, version);
        co_await lookAroundPlaces();
        // After move(), because it takes only highlights that are already anchored in this
        // version.
        co_await followReading(content);
    } catch (const std::exception& error) { // the file, its decoder or the store
        qCInfo(engineLog) << "What was kept in another version was not found again:" << error.what();
    }
}

Task<> TitleAnnotations::followReading(std::shared_ptr<TitleContent> content)
{
    const auto self = shared_from_this();
    // Not kept with each highlight: an earlier program that has the same home would not know what it means.
    const auto readings =
        StorageEntity::rootOf(m_account->session().store).getOrCreateChild("Readings_" + m_account->guid());
    // The exchange stands last, so the flag is raised only if there is work to do. If it was up
    // already, another call is at work and this one ends without lowering it.
    if (!readings || readings->getInt(m_bookId) == SearchIndex::version()
        || std::exchange(m_isFollowingReading, true))
        co_return;
    const auto end = qScopeGuard([self] { self->m_isFollowingReading = false; });
    const QString version = m_version;
    QList<Kept> kept = highlightsWhere([&](const HighlightRecord& record) {
        return record.anchoredIn == version && !record.isLost && !record.isInFileOrder
               && m_highlighters->isOwn(record.highlighterGuid);
    });
    Found found = co_await inBackground([content, anchors = anchorsOf(kept), stop = m_account->retired()] {
        return anchors.isEmpty() ? Found() : readAnew(anchors, *content->publication(), stop);
    });
    if (version != m_version)
        co_return;
    // Leaves only what is read differently now. Both lists lose the same index and so still match.
    // Going backwards, a removal shifts only entries that have been seen: if index 1 of 3 goes,
    // index 0 is still the next.
    for (qsizetype index = kept.size() - 1; index >= 0; --index) {
        if (found[index] == kept[index].anchor) {
            found.removeAt(index);
            kept.removeAt(index);
        }
    }
    if (!kept.isEmpty())
        move(kept, found, version);
    // Noted last, so that a failed search, a failed write or a change of file leaves the work to
    // be done at the next opening.
    readings->setInt(SearchIndex::version(), m_bookId);
}

Task<> TitleAnnotations::moveTo(QString file, QString present, std::stop_token stop)
{
    const auto self = shared_from_this();
    const QString version = QFileInfo(file).fileName();
    // The first release did not note which version its highlights were made in.
    const auto isInPresent = [this](const HighlightRecord& record) {
        return record.anchoredIn == m_version
               || (record.anchoredIn.isEmpty() && m_highlighters->isOwn(record.highlighterGuid));
    };
    QList<Kept> kept = highlightsWhere([&](const HighlightRecord& record) {
        // Without a present file, whatever is not yet anchored in the new one is looked for. With
        // one, only what holds for it can be compared between the two files; the rest waits for
        // anchorIn().
        return present.isEmpty() ? record.anchoredIn != version : isInPresent(record);
    });
    if (present.isEmpty() || m_placesVersion.isEmpty() || m_placesVersion == m_version)
        kept += bookmarksAndLastPlace();
    const QStringList pictures = m_account->store().read(
        [this](Database& database) { return FlashcardTables(database, m_account->id()).pictures(m_bookId); });

    // Stays empty if the search fails. Then neither memory nor the store changes, and the call
    // still ends normally.
    std::optional<Moves> moves;
    try {
        moves = co_await inBackground([file, present, pictures, stop, anchors = anchorsOf(kept)] {
            return findMoves(anchors, pictures, file, present, stop);
        });
    } catch (const std::exception& error) { // They are looked for again when the title is opened.
        qCWarning(engineLog) << "What was kept in the former version was not moved:" << error.what();
    }
    // The last point at which a stop counts: move() runs through without a wait and changes memory
    // and the store.
    if (stop.stop_requested())
        throw Cancelled();
    try {
        if (moves)
            move(kept, moves->found, version, moves->pictures);
    } catch (const PraxionError&) {
        // move() has already changed the records when the store fails. Loading both lists again
        // puts the stored places over them, and the version they hold for along with them.
        m_account->store().read([this](Database& database) {
            loadHighlights(database);
            loadBookmarks(database);
        });
        throw;
    }
}

Task<> TitleAnnotations::lookAroundPlaces()
{
    const auto self = shared_from_this();
    const auto content = m_openedContent.lock();
    if (!content || std::exchange(m_isLookingAround, true))
        co_return;
    const auto end = qScopeGuard([self] { self->m_isLookingAround = false; });
    const QString version = m_version;
    // Each round gathers anew whatever has nothing noted around it, so places added during a wait
    // get their turn. It ends when none is left or the title has another file.
    while (version == m_version)
        try {
            QList<Kept> kept = bookmarksAndLastPlace();
            kept.removeIf([](const Kept& each) { return !each.anchor.around.isEmpty(); });
            kept += highlightsWhere([&](const HighlightRecord& record) {
                return record.anchoredIn == version && !record.isLost && record.around.isEmpty();
            });
            if (kept.isEmpty())
                break;
            const auto described = co_await inBackground([content, anchors = anchorsOf(kept)] {
                return lookAround(anchors, *content->publication());
            });
            if (version == m_version)
                move(kept, described, version);
        } catch (const std::exception& error) {
            qCInfo(engineLog) << "What is written around new places was not noted:" << error.what();
            // The same places would be gathered again and most likely fail again, without end.
            break;
        }
}

QList<TitleAnnotations::Kept>
TitleAnnotations::highlightsWhere(const std::function<bool(const HighlightRecord&)>& isWanted) const
{
    QList<Kept> kept;
    // Goes through the published list and not the map, which also holds the records of deleted
    // highlights.
    for (const LXHighlightToken token : m_highlights.value()) {
        if (const HighlightRecord& record = *find(token); isWanted(record))
            kept.append({Kept::Kind::Highlight, token.id, anchorOf(record)});
    }
    return kept;
}

QList<TitleAnnotations::Kept> TitleAnnotations::bookmarksAndLastPlace() const
{
    QList<Kept> kept;
    for (const LXBookmarkToken token : m_bookmarks.value()) {
        // A bookmark is a range whose ends are the same and which has no words, so a search has
        // only its place and what is around it to go by.
        const formats::Cfi place = placeOf(token).cfi();
        kept.append({Kept::Kind::Bookmark, token.id, {{place, place}, {}, find(token)->around}});
    }
    const auto last =
        m_account->store().read([this](Database& database) { return tablesIn(database).lastPlace(); });
    // There is one last place at most, so its id means nothing. storeMoved() names it by its
    // former start instead.
    if (last)
        kept.append({Kept::Kind::LastPlace, 0, {{last->place, last->place}, {}, last->around}});
    return kept;
}

/// Memory changes even if the store cannot: the search is simply made again another time.
void TitleAnnotations::move(const QList<Kept>& kept, const Found& found, const QString& version,
                            const QHash<QString, QString>& pictures)
{
    bool hasChanged = m_placesVersion != version;
    m_placesVersion = version;
    // `found` must have an entry for each of `kept`, at the same index. The last place has no
    // record in memory and is left to storeMoved().
    for (qsizetype index = 0; index < kept.size(); ++index) {
        const Anchor& anchor = found[index];
        const LXBookTextRange range{{m_bookId, anchor.range.start}, {m_bookId, anchor.range.end}};
        if (kept[index].kind == Kept::Kind::Highlight) {
            HighlightRecord& record = m_highlightRecords.at(kept[index].id);
            const Anchor former = anchorOf(record);
            // The result belongs to the passage as it was when the search began. The newer one
            // keeps its place and its words.
            if (former.range != kept[index].anchor.range || former.words != kept[index].anchor.words)
                continue; // its owner has marked another passage meanwhile
            // What is noted around a highlight does not count as a change, so observers are not
            // told when only that is new.
            hasChanged |=
                record.anchoredIn != version || record.range != range || former.words != anchor.words;
            std::tie(record.range, record.selectionText, record.anchoredIn, record.isLost, record.around,
                     record.isInFileOrder) =
                std::tuple(range, anchor.words, version, anchor.isGone, anchor.around, anchor.isInFileOrder);
        } else if (kept[index].kind == Kept::Kind::Bookmark) {
            BookmarkRecord& record = m_bookmarkRecords.at(kept[index].id);
            hasChanged |= record.location != range.startLocation;
            std::tie(record.location, record.around) = std::tuple(range.startLocation, anchor.around);
        }
    }

    // Two may have come to the same place.
    QList<LXBookmarkToken> bookmarks = inReadingOrder(m_bookmarks.value());
    const auto isSamePlace = [this](LXBookmarkToken a, LXBookmarkToken b) {
        return placeOf(a) == placeOf(b);
    };
    // unique() compares neighbours only and relies on the sorting above. Of two at one place, the
    // one with the lesser token stays in the list.
    bookmarks.erase(std::unique(bookmarks.begin(), bookmarks.end(), isSamePlace), bookmarks.end());
    if (hasChanged) {
        // The places have changed beneath the list, so it is put in order again. insert() would
        // otherwise search a list that is not sorted.
        m_highlights.set(inReadingOrder(m_highlights.value()));
        m_bookmarks.set(bookmarks);
    }

    m_account->store().writeOrThrow([&](Database& database) {
        storeMoved(tablesIn(database), kept, found);
        FlashcardTables(database, m_account->id()).movePictures(m_bookId, pictures);
        tablesIn(database).setPlacesVersion(version);
    });
    m_highlighters->highlightsEdited.send();
}

// Writes highlights and bookmarks as they are in memory now, so it must run after move() has
// changed the records. A highlight that was marked anew meanwhile is thus written with its newer
// passage. A last place that was not found again is left as it is.
void TitleAnnotations::storeMoved(AnnotationTables tables, const QList<Kept>& kept, const Found& found) const
{
    std::vector<AnnotationTables::Bookmark> bookmarks;
    for (qsizetype index = 0; index < kept.size(); ++index) {
        const auto& [kind, id, former] = kept[index];
        const Anchor& anchor = found[index];
        if (kind == Kept::Kind::Highlight)
            tables.move({{id}, m_highlightRecords.at(id)});
        else if (kind == Kept::Kind::Bookmark)
            bookmarks.push_back({{id}, m_bookmarkRecords.at(id)});
        else if (!anchor.isGone)
            tables.moveLastPlace(former.range.start, {anchor.range.start, anchor.around});
    }
    tables.move(bookmarks);
}

bool TitleAnnotations::addBookmark(const LXBookLocation& location)
{
    if (!isInTitle(location))
        return false;
    // A second bookmark at the same place is not made, but the call succeeds, since the place is
    // marked as asked.
    if (std::ranges::any_of(m_bookmarks.value(),
                            [&](LXBookmarkToken token) { return placeOf(token) == location; }))
        return true;

    const BookmarkRecord record{location, QDateTime::currentDateTimeUtc()};
    LXBookmarkToken token;
    const bool stored =
        m_account->store().write([&](Database& database) { token = tablesIn(database).add(record); });
    // Unlike a highlight that awaits its note, a bookmark that cannot be stored is not kept in
    // memory.
    if (stored) {
        m_bookmarkRecords.emplace(token.id, record);
        insert(m_bookmarks, token);
        lookAroundPlaces();
    }
    return stored;
}

bool TitleAnnotations::remove(LXBookmarkToken token)
{
    // A bookmark that is no longer listed gives false without a write, even though its record is
    // still there.
    const bool stored =
        m_bookmarks.value().contains(token)
        && m_account->store().write([&](Database& database) { tablesIn(database).remove(token); });
    if (stored)
        removeFrom(m_bookmarks, token);
    return stored;
}

void TitleAnnotations::loadHighlights(Database& database)
{
    // The store does not know these yet. Without them, each reload would take them from the list
    // before their note is written.
    QList<LXHighlightToken> tokens = m_unstored.values();
    for (auto& [token, record] : tablesIn(database).highlights()) {
        tokens.append(token);
        m_highlightRecords.insert_or_assign(token.id, std::move(record));
    }
    m_highlights.set(inReadingOrder(tokens));
}

void TitleAnnotations::loadBookmarks(Database& database)
{
    QList<LXBookmarkToken> tokens;
    for (auto& [token, record] : tablesIn(database).bookmarks()) {
        tokens.append(token);
        m_bookmarkRecords.insert_or_assign(token.id, std::move(record));
    }
    // Read together with the bookmarks, so that places and version come from the same state of the
    // store.
    m_placesVersion = tablesIn(database).placesVersion();
    m_bookmarks.set(inReadingOrder(tokens));
}

void TitleAnnotations::followedChanged()
{
    m_account->store().read([this](Database& database) { loadHighlights(database); });
    // Highlights that have just arrived may be anchored in another version. anchorIn() looks for
    // those that are not in this one. With no content open, they wait until it is called with one.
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
    // If the highlighter still exists, the same tokens are published again, for those who show its
    // highlights. If not, its tokens go and the records stay.
    if (!m_highlighters->exists(guid))
        tokens.removeIf(usesIt);
    m_highlights.set(tokens);
}

bool TitleAnnotations::isEditable(LXHighlightToken token) const
{
    // The list is asked first: a deleted highlight still has a record but must not be changed, and
    // an unknown token has none, so find() would give null.
    return m_highlights.value().contains(token) && m_highlighters->isOwn(find(token)->highlighterGuid);
}

bool TitleAnnotations::isInTitle(const LXBookLocation& location) const
{
    return !location.isEmpty() && location.bookId() == m_bookId;
}
