/*
 * Keeps the published account state in step with the engine's sign-in notifications and with the
 * network. The constructor seeds that state and then subscribes; later sign-ins and sign-outs
 * arrive as notifications and run didSignIn or didSignOut. Flags that need the service are fetched
 * by jobs that these do not wait for. Such a job compares m_accountEpoch before and after its
 * wait, so an answer for an account that has since signed out is dropped. The explore flag is also
 * kept in the device's store, which spares a request at the next start.
 */
#include "state/UserViewModel.h"

#include "clients/AnalyticsClient.h"
#include "clients/ExploreServiceClient.h"
#include "clients/MentivaServiceClient.h"
#include "clients/NetworkMonitorClient.h"
#include "clients/NotificationCenterClient.h"
#include "clients/SessionClient.h"
#include "clients/StorageClients.h"
#include "clients/UserServiceClient.h"
#include "core/Log.h"
#include "praxion/LXUserEventsMonitor.h"
#include "praxion/PraxionError.h"

namespace {

constexpr QLatin1String hasExploreKey("has_explore");
constexpr int exploreRetries = 3;

const auto& deviceStore()
{
    return dependency<AnonymousUserStorageEntityClient>();
}

void identifyUserToAnalytics()
{
    dependency<AnalyticsClient>().setUser(dependency<UserServiceClient>().getAnalyticsIdentifier());
}

} // namespace

UserViewModel::UserViewModel(QObject* parent) : QObject(parent)
{
    // Comes first, so that the status settled further down is already logged.
    logChanges();
    signedIn.set(dependency<UserServiceClient>().isSignedIn());
    identifyUserToAnalytics();
    // A stored answer is used as it is, without asking the service; didSignIn is what refreshes
    // it.
    if (signedIn.value() && deviceStore().hasAttribute(hasExploreKey))
        hasExplore.set(deviceStore().getBool(hasExploreKey));
    else if (signedIn.value())
        refreshExploreFlag();

    const auto& notifications = dependency<NotificationCenterClient>();
    notifications.publisher(LXUserEventsMonitor::UserDidSignInNotification).subscribe(this, [this] {
        didSignIn();
    });
    notifications.publisher(LXUserEventsMonitor::UserDidSignOutNotification).subscribe(this, [this] {
        didSignOut();
    });
    // Only explains what happened. The account state itself is cleared by the sign-out
    // notification above.
    notifications.publisher(LXUserEventsMonitor::ServiceDidEndSignInNotification).subscribe(this, [this] {
        alert.set(SignInAlert::endedByService());
    });

    followNetwork();
    // switchAccount and runSignInTask can both set signingIn during one switch; without
    // removeDuplicates the web session would be cancelled for each.
    status.removeDuplicates().subscribe(this, [this](Status now) {
        if (now == Status::signingIn)
            cleanUpWebAuthSession();
    });
}

void UserViewModel::followNetwork()
{
    const Stream<bool> online = dependency<NetworkMonitorClient>().statusPublisher();
    // A program that started offline asks again once there is a connection.
    online.filter(std::identity()).subscribe(this, [this] {
        if (!mentivaIsEnabled.value() && dependency<UserServiceClient>().isSignedIn())
            checkMentivaEnabled();
    });

    settleStatus();
    online.removeDuplicates().subscribe(this, [this](bool isOnline) {
        if (!isOnline)
            cleanUpWebAuthSession();
        status.set(isOnline ? Status::idle : Status::unavailable);
    });
}

// Derives the resting status from the connection, so that a sign-in which ends offline leaves
// unavailable, not idle.
void UserViewModel::settleStatus()
{
    status.set(dependency<NetworkMonitorClient>().isOnline() ? Status::idle : Status::unavailable);
}

void UserViewModel::logChanges()
{
    status.dropFirst().subscribe(this, [](Status now) {
        // Indexed by the value of Status, so the names must keep the order of that enum.
        static constexpr const char* names[] = {"idle", "signing in", "unavailable"};
        qCInfo(Log::auth) << "Sign In status set to" << names[int(now)];
    });
    alert.dropFirst().subscribe(this, [](const std::optional<SignInAlert>& now) {
        qCInfo(Log::auth) << (now ? "Set alert" : "Cleared alert");
    });
}

