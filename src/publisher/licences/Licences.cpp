/*
 * Decides which titles an account may read, from the catalogue's current terms and the grants
 * stored in the licences table. Queries load the account's grants and pass each title through
 * find(); borrow() and redeem() check their own conditions and then write through grant(). Reading
 * can write too: find() records the first sight of a title whose days count from then. The
 * transactions nest, so a check and the grant that depends on it share the outermost one.
 */
#include "publisher/licences/Licences.h"

#include "publisher/Refusal.h"
#include "publisher/Store.h"

namespace publisher {
namespace {

// An empty value means no end, so it loses to any real one: 100 and none give 100, 100 and 70 give
// 70, and two empty ones stay empty.
std::optional<qint64> earlier(std::optional<qint64> a, std::optional<qint64> b)
{
    return a && b ? std::min(a, b) : a ? a : b;
}

// The key under which grants are stored and looked up. Titles with the same offeredAs share one
// grant, so grant() and find() must both go through here.
QString licenceOf(const Title& title)
{
    return title.offeredAs.isEmpty() ? title.id : title.offeredAs;
}

// With a limit of 3, a count of 2 passes and 3 is refused. A limit of 0 is reached at once, unlike
// noLimit.
bool reaches(int count, int limit)
{
    return limit != noLimit && count >= limit;
}

} // namespace

Licences::Licences(Store& store) : m_store(store) {}

QList<Licence> Licences::library(const QString& account, const Listing& listing)
{
    return m_store.transaction([&](sqlite::Database&) {
        const auto grants = grantsOf(account);
        QList<Licence> licences;
        for (const Title& title : listing.titles) {
            if (const auto licence = find(account, title, grants))
                licences.append(*licence);
        }
        return licences;
    });
}

Licence Licences::licence(const QString& account, const Title& title)
{
    const auto licence = find(account, title, grantsOf(account));
    if (!licence)
        throw Refusal(Refusal::NotLicensed, tr("This title is not in your library."));
    return *licence;
}

Licence Licences::currentLicence(const QString& account, const Title& title)
{
    // Builds on licence(), so a title that was never granted is refused as NotLicensed and one
    // that ran out as Expired.
    const Licence found = licence(account, title);
    if (found.hasEnded(m_store.now()))
        throw Refusal(Refusal::Expired, tr("Your access to this title has expired."));
    return found;
}

BorrowStatus Licences::borrowStatus(const QString& account, const Title& title, const Listing& listing)
{
    return m_store.transaction([&](sqlite::Database& database) {
        const qint64 now = m_store.now();
        // An ended licence falls through to the checks below, so that the title can be borrowed
        // again.
        if (const auto held = find(account, title, grantsOf(account)); held && !held->hasEnded(now))
            return BorrowStatus::Owned;
        // The temporary Licence applies the same end test as elsewhere: a title that expires at
        // this very second is no longer offered.
        if (title.access != Title::Access::Explore || title.path.isEmpty()
            || Licence{&title, title.expires}.hasEnded(now))
            return BorrowStatus::NotOffered;
        if (!title.isTimeLimited())
            return BorrowStatus::FreeToKeep;

        // Loans stop counting when their end passes, without anyone returning them. Gifts don't
        // use up the borrowing limit.
        const int borrowed = *database.value<int>(
            "SELECT count(*) FROM licences WHERE account = ? AND source = ? AND ends > ?", account,
            Source::Loan, now);
        const int lent =
            *database.value<int>("SELECT count(*) FROM licences WHERE title = ? AND source = ? AND ends > ?",
                                 title.id, Source::Loan, now);
        const bool noCopies = reaches(lent, title.copies);
        if (reaches(borrowed, listing.settings.borrowLimit))
            return noCopies ? BorrowStatus::LimitReachedAndNoCopies : BorrowStatus::LimitReached;
        return noCopies ? BorrowStatus::NoCopies : BorrowStatus::Available;
    });
}

Licence Licences::borrow(const QString& account, const Title& title, const Listing& listing)
{
    return m_store.transaction([&](sqlite::Database&) {
        // Asked again inside this transaction, so that the counts which permit a loan are the ones
        // it is added to.
        const BorrowStatus status = borrowStatus(account, title, listing);
        if (const QString reason = obstacle(status); !reason.isEmpty())
            throw Refusal(Refusal::CannotBorrow, reason);
        // Owned is no obstacle: the existing licence is returned unchanged, so borrowing twice
        // doesn't prolong a loan.
        if (status == BorrowStatus::Owned)
            return licence(account, title);
        return grant(account, title, status == BorrowStatus::FreeToKeep ? Source::Gift : Source::Loan);
    });
}

QList<Licence> Licences::redeem(const QString& account, const QString& typedCode, const Listing& listing)
{
    // The attempt is entered before the lookup and excused only once the code is found. Someone
    // who types a real code that is used up is therefore not treated as guessing.
    m_codeGuesses.beginAttempt(account, m_store.now());
    const auto code = listing.codes.find(AccessCode::normalized(typedCode));
    if (code == listing.codes.end())
        throw Refusal(Refusal::InvalidCode, tr("This code is not valid."));
    m_codeGuesses.excuse(account);

    return m_store.transaction([&](sqlite::Database& database) {
        // For a code with 30 accounts, the 30th finds 29 uses and passes, while the 31st finds 30
        // and is refused.
        const int uses = *database.value<int>("SELECT count(*) FROM redemptions WHERE code = ?", code.key());
        if (reaches(uses, code->accounts)
            || !database.execute("INSERT OR IGNORE INTO redemptions VALUES (?, ?)", code.key(), account))
            throw Refusal(Refusal::CodeUsed, tr("This code has already been redeemed."));

        QList<Licence> granted;
        for (const QString& id : code->titles)
            granted.append(grant(account, listing.title(id), Source::Gift));
        return granted;
    });
}

QString Licences::obstacle(BorrowStatus status)
{
    // Empty for Owned, Available and FreeToKeep; borrow() relies on that to go on.
    switch (status) {
    case BorrowStatus::LimitReached:
    case BorrowStatus::LimitReachedAndNoCopies:
        return tr("You have reached your borrowing limit.");
    case BorrowStatus::NoCopies:
        return tr("All copies are on loan.");
    case BorrowStatus::NotOffered:
        return tr("This title can't be borrowed.");
    default:
        return {};
    }
}

QHash<QString, Licences::Grant> Licences::grantsOf(const QString& account)
{
    return m_store.transaction([&](sqlite::Database& database) {
        QHash<QString, Grant> grants;
        for (const auto& row :
             database.query("SELECT title, source, ends FROM licences WHERE account = ?", account))
            grants.insert(row.text(0),
                          {row.get<Source>(1), row.isNull(2) ? std::nullopt : std::optional(row.integer(2))});
        return grants;
    });
}

/// A title for everyone needs no record, unless its days count from when the account first saw it.
std::optional<Licence> Licences::find(const QString& account, const Title& title,
                                      const QHash<QString, Grant>& grants)
{
    const auto held = grants.find(licenceOf(title));
    // For a title not open to everyone, a record with Source::Everyone gives no right: it merely
    // noted a first sight while the title was open.
    if (title.access != Title::Access::Everyone) {
        if (held == grants.end() || held->source == Source::Everyone)
            return std::nullopt;
    } else if (!title.licenceSeconds) {
        return Licence{&title, title.expires};
    } else if (held == grants.end()) {
        // The first sight starts the clock. Later calls find this record and keep its end.
        return grant(account, title, Source::Everyone);
    }
    // The title's expiry is applied anew at each reading, so bringing it forward also shortens
    // grants already made: a stored end of 500 and an expiry of 400 give 400.
    return Licence{&title, earlier(held->ends, title.expires)};
}

Licence Licences::grant(const QString& account, const Title& title, Source source)
{
    // At time 1000 with 600 licence seconds the term ends at 1600; a title that expires at 1500
    // cuts it to 1500. With neither, the end stays empty and the licence doesn't run out.
    const auto term =
        title.licenceSeconds ? std::optional(m_store.now() + *title.licenceSeconds) : std::nullopt;
    const Licence licence{&title, earlier(term, title.expires)};
    m_store.transaction([&](sqlite::Database& database) {
        database.execute("INSERT OR REPLACE INTO licences VALUES (?, ?, ?, ?)", account, licenceOf(title),
                         source, licence.ends);
    });
    return licence;
}

} // namespace publisher
