#pragma once

#include "publisher/accounts/Throttle.h"
#include "publisher/catalog/Listing.h"

namespace publisher {

class Store;

/// An account's right to a title. It points into a Listing, which it must not outlive.
struct Licence
{
    const Title* title = nullptr;
    std::optional<qint64> ends;

    bool hasEnded(qint64 now) const { return ends && *ends <= now; }
    QJsonObject toJson() const { return title->toJson(ends); }
};

enum class BorrowStatus {
    Owned,
    Available,
    LimitReached,
    NoCopies,
    LimitReachedAndNoCopies,
    FreeToKeep,
    NotOffered
};

/// Which account may read what, and the ways to come by a title: everyone's, borrowed or redeemed.
/// Owned by the Service. Accounts are named by GUID; failures are Refusals.
class Licences
{
public:
    explicit Licences(Store& store);

    /// Ended ones too.
    QList<Licence> library(const QString& account, const Listing& listing);
    /// It may have ended.
    Licence licence(const QString& account, const Title& title);
    Licence currentLicence(const QString& account, const Title& title);

    BorrowStatus borrowStatus(const QString& account, const Title& title, const Listing& listing);
    Licence borrow(const QString& account, const Title& title, const Listing& listing);

    QList<Licence> redeem(const QString& account, const QString& typedCode, const Listing& listing);

    /// Why a title with this status can't be borrowed; empty when it can.
    static QString obstacle(BorrowStatus status);

private:
    enum class Source { Everyone, Loan, Gift };

    struct Grant
    {
        Source source;
        std::optional<qint64> ends;
    };

    QHash<QString, Grant> grantsOf(const QString& account);
    std::optional<Licence> find(const QString& account, const Title& title,
                                const QHash<QString, Grant>& grants);
    Licence grant(const QString& account, const Title& title, Source source);

    Store& m_store;
    Throttle m_codeGuesses{5};
};

} // namespace publisher
