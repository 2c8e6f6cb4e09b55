/*
 * Holds one account's highlighters in memory as a mirror of the store: a table of records by GUID,
 * and a published list of GUIDs that gives their order. Edits go to the store first, and memory
 * and streams follow once the write has succeeded. The account's own highlighters and those of
 * other people share both containers, told apart by `publishedBy`. Setting the list again, even
 * unchanged, is how a new label, colour or choice reaches observers, so the records have to be
 * right before that.
 */
#include "praxion/annotations/Highlighters.h"

#include "praxion/account/AccountContext.h"

#include <QUuid>

using sqlite::Database;

Highlighters::Highlighters(std::shared_ptr<AccountContext> account) : m_account(std::move(account))
{
    // Followed highlighters do not count here, so an account that has nothing else is still
    // seeded. This runs before any shared pointer owns the object, so nothing reached from here,
    // `create()` included, may call `shared_from_this()`.
    m_account->store().read([this](Database& database) { load(database); });
    if (ownGuids().isEmpty())
        seed();
}

Stream<QList<LXHighlighter>> Highlighters::observe()
{
    // The mapping holds the object itself, so it stays alive for as long as somebody keeps the
    // stream.
    return m_guids.map([self = shared_from_this()](const QStringList& guids) {
        QList<LXHighlighter> highlighters;
        for (const QString& guid : guids)
            highlighters.emplace_back(self, guid);
        return highlighters;
    });
}

LXHighlighter::Marks Highlighters::marks(const QString& guid) const
{
    LXHighlighter::Marks marks;
    m_account->store().read([&](Database& database) {
        // One row for each title: three highlights with one note in one title and two without
        // notes in another add up to two titles, five highlights and one note.
        for (const auto& row : database.query("SELECT title, count(*), sum(note <> '') FROM highlights WHERE "
                                              "highlighter = ? GROUP BY title",
                                              guid)) {
            marks.titles << row.text(0);
            marks.highlights += row.get<int>(1);
            marks.notes += row.get<int>(2);
        }
    });
    return marks;
}

QString Highlighters::activeGuid() const
{
    // The chosen one may have been removed since, or never set. Then the first own one stands in,
    // and an empty string if there is none.
    return isOwn(m_chosenGuid) ? m_chosenGuid : ownGuids().value(0);
}

std::optional<LXHighlighter> Highlighters::active()
{
    const QString guid = activeGuid();
    return guid.isEmpty() ? std::nullopt : std::optional(LXHighlighter(shared_from_this(), guid));
}

void Highlighters::create(const QString& label, LXHighlighterColorEnum color, bool shared)
{
    const QString guid = QUuid::createUuid().toString(QUuid::WithoutBraces);
    const QString name =
        label.isEmpty() ? m_account->session().appConfig().getDefaultHighlighterName() : label;
    const bool stored = m_account->store().write([&](Database& database) {
        database.execute(
            "INSERT INTO highlighters (guid, account, label, color, shared) VALUES (?, ?, ?, ?, ?)", guid,
            m_account->id(), name, color, shared);
    });
    if (!stored)
        return;
    // The record goes in before the GUID is published, as observers look it up at once.
    m_records.insert(guid, {name, color, shared});
    m_guids.set(m_guids.value() + QStringList{guid});
}

void Highlighters::update(QString guid, const std::function<void(HighlighterRecord&)>& change)
{
    // `change` works on a copy, so a refused or failed update leaves the record as it was.
    HighlighterRecord changed = record(guid);
    change(changed);
    if (!isOwn(guid) || changed == record(guid))
        return;
    const bool stored = m_account->store().write([&](Database& database) {
        database.execute("UPDATE highlighters SET label = ?, color = ?, shared = ? WHERE guid = ?",
                         changed.label, changed.color, changed.isShared, guid);
    });
    if (!stored)
        return;
    m_records.insert(guid, changed);
    m_changes.send(guid);
    m_guids.set(m_guids.value());
}

void Highlighters::activate(const QString& guid)
{
    // An observer may ask for this on every delivery, so repeating it must not publish again.
    if (!isOwn(guid) || guid == activeGuid())
        return;
    const bool stored = m_account->store().write([&](Database& database) {
        database.execute("UPDATE accounts SET active_highlighter = ? WHERE id = ?", guid, m_account->id());
    });
    if (!stored)
        return;
    m_chosenGuid = guid;
    m_guids.set(m_guids.value());
}

void Highlighters::remove(QString guid)
{
    // The last own highlighter stays. With A as the only own one, A is refused, but a followed one
    // can still go.
    if (!exists(guid) || ownGuids() == QStringList{guid})
        return;
    if (!m_account->store().write(
            [&](Database& database) { database.execute("DELETE FROM highlighters WHERE guid = ?", guid); }))
        return;
    // The record is left in `m_records`, since `record()` also answers for deleted ones. The list
    // shrinks first, so whoever hears of the change finds that `exists()` is already false.
    QStringList guids = m_guids.value();
    guids.removeOne(guid);
    m_guids.set(guids);
    m_changes.send(guid);
}

void Highlighters::reloadFollowed()
{
    m_account->store().read([this](Database& database) { load(database); });
    m_followedChanges.send();
}

void Highlighters::load(Database& database)
{
    QStringList guids;
    for (const auto& row : database.query("SELECT guid, label, color, shared, published_by FROM highlighters "
                                          "WHERE account = ? ORDER BY position",
                                          m_account->id())) {
        guids.append(row.text(0));
        m_records.insert(guids.last(), {row.text(1), row.get<LXHighlighterColorEnum>(2), row.get<bool>(3),
                                        row.isNull(4) ? std::nullopt : std::optional(row.text(4))});
    }
    m_chosenGuid =
        database.value<QString>("SELECT active_highlighter FROM accounts WHERE id = ?", m_account->id())
            .value_or(QString());
    // Last, since observers may ask for records and the active highlighter while this runs.
    m_guids.set(guids);
}

void Highlighters::seed()
{
    const LXAppConfig& config = m_account->session().appConfig();
    const QStringList names = config.getInitialHighlighterNames();
    const auto colors = config.getInitialHighlighterColors();
    // Runs at least once, so without any colours there is still one yellow highlighter. With three
    // colours and two names, the third gets an empty label, which `create()` replaces by the
    // default name.
    for (qsizetype index = 0; index < std::max<qsizetype>(1, colors.size()); ++index)
        create(names.value(index), colors.value(index, LXHighlighterColorEnum::Yellow), false);
}

QStringList Highlighters::ownGuids() const
{
    QStringList guids = m_guids.value();
    guids.removeIf([this](const QString& guid) { return record(guid).publishedBy.has_value(); });
    return guids;
}
