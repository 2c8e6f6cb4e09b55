/*
 * Describes one user at one moment and hands out the services of that account. The account is
 * fixed at construction, so a `User` kept across a sign-in or sign-out still speaks for the
 * earlier state. The services are made on request around the shared account, and without an
 * account there are none.
 */
#include "praxion/User.h"

#include "praxion/account/Account.h"
#include "praxion/store/Files.h"

namespace {

template <class Service>
std::optional<Service> serviceOf(const std::shared_ptr<Account>& account)
{
    return account ? std::optional(Service(account)) : std::nullopt;
}

} // namespace

User::User(QString anonymousGuid, std::shared_ptr<Account> account)
    : m_anonymousGuid(std::move(anonymousGuid)), m_account(std::move(account))
{}

QString User::lexoraUserGuid() const
{
    return m_account ? m_account->record().guid : QString();
}

QString User::getAnalyticsIdentifier() const
{
    // The account's GUID takes precedence over the anonymous one, so signing in changes the
    // identifier on the same device.
    return digestName(m_account ? lexoraUserGuid() : m_anonymousGuid);
}

Task<QString> User::getRedirect(QString address) const
{
    co_return m_account ? co_await m_account->redirectTo(address) : address;
}

std::optional<UserDataStore> User::dataStore() const
{
    return serviceOf<UserDataStore>(m_account);
}

std::optional<ExploreService> User::exploreService() const
{
    return serviceOf<ExploreService>(m_account);
}

std::optional<Flashcards> User::flashcards() const
{
    return serviceOf<Flashcards>(m_account);
}

std::optional<MentivaService> User::mentivaService() const
{
    return serviceOf<MentivaService>(m_account);
}
