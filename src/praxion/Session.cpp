/*
 * Builds the context that the engine shares, with its store and service client, and ties it to the
 * app's life cycle. Construction prepares the folders, starts the service client, opens the store
 * and then makes the accounts on that context. Resigning the active state flushes the store;
 * shutdown retires the account, stops the service and then flushes.
 */
#include "praxion/Session.h"

#include "platform/AppFolders.h"
#include "praxion/LXAppAnalytics.h"
#include "praxion/account/Accounts.h"
#include "praxion/library/Library.h"

namespace {

std::shared_ptr<SessionContext> makeContext(const LXSessionConfig& config)
{
    // The data folder must exist before the store opens its file there.
    makePrivateFolder(config.dataFolder);
    makePrivateFolder(config.cacheFolder);
    auto service = std::make_shared<ServiceClient>(config); // first, since it starts on another thread
    auto store = std::make_shared<Store>(config.dataFolder + "/store.db");
    return std::shared_ptr<SessionContext>(new SessionContext{config, std::move(store), std::move(service)});
}

} // namespace

// The accounts are given the context, so `m_context` must stay declared before `m_accounts`:
// members are initialised in the order of their declaration.
Session::Session(const LXSessionConfig& config)
    : m_context(makeContext(config)), m_accounts(std::make_shared<Accounts>(m_context))
{}

Session::~Session()
{
    applicationShutdown();
}

User Session::user() const
{
    return {m_accounts->anonymousGuid(), m_accounts->current()};
}

StorageEntity Session::appStorage() const
{
    return StorageEntity::rootOf(m_context->store);
}

QString Session::libraryFolder() const
{
    return m_context->libraryFolder();
}

LXBrandKeyEnum Session::brand() const
{
    // An empty key means Lexora, "lxt" means Pellora, and any other text, such as "abc", counts as
    // a partner brand.
    const QString key = m_context->appConfig().getAppBrand();
    if (key == "lxt")
        return LXBrandKeyEnum::Pellora;
    return key.isEmpty() ? LXBrandKeyEnum::Lexora : LXBrandKeyEnum::Partner;
}

Task<LXNetworkLocations> Session::getLocations() const
{
    const QJsonObject answer = co_await m_context->service->call({.path = "/api/locations"});
    QHash<QString, QString> addresses;
    // A value that is not a string is entered as an empty address under its name, since `toString`
    // does not convert.
    for (const QString& name : answer.keys())
        addresses.insert(name, answer[name].toString());
    co_return LXNetworkLocations(addresses);
}

std::optional<LXLink> Session::createLink(const QString& text) const
{
    return LXLink::parse(text, m_context->appConfig());
}

std::optional<LXHtmlZip> Session::openHtmlZip(const QString& path) const
{
    return LXHtmlZip::open(path);
}

Stream<PraxionError> Session::storeFailures() const
{
    // The filter lets through only states that carry a message, so the mapping step has a value to
    // dereference.
    const Stream<PraxionError> serviceDamage =
        m_context->service->host()
            .damage()
            .filter(&std::optional<QString>::has_value)
            .map([](const std::optional<QString>& message) {
                return PraxionError::taskFailed(LXTaskErrorDomainEnum::Storage, PraxionError::StoreDamaged,
                                                *message);
            });
    return merge(m_context->store->failures(), serviceDamage);
}

void Session::applicationStartup()
{
    if (LXAppAnalytics* analytics = m_context->appConfig().getAppAnalytics()) {
        analytics->setPraxionCrashContextString("praxion_version", m_context->config.getPraxionVersion());
        analytics->setPraxionCrashContextBool("embedded_service", m_context->service->host().isEmbedded());
    }
    m_context->service->watchReachability();
}

void Session::applicationDidBecomeActive()
{
    m_context->service->watchReachability();
}

void Session::applicationWillResignActive()
{
    m_context->store->flush();
}

void Session::applicationMemoryPressure()
{
    m_context->store->releaseMemory();
    if (const auto& account = m_accounts->current())
        account->library()->releaseMemory();
}

void Session::applicationShutdown()
{
    // The flush comes last so that it also covers whatever the retiring account and the stopping
    // service still write. The destructor runs this again after an explicit shutdown, so each step
    // must bear repetition.
    if (const auto& account = m_accounts->current())
        account->context().retire();
    m_context->service->shutDown();
    m_context->store->flush();
}
