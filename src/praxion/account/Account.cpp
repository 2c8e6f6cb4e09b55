/*
 * Keeps what is known of one account, in memory and in its row of the store, and makes its
 * highlighters and library on demand. Calls to the service go through the shared context, which
 * adds the token. What the service answers about the account passes through `keep`, which replaces
 * the record and the row.
 */
#include "praxion/account/Account.h"

#include "praxion/annotations/Highlighters.h"
#include "praxion/library/Library.h"

#include <QJsonDocument>

namespace {

constexpr int statusForeignAddress = 400;

LXUserRecord recordOf(const QString& guid, const QJsonObject& user)
{
    // A field that is missing or of another type becomes an empty string or false. The GUID is the
    // caller's, not the answer's.
    return {.guid = guid,
            .email = user["email"].toString(),
            .firstName = user["firstName"].toString(),
            .lastName = user["lastName"].toString(),
            .isReferenceUser = user["referenceUser"].toBool(),
            .hasAcceptedTermsOfUse = user["acceptedTerms"].toBool()};
}

} // namespace

Account::Account(std::shared_ptr<AccountContext> context, const QJsonObject& user)
    : m_context(std::move(context)), m_record(recordOf(m_context->guid(), user))
{}

const std::shared_ptr<Highlighters>& Account::highlighters()
{
    if (!m_highlighters)
        m_highlighters = std::make_shared<Highlighters>(m_context);
    return m_highlighters;
}

const std::shared_ptr<Library>& Account::library()
{
    // The library shares the very highlighters that `highlighters` hands out, so asking for it
    // first makes both.
    if (!m_library)
        m_library = std::make_shared<Library>(m_context, highlighters());
    return m_library;
}

Task<LXUserRecord> Account::fetchRecord()
{
    // Holds the account while the call is under way, since `keep` writes to its members
    // afterwards.
    const auto self = shared_from_this();
    keep(co_await m_context->call({.path = "/api/account"}));
    co_return m_record;
}

Task<> Account::setTermsOfUseFlag(bool accepted)
{
    const auto self = shared_from_this();
    keep(co_await m_context->call(
        {.method = "POST", .path = "/api/account/terms", .body = QJsonObject{{"accepted", accepted}}}));
}

Task<QString> Account::redirectTo(QString address)
{
    try {
        const QJsonObject answer = co_await m_context->call(
            {.method = "POST", .path = "/api/redirect", .body = QJsonObject{{"to", address}}});
        co_return answer["url"].toString(address);
    } catch (const PraxionError& error) {
        // Only a refusal with status 400 falls through to the plain address; other errors reach
        // the caller.
        if (!ServiceClient::isRefusal(error, statusForeignAddress))
            throw;
    }
    co_return address;
}

void Account::keep(const QJsonObject& user)
{
    m_record = recordOf(m_context->guid(), user);
    m_context->store().writeOrThrow([&](sqlite::Database& database) {
        // The service's JSON is stored whole, and `Accounts::restore` builds the record from it
        // again.
        database.execute("UPDATE accounts SET record = ? WHERE id = ?",
                         QJsonDocument(user).toJson(QJsonDocument::Compact), m_context->id());
    });
}
