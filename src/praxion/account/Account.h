#pragma once

#include "praxion/LXUserRecord.h"
#include "praxion/account/AccountContext.h"

class Highlighters;
class Library;

/// A signed-in account and all that belongs to it. Owned by `Accounts` while it is the one in use;
/// the public handles keep it alive after that.
class Account : public std::enable_shared_from_this<Account>
{
public:
    /// `user` is the service's description of the account.
    Account(std::shared_ptr<AccountContext> context, const QJsonObject& user);

    AccountContext& context() const { return *m_context; }
    const LXUserRecord& record() const { return m_record; }

    /// Both are read from the store when first asked for.
    const std::shared_ptr<Highlighters>& highlighters();
    const std::shared_ptr<Library>& library();

    Task<LXUserRecord> fetchRecord();
    Task<> setTermsOfUseFlag(bool accepted);
    Task<QString> redirectTo(QString address);

private:
    void keep(const QJsonObject& user);

    std::shared_ptr<AccountContext> m_context;
    LXUserRecord m_record;
    std::shared_ptr<Highlighters> m_highlighters;
    std::shared_ptr<Library> m_library;
};
