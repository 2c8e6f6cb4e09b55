/*
 * Answers questions about the signed-in user and passes sign-in, sign-out and highlighter calls on
 * to the shared session. The current account is looked up when it is needed rather than kept, so
 * an object of this class does not go stale when the user changes. The lookups go through
 * `PraxionSession::shared`, so the engine must be configured first.
 */
#include "praxion/PraxionUserService.h"

#include "praxion/PraxionSession.h"
#include "praxion/Session.h"
#include "praxion/account/Accounts.h"
#include "praxion/annotations/Highlighters.h"
#include "praxion/library/Library.h"

namespace {

Accounts& accounts()
{
    return *PraxionSession::shared().accounts();
}

LXUserRecord record()
{
    // Without an account this is a default record, from which the getters below take their empty
    // texts.
    const auto& account = accounts().current();
    return account ? account->record() : LXUserRecord();
}

} // namespace

bool PraxionUserService::isSignedIn() const
{
    return accounts().current() != nullptr;
}

QString PraxionUserService::email() const
{
    return record().email;
}

QString PraxionUserService::firstName() const
{
    return record().firstName;
}

QString PraxionUserService::lastName() const
{
    return record().lastName;
}

bool PraxionUserService::isReferenceUser() const
{
    return record().isReferenceUser;
}

QString PraxionUserService::anonymousUserGuid() const
{
    return accounts().anonymousGuid();
}

QString PraxionUserService::lexoraUserGuid() const
{
    return record().guid;
}

Task<LXUserRecord> PraxionUserService::getData() const
{
    co_return co_await accounts().required()->fetchRecord();
}

Task<LXBridgeSessionRecord> PraxionUserService::getBridgeSession() const
{
    // The account is taken before the wait and held by this copy, so a sign-out while the
    // addresses are being fetched neither frees it nor swaps it for another user's.
    const auto account = accounts().required();
    const LXNetworkLocations locations = co_await PraxionSession::shared().getLocations();
    co_return LXBridgeSessionRecord{co_await account->redirectTo(locations.getUserHelpUrl())};
}

Task<> PraxionUserService::setTermsOfUseFlag(bool accepted) const
{
    co_await accounts().required()->setTermsOfUseFlag(accepted);
}

Task<> PraxionUserService::signIn(QString jwt, ProgressHandler progress) const
{
    return accounts().signIn(std::move(jwt), std::move(progress));
}

Task<> PraxionUserService::signIn(LXLink link) const
{
    return accounts().signIn(std::move(link));
}

Task<> PraxionUserService::signOut() const
{
    // This has to come first: `finishSharing` looks for the current account, and after the
    // sign-out it would find none and share nothing.
    co_await finishSharing();
    accounts().signOut();
}

Task<> PraxionUserService::finishSharing() const
{
    // A copy rather than a reference, because the account must stay alive during the wait even if
    // the current one changes.
    if (const auto account = accounts().current())
        co_await account->library()->finishSharing();
}

Task<> PraxionUserService::validateSSO(LXLink link) const
{
    return accounts().validate(std::move(link));
}

bool PraxionUserService::isSSOLinkForCurrentUser(const std::optional<LXLink>& link) const
{
    return link && accounts().isForCurrentUser(*link);
}

Task<QString> PraxionUserService::ssoRedirect(QString address) const
{
    return PraxionSession::shared().user().getRedirect(std::move(address));
}

std::optional<ExploreService> PraxionUserService::exploreService() const
{
    return PraxionSession::shared().user().exploreService();
}

Stream<QList<LXHighlighter>> PraxionUserService::observeHighlighters() const
{
    const auto& account = accounts().current();
    // The choice is made once, at the call: a stream obtained while nobody is signed in gives one
    // empty list and does not move on to the highlighters of a later account.
    return account ? account->highlighters()->observe() : Stream<QList<LXHighlighter>>::just({});
}

void PraxionUserService::createHighlighter(const QString& label, LXHighlighterColorEnum color,
                                           bool shared) const
{
    if (const auto account = accounts().current())
        account->highlighters()->create(label, color, shared);
}

std::optional<LXHighlighter> PraxionUserService::activeHighlighter() const
{
    const auto& account = accounts().current();
    return account ? account->highlighters()->active() : std::nullopt;
}
