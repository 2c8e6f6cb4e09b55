/*
 * Decides which account is the current one and keeps the store in step with that. A start restores
 * the account marked as signed in for this service. The ways in get a user and a token from the
 * service and meet in `enter`, which saves the token, prepares the account and only then replaces
 * the current one. The ways out, by request or because the service rejected the token, clear the
 * mark in the store and then `leave`.
 */
#include "praxion/account/Accounts.h"

#include "praxion/EngineLog.h"
#include "praxion/LXUserEventsMonitor.h"
#include "praxion/library/Library.h"
#include "praxion/store/Files.h"

#include <QJsonDocument>
#include <QUuid>

using sqlite::Database;

Accounts::Accounts(std::shared_ptr<SessionContext> session) : m_session(std::move(session))
{
    loadAnonymousGuid();
    restore();
}

Accounts::~Accounts()
{
    // Stops the account's long work without signing out: the mark in the store stays, for
    // `restore` to find in the next run.
    if (m_current)
        m_current->context().retire();
}

std::shared_ptr<Account> Accounts::required() const
{
    if (!m_current)
        throw AccountContext::notSignedIn();
    return m_current;
}

Task<> Accounts::signIn(QString token, ProgressHandler progress)
{
    const auto self = shared_from_this();
    // Lets the steps below report without asking each time whether there is a handler.
    const auto report = [&](ProgressEvent event) { progress ? progress(event) : void(); };

    report({.fraction = 0});
    const QJsonObject user = co_await m_session->service->call({.path = "/api/account", .token = token});
    report({.fraction = 0.5});
    co_await enter(user, token);
    report({ProgressEvent::Kind::Completed});
}

Task<> Accounts::signIn(LXLink link)
{
    const auto self = shared_from_this();
    const QJsonObject answer = co_await presentTicket(link, "/api/sso/sign-in");
    co_await enter(answer["user"].toObject(), answer["accessToken"].toString());
}

Task<> Accounts::validate(LXLink link)
{
    co_await presentTicket(link, "/api/sso/validate");
}

bool Accounts::isForCurrentUser(const LXLink& link) const
{
    // Any link suits whoever is signed in, except that a sign-in link must name that same user.
    // With nobody signed in, none does.
    return m_current && (!link.isSSORequest() || link.ssoUserGuid() == m_current->record().guid);
}

void Accounts::signOut()
{
    if (!m_current)
        return;
    // Comes before `leave`, so that a failed write throws while the account is still the current
    // one.
    m_session->store->writeOrThrow(std::bind_front(&Accounts::forgetSignIn, this));
    leave();
}

void Accounts::loadAnonymousGuid()
{
    const auto stored = m_session->store->read(
        [](Database& database) { return database.value<QString>("SELECT anonymous_guid FROM device"); });
    m_anonymousGuid = stored.value_or(QUuid::createUuid().toString(QUuid::WithoutBraces));
    if (!stored)
        m_session->store->write(
            [&](Database& database) { database.execute("INSERT INTO device VALUES (?)", m_anonymousGuid); });
}

void Accounts::restore()
{
    const ServiceHost& service = m_session->service->host();
    // Marks made under the service's former identity are moved to the present one, so that
    // `forgetSignIn`, which looks for the present one alone, will clear them too.
    m_session->store->write([&](Database& database) {
        database.execute("UPDATE accounts SET signed_in_at_service = ? WHERE signed_in_at_service = ?",
                         service.identity(), service.formerIdentity());
    });
    m_session->store->read([&](Database& database) {
        // A full disk may have kept the old one.
        auto row =
            database.query("SELECT id, guid, record FROM accounts WHERE signed_in_at_service IN (?, ?)",
                           service.identity(), service.formerIdentity());
        // The account gets an empty token, which makes its context ask the vault at the first
        // call. Nothing is asked of the service here.
        if (row.step())
            adopt(
                makeAccount(row.integer(0), row.text(1), QJsonDocument::fromJson(row.blob(2)).object(), {}));
    });
}

Task<QJsonObject> Accounts::presentTicket(LXLink link, QString path)
{
    // The ticket is dereferenced below, so other links have to be turned away first.
    if (!link.isSSORequest())
        throw PraxionError::link(LinkError::Invalid);
    const QJsonObject answer = co_await m_session->service->call(
        {.method = "POST", .path = path, .body = QJsonObject{{"ticket", *link.m_ssoToken}}});
    *link.m_isAuthorized = true;
    co_return answer;
}

