#pragma once

#include "platform/Task.h"
#include "praxion/LXExploreAssets.h"

#include <stop_token>

class Account;

/// The titles that one account may borrow. A cheap handle.
class ExploreService
{
public:
    explicit ExploreService(std::shared_ptr<Account> account) : m_account(std::move(account)) {}

    Task<bool> hasAssets() const;

    /// None when stopped.
    Task<std::optional<LXExploreAssets>> search(QString text, std::stop_token stop = {}) const;

private:
    std::shared_ptr<Account> m_account;
};
