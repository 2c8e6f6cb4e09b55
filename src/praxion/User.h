#pragma once

#include "platform/Task.h"
#include "praxion/ExploreService.h"
#include "praxion/Flashcards.h"
#include "praxion/MentivaService.h"
#include "praxion/UserDataStore.h"

class Account;

/// Who was using the app when `Session::user` was asked. Without a sign-in there is only the
/// anonymous GUID, which is the same on this device for good.
class User
{
public:
    User(QString anonymousGuid, std::shared_ptr<Account> account);

    bool isSignedIn() const { return m_account != nullptr; }
    QString anonymousUserGuid() const { return m_anonymousGuid; }

    /// Empty without a sign-in.
    QString lexoraUserGuid() const;

    /// Stable, and reveals nothing of the person.
    QString getAnalyticsIdentifier() const;

    /// The address that opens a page of the service as this user. Other addresses come back unchanged.
    Task<QString> getRedirect(QString address) const;

    std::optional<UserDataStore> dataStore() const;
    std::optional<ExploreService> exploreService() const;
    std::optional<Flashcards> flashcards() const;
    std::optional<MentivaService> mentivaService() const;

private:
    QString m_anonymousGuid;
    std::shared_ptr<Account> m_account;
};
