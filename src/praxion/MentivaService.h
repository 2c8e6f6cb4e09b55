#pragma once

#include "platform/Task.h"
#include "praxion/LXMentivaManifest.h"
#include "praxion/PraxionEnums.h"

class Account;
class PraxionError;

/// The practice questions of one account. A cheap handle. Its tasks fail with `PraxionError`.
class MentivaService
{
public:
    explicit MentivaService(std::shared_ptr<Account> account) : m_account(std::move(account)) {}

    Task<bool> isMentivaEnabled(LXBrandKeyEnum brand) const;

    /// Without enrichments for a title that has no questions.
    Task<LXMentivaManifest> getManifest(QString bookId) const;
    /// Whether that failed because the publisher allows no questions for the title.
    static bool isPublisherRestriction(const PraxionError& error);

    Task<LXMentivaEnrichmentStatusCollection>
    getEnrichmentStatus(LXMentivaManifest manifest, QList<LXMentivaEnrichmentToken> tokens) const;

    /// Addresses that open the page signed in, once.
    Task<QString> getContentURL(const QString& bookId, const QString& enrichmentId) const;
    Task<QString> getProgressListUrl(const QString& bookId) const;

    /// Brings `NetworkMonitor` up to date now. Never fails.
    Task<> checkNetwork() const;

private:
    std::shared_ptr<Account> m_account;
};
