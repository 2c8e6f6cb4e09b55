#pragma once

#include "platform/Task.h"
#include "praxion/PraxionEnums.h"

class Account;

/// The practice questions of one account. A cheap handle.
class MentivaService
{
public:
    explicit MentivaService(std::shared_ptr<Account> account) : m_account(std::move(account)) {}

    Task<bool> isMentivaEnabled(LXBrandKeyEnum brand) const;

private:
    std::shared_ptr<Account> m_account;
};
