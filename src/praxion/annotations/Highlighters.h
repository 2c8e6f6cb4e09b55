#pragma once

#include "platform/Published.h"
#include "praxion/LXHighlighter.h"

#include <QHash>

class AccountContext;

namespace sqlite {
class Database;
}

struct HighlighterRecord
{
    QString label;
    LXHighlighterColorEnum color = LXHighlighterColorEnum::Yellow;
    bool isShared = false;

    /// The owner's name, for someone else's.
    std::optional<QString> publishedBy = {};

    bool operator==(const HighlighterRecord&) const = default;
};

/// One account's highlighters, behind the `LXHighlighter` handles. Owned by the `Account`. Memory
/// changes only after the store has, and observers hear of it before the call returns.
class Highlighters : public std::enable_shared_from_this<Highlighters>
{
public:
    /// Gives an account without any the app's initial ones.
    explicit Highlighters(std::shared_ptr<AccountContext> account);

    Stream<QList<LXHighlighter>> observe();

    /// The GUID of each highlighter that is deleted, and of each whose colour or label changes.
    Stream<QString> changes() const { return m_changes; }

    /// Sends when the store holds other highlights of the followed highlighters than before.
    Stream<> followedChanges() const { return m_followedChanges; }

    /// Each title sends here once it has stored a change of the student's.
    EventStream<> highlightsEdited;

    bool exists(const QString& guid) const { return m_guids.value().contains(guid); }

    /// Whether it exists and is the account's own, and so may be changed and used.
    bool isOwn(const QString& guid) const { return exists(guid) && !record(guid).publishedBy; }

    /// Also of one that has been deleted.
    HighlighterRecord record(const QString& guid) const { return m_records.value(guid); }

    LXHighlighter::Marks marks(const QString& guid) const;

    QString activeGuid() const;
    std::optional<LXHighlighter> active();

    void create(const QString& label, LXHighlighterColorEnum color, bool shared);
    void activate(const QString& guid);

    // These take the GUID by value, since an observer may drop the handle that it came from.
    void update(QString guid, const std::function<void(HighlighterRecord&)>& change);
    void remove(QString guid);

    /// Takes other people's highlighters from the store again.
    void reloadFollowed();

private:
    void load(sqlite::Database& database);
    void seed();
    QStringList ownGuids() const;

    std::shared_ptr<AccountContext> m_account;
    QHash<QString, HighlighterRecord> m_records;
    QString m_chosenGuid;
    Published<QStringList> m_guids;
    EventStream<QString> m_changes;
    EventStream<> m_followedChanges;
};