void UserViewModel::didSignIn()
{
    identifyUserToAnalytics();
    dependency<AnalyticsClient>().log(AnalyticsEvent::user_sign_in, {});
    checkMentivaEnabled();
    refreshExploreFlag();
    // Set without waiting for the two requests above, whose flags may therefore arrive after
    // observers see the sign-in.
    signedIn.set(true);
}

void UserViewModel::didSignOut()
{
    identifyUserToAnalytics();
    signedIn.set(false);
    hasExplore.set(false);
    mentivaIsEnabled.set(false);
    links.set(std::nullopt);
    deviceStore().removeAttribute(hasExploreKey);
    // Raised after the values are cleared, so the old library still hears hasExplore turn false
    // before its channels go dead. Requests in flight now carry an outdated number.
    ++m_accountEpoch;
    m_children.release();
}

AccountChannels UserViewModel::accountChannels()
{
    // Holds the epoch of this moment and a guarded pointer, as the streams and callbacks may
    // outlive both the account and this model. It takes any arguments, so it serves as a filter
    // and as a plain check.
    const auto isCurrent = [self = QPointer(this), epoch = m_accountEpoch](const auto&...) {
        return self && self->m_accountEpoch == epoch;
    };
    return {
        .hasExplore = hasExplore.filter(isCurrent),
        .links = links.filter([=](const std::optional<LXLink>& link) { return link && isCurrent(); })
                     .map([](const std::optional<LXLink>& link) { return *link; }),
        .onLicenseUpdated =
            [=, this] {
                if (isCurrent())
                    refreshExploreFlag();
            },
        .onDidHandleLink =
            [=, this] {
                // A late call from a former account's library must not clear a link that waits for
                // the next one.
                if (isCurrent())
                    links.set(std::nullopt);
            },
    };
}

Job<> UserViewModel::refreshExploreFlag()
{
    // Say the request starts in epoch 0 and the student signs out: the epoch is then 1, and the
    // answer is neither stored nor published.
    const int epoch = m_accountEpoch;
    try {
        const bool isOffered = co_await fetchExploreFlag();
        if (epoch != m_accountEpoch)
            co_return;
        qCInfo(Log::auth) << "Explore flag set to" << isOffered;
        deviceStore().setBool(isOffered, hasExploreKey);
        hasExplore.set(isOffered);
    } catch (const std::exception& error) {
        qCCritical(Log::auth) << "UserViewModel unable to fetch explore flag -" << error.what();
    }
}

Job<bool> UserViewModel::fetchExploreFlag()
{
    for (int retry = 0; retry < exploreRetries; ++retry) {
        try {
            co_return co_await dependency<ExploreServiceClient>().hasAssets();
        } catch (const std::exception& error) {
            qCCritical(Log::auth) << "UserViewModel failed to fetch explore flag -" << error.what();
        }
    }
    // The last try, after three in the loop, stands outside the try block so that its error
    // reaches refreshExploreFlag. There it is logged, and the flag stays as it was.
    co_return co_await dependency<ExploreServiceClient>().hasAssets();
}

Job<> UserViewModel::checkMentivaEnabled()
{
    using enum LXBrandKeyEnum;
    const int epoch = m_accountEpoch;
    const LXBrandKeyEnum brand = dependency<SessionClient>().getBrand();
    try {
        // These brands have no setting of their own, and follow the platform's.
        const bool isEnabled = co_await dependency<MentivaServiceClient>().isMentivaEnabled(
            brand == Pellora || brand == Partner ? Lexora : brand);
        if (epoch == m_accountEpoch)
            mentivaIsEnabled.set(isEnabled);
    } catch (const std::exception& error) {
        // The flag is left alone on failure. While it is false, followNetwork asks again when a
        // connection is reported.
        qCCritical(Log::auth) << "Failed to check Mentiva 'enabled' status:" << error.what();
        if (const auto* failure = dynamic_cast<const PraxionError*>(&error))
            qCCritical(Log::auth).noquote() << failure->debugDescription();
    }
}