Task<> Accounts::enter(QJsonObject user, QString token)
{
    const QString guid = user.value("guid").toString();
    // The GUID becomes part of the token's file name and of the account's folders, so an unfit one
    // is refused before anything is kept.
    if (!isSafeName(guid))
        throw ServiceClient::badAnswer();
    // If the token can be kept nowhere, this throws and the current account stays as it was.
    co_await AccountContext::vaultOf(*m_session, guid).save(token);

    if (m_current && m_current->record().guid == guid) {
        // For the same user the account object stays, with its library and whoever holds it. Only
        // the token is exchanged.
        m_current->context().setToken(token);
    } else {
        const auto account = makeAccount(storeAccount(guid, user), guid, user, token);
        try {
            // The library's first list is taken for the whole truth, so it should not be an empty one.
            co_await account->library()->refresh();
        } catch (const PraxionError& error) {
            qCWarning(engineLog) << "The library was not fetched at sign-in:" << error.what();
        }
        // The order matters. If the mark cannot be written, the former account is still the
        // current one. `leave` must precede `adopt`, or it would sign out the account that has
        // just come in.
        recordSignIn(account->context().id());
        leave();
        adopt(account);
    }
    // Also sent when the same user has signed in again, but not by `restore`.
    NotificationCenter::shared().post(LXUserEventsMonitor::UserDidSignInNotification);
}

std::shared_ptr<Account> Accounts::makeAccount(qint64 id, const QString& guid, const QJsonObject& user,
                                               const QString& token) const
{
    return std::make_shared<Account>(std::make_shared<AccountContext>(m_session, id, guid, token), user);
}

qint64 Accounts::storeAccount(const QString& guid, const QJsonObject& user)
{
    qint64 id = 0;
    m_session->store->writeOrThrow([&](Database& database) {
        // The row is returned whether it was inserted or updated, so a known account keeps its id,
        // and with it the rows that refer to it.
        id = *database.value<qint64>("INSERT INTO accounts (guid, record) VALUES (?1, ?2) ON CONFLICT DO "
                                     "UPDATE SET record = ?2 RETURNING id",
                                     guid, QJsonDocument(user).toJson(QJsonDocument::Compact));
        // The service may have lost its copies, as when it was restored from a backup.
        database.execute("INSERT INTO unsent_changes SELECT NULL, account, guid FROM highlighters "
                         "WHERE shared AND account = ?",
                         id);
    });
    return id;
}

/// Those at other services stay.
void Accounts::forgetSignIn(Database& database) const
{
    // Clears the mark from whichever row has it, so that `recordSignIn` leaves one marked row for
    // this service. `restore` takes the first that it finds.
    database.execute("UPDATE accounts SET signed_in_at_service = NULL WHERE signed_in_at_service = ?",
                     m_session->service->host().identity());
}

void Accounts::recordSignIn(qint64 id)
{
    m_session->store->writeOrThrow([&](Database& database) {
        forgetSignIn(database);
        database.execute("UPDATE accounts SET signed_in_at_service = ? WHERE id = ?",
                         m_session->service->host().identity(), id);
    });
}

void Accounts::adopt(std::shared_ptr<Account> account)
{
    m_current = std::move(account);
    // A context that has been retired no longer sends this, so a late refusal of a former
    // account's call cannot end the sign-in of its successor.
    m_current->context().rejected().subscribe(&m_subscriber, [this] {
        qCInfo(engineLog) << "The service ended the sign-in";
        m_session->store->write(std::bind_front(&Accounts::forgetSignIn, this));
        leave();
        NotificationCenter::shared().post(LXUserEventsMonitor::ServiceDidEndSignInNotification);
    });
}

void Accounts::leave()
{
    // The member is emptied first, so those who hear the notification find nobody signed in. The
    // sign-out isn't awaited. With no current account nothing is sent.
    if (const auto account = std::exchange(m_current, nullptr)) {
        account->context().signOut();
        NotificationCenter::shared().post(LXUserEventsMonitor::UserDidSignOutNotification);
    }
}
