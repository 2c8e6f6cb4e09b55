/*
 * Keeps the accounts in the database and decides who may sign in. An email address is normalized
 * before it is stored or looked up, so that its spellings meet in one row. The password_hash
 * column also tells an account's state: empty if nobody can sign in, lostPassword if it may be
 * created again, otherwise an Argon2id hash. Hashing and comparing happen outside the store's
 * transactions, because their lock holds up the other threads and Argon2id is slow on purpose.
 * GUIDs are derived from the service's first address and the email address, so that an account
 * created anew can get its old one.
 */
#include "publisher/accounts/Accounts.h"

#include "platform/Digits.h"
#include "publisher/Refusal.h"
#include "publisher/ServerOptions.h"
#include "publisher/Store.h"

#include <QRegularExpression>

#include <sodium.h>

namespace publisher {
namespace {

constexpr int shortestPassword = 8;
// Sizes are those of a QString, in UTF-16 units, so an emoji usually counts as two or more.
constexpr int longestName = 100;
constexpr int longestEmail = 254;

/// Some keyboards write other digits and wide letters, and what is copied may bring blanks and unseen signs.
QString plain(const QString& typed)
{
    // Unseen signs go before the blanks are trimmed: in "abc " followed by a zero-width space, the
    // blank is not at the end until that sign is gone.
    QString text = withPlainDigits(typed.normalized(QString::NormalizationForm_KC));
    text.removeIf([](QChar character) { return character.category() == QChar::Other_Format; });
    return text.trimmed();
}

QString normalizedEmail(const QString& email)
{
    // NFKC turns a full-width "．" into a full stop but leaves this ideographic one, so it is
    // replaced by hand.
    constexpr QChar wideFullStop(u'。');
    return plain(email).replace(wideFullStop, '.').toLower();
}

/// The same password, however the keyboard composed its accents.
QByteArray passwordBytes(const QString& password)
{
    return password.normalized(QString::NormalizationForm_KC).toUtf8();
}

// Expects a simplified name, so that one made of blanks alone arrives here empty and is refused.
void checkName(const QString& name, const QString& field)
{
    static const QRegularExpression markup(R"([<>\p{Cc}])");
    if (name.isEmpty())
        throw Refusal(Refusal::BadRequest, tr("Enter your first and last name."), field);
    if (name.size() > longestName || name.contains(markup))
        throw Refusal(Refusal::BadRequest,
                      tr("A name can have up to %1 characters, and no angle brackets.").arg(longestName),
                      field);
}

void checkEmail(const QString& email)
{
    // One @ with something on both sides, and no blanks or control characters. No dot is demanded,
    // so "anna@localhost" passes. \A and \z tie the pattern to the whole text; a line break at the
    // end is refused, too.
    static const QRegularExpression address(R"(\A[^@<>"\p{Z}\p{C}]+@[^@<>"\p{Z}\p{C}]+\z)");
    if (email.size() > longestEmail || !email.contains(address))
        throw Refusal(Refusal::BadRequest, tr("Enter an email address, such as name@example.org."), "email");
}

QString asWithCapsLock(QString password)
{
    // "Secret12" becomes "sECRET12". Digits, signs and letters without case stay as they are.
    for (QChar& letter : password)
        letter = letter.isUpper() ? letter.toLower() : letter.toUpper();
    return password;
}

/// What may have been chosen by whoever types this. Caps Lock may be on, now or then.
QStringList likelyPasswords(const QString& typed)
{
    // For "secret12" this gives two candidates, for " secret12" with its blank four. Each one
    // costs a whole Argon2id run when it is compared.
    const QString password = plain(typed);
    QStringList passwords{password, asWithCapsLock(password)};
    if (password != typed) // the first passwords were kept as they were typed
        passwords << typed << asWithCapsLock(typed);
    return passwords;
}

/// Follows from the service's first address, also after it has moved. None for the one that runs in the
/// program, nor while no service runs.
QUuid namespaceOf(Store& store, const ServerOptions& options)
{
    // With a null namespace, a derived GUID depends on the email address alone.
    if (options.reportDamage || options.port == 0)
        return {};
    const QUrl& proxy = options.publicUrl;
    const QString address =
        proxy.isEmpty() ? "localhost:" + QString::number(options.port) : proxy.authority();
    return store.transaction([&](sqlite::Database& database) {
        // Writes a row when the table is empty and otherwise changes nothing, so the address stays
        // the first one after a move. There is a row in either case, and the value read below can
        // be dereferenced.
        database.execute("INSERT INTO first_address SELECT ? WHERE NOT EXISTS (SELECT * FROM first_address)",
                         address);
        return QUuid::createUuidV5(QUuid(), *database.value<QString>("SELECT address FROM first_address"));
    });
}

} // namespace

QJsonObject Account::toJson() const
{
    return {{"guid", guid},
            {"email", email},
            {"firstName", firstName},
            {"lastName", lastName},
            {"acceptedTerms", acceptedTerms}};
}

Accounts::Accounts(Store& store, const ServerOptions& options)
    : m_store(store), m_cheapHashing(options.cheapPasswordHashing), m_hasOneStudent(options.reportDamage),
      m_guids(namespaceOf(store, options)), m_knownGuids(options.knownGuids)
{
    // A negative result is a failure; 1 means that the library was already started, which is fine.
    if (sodium_init() < 0)
        throw std::runtime_error("libsodium cannot start");
    normalizeEmails();
}

/// They used to be kept almost as they were typed.
void Accounts::normalizeEmails()
try {
    m_store.transaction([](sqlite::Database& database) {
        for (const QString& email : database.column<QString>("SELECT email FROM accounts")) {
            if (const QString normalized = normalizedEmail(email); normalized != email)
                database.execute("UPDATE OR IGNORE accounts SET email = ? WHERE email = ?", normalized,
                                 email);
        }
    });
} catch (const sqlite::Error&) {
    // On a full disk, the next start tries again.
}

/// The program keeps a student's notes by it. So they are found again when a service that has lost the
/// account, as after a restored backup, is asked to create it anew.
QString Accounts::guidFor(const QString& email) const
{
    const QString guid = QUuid::createUuidV5(m_guids, email).toString(QUuid::WithoutBraces);
    const QStringList known = m_knownGuids(email);
    // Those of the first accounts were random.
    const auto first =
        std::ranges::find(known, QUuid::Random, [](const QString& id) { return QUuid(id).version(); });
    // The derived GUID wins if it is known already, or if no random one is. With one random GUID
    // known, that one is taken; with none known, the derived one; with both known, the derived one
    // again.
    return known.contains(guid) || first == known.end() ? guid : *first;
}

// Checks come before hashing, so that refused input costs no Argon2id run.
Account Accounts::create(const Account& details, const QString& password)
{
    const QString email = normalizedEmail(details.email);
    Account account{guidFor(email), email, details.firstName.simplified(), details.lastName.simplified()};
    checkName(account.firstName, "firstName");
    checkName(account.lastName, "lastName");
    checkEmail(account.email);
    checkChoice(password);

    const QByteArray passwordHash = hash(password);
    const auto guid = m_store.transaction([&](sqlite::Database& database) {
        // ON CONFLICT names no column, so a clash of GUIDs counts as well as one of addresses. The
        // row is overwritten where its hash is lostPassword; otherwise the WHERE stops the update,
        // RETURNING yields nothing, and the address is reported as taken.
        return database.value<QString>(
            "INSERT INTO accounts (guid, email, first_name, last_name, password_hash) "
            "VALUES (?1, ?2, ?3, ?4, ?5) ON CONFLICT DO UPDATE "
            "SET email = ?2, first_name = ?3, last_name = ?4, password_hash = ?5 WHERE password_hash = ?6 "
            "RETURNING guid",
            account.guid, account.email, account.firstName, account.lastName, passwordHash, lostPassword);
    });
    if (!guid)
        throw Refusal(Refusal::EmailTaken,
                      tr("There is already an account with this email address, and it has another password. "
                         "Sign in to it, or follow “Forgot your password?” there."),
                      "email");
    // An account that was already there keeps its own GUID, which may differ from the one proposed
    // above.
    account.guid = *guid;
    return account;
}

// An empty hash marks the account as one without sign-in. On a clash, the existing GUID is kept
// and returned, and the new random one is dropped. lostPassword is not empty, so an account
// waiting to be created again is left alone here.
std::optional<QString> Accounts::keepWithoutPassword(const Account& details)
{
    return m_store.transaction([&](sqlite::Database& database) {
        return database.value<QString>(
            "INSERT INTO accounts (guid, email, first_name, last_name, password_hash) "
            "VALUES (?1, ?2, ?3, ?4, x'') ON CONFLICT (email) DO UPDATE SET first_name = ?3, last_name = ?4 "
            "WHERE length(password_hash) = 0 RETURNING guid",
            QUuid::createUuid().toString(QUuid::WithoutBraces), normalizedEmail(details.email),
            details.firstName, details.lastName);
    });
}

// Blanks at the ends don't count, as hash() drops them: "  abcdef  " has six characters and is
// refused.
void Accounts::checkChoice(const QString& password)
{
    if (plain(password).size() < shortestPassword)
        throw Refusal(Refusal::BadRequest,
                      tr("Choose a password of at least %1 characters.").arg(shortestPassword), "password");
}

void Accounts::setPassword(const QString& email, const QString& password)
{
    checkChoice(password);
    // The capture computes the hash while the lambda is built, before transaction() takes the
    // lock. No row changed means that the address is unknown or its account has no sign-in.
    const bool isKnown = m_store.transaction([&, passwordHash = hash(password)](sqlite::Database& database) {
        return database.execute(
            "UPDATE accounts SET password_hash = ? WHERE email = ? AND length(password_hash) > 0",
            passwordHash, normalizedEmail(email));
    });
    if (!isKnown)
        throw Refusal(Refusal::NotFound, tr("There is no account with this email address."), "email");
}

// The attempt begins before the password is compared and is forgotten once it has matched. The row
// is read in a transaction of its own, which has ended by the time the slow comparison starts.
Account Accounts::authenticate(const QString& email, const QString& password, const QString& client)
{
    const QString name = normalizedEmail(email);
    checkEmail(name);
    const auto [guid, passwordHash] = m_store.transaction([&](sqlite::Database& database) {
        auto row = database.query("SELECT guid, password_hash FROM accounts WHERE email = ?", name);
        return row.step() ? std::pair(row.text(0), row.blob(1)) : std::pair<QString, QByteArray>();
    });
    // A new password is nobody's guess yet.
    const QString guesser = client + ' ' + name + ' ' + passwordHash;
    m_guesses.beginAttempt(guesser, m_store.now());

    if (m_hasOneStudent && (passwordHash.isEmpty() || passwordHash == lostPassword))
        throw Refusal(
            Refusal::Unauthorized,
            tr("There is no account with this email address on this computer. If you had one, create "
               "it again with the same address, and you will find your books and notes."),
            "email");
    if (passwordHash.isEmpty()) { // an unknown address takes as long as a wrong password
        // A failing matches() goes through all likely passwords, so as many are hashed here: two
        // or four.
        for (const QString& likely : likelyPasswords(password))
            hash(likely);
    }
    if (passwordHash.isEmpty() || !matches(passwordHash, password)) {
        // Where there are many students, an unknown address and a wrong password get the same
        // answer, so it doesn't tell which of them it was.
        QString complaint = tr("The email address or the password is not right.");
        if (!m_hasOneStudent) // who was told above that there is no account
            complaint +=
                ' '
                + tr("If you are sure of both, your account may be lost: create it again with the same "
                     "email address, and your notes come back.");
        throw Refusal(Refusal::Unauthorized, complaint, "password");
    }

    m_guesses.forget(guesser);
    return find(guid);
}

QList<Account> Accounts::all()
{
    return m_store.transaction([](sqlite::Database& database) {
        QList<Account> accounts;
        for (const sqlite::Statement& row : database.query(
                 "SELECT guid, email, first_name, last_name, accepted_terms FROM accounts "
                 "WHERE length(password_hash) > 0 AND password_hash <> ? ORDER BY first_name, email",
                 lostPassword))
            accounts.append({row.text(0), row.text(1), row.text(2), row.text(3), row.get<bool>(4)});
        return accounts;
    });
}

// Doesn't look at the password, so an account that nobody can sign in to is found as well.
Account Accounts::find(const QString& guid)
{
    return m_store.transaction([&](sqlite::Database& database) {
        auto row = database.query(
            "SELECT email, first_name, last_name, accepted_terms FROM accounts WHERE guid = ?", guid);
        if (!row.step())
            throw Refusal(Refusal::Unauthorized, tr("This account no longer exists."));
        return Account{guid, row.text(0), row.text(1), row.text(2), row.get<bool>(3)};
    });
}

std::optional<QString> Accounts::guidOf(const QString& email)
{
    return m_store.transaction([&](sqlite::Database& database) {
        return database.value<QString>("SELECT guid FROM accounts WHERE email = ?", normalizedEmail(email));
    });
}

void Accounts::setAcceptedTerms(const QString& guid, bool accepted)
{
    m_store.transaction([&](sqlite::Database& database) {
        database.execute("UPDATE accounts SET accepted_terms = ? WHERE guid = ?", accepted, guid);
    });
}

QByteArray Accounts::hash(const QString& password) const
{
    // Must prepare the text as likelyPasswords() and matches() do for their first candidate, or
    // new hashes would not match what is typed later.
    const QByteArray bytes = passwordBytes(plain(password));
    char encoded[crypto_pwhash_argon2id_STRBYTES];
    const auto passes =
        m_cheapHashing ? crypto_pwhash_argon2id_OPSLIMIT_MIN : crypto_pwhash_argon2id_OPSLIMIT_MODERATE;
    // This much memory is in use for each hash while it is computed, so simultaneous sign-ins add
    // up.
    const auto memory =
        m_cheapHashing ? crypto_pwhash_argon2id_MEMLIMIT_MIN : crypto_pwhash_argon2id_MEMLIMIT_INTERACTIVE;
    if (crypto_pwhash_argon2id_str(encoded, bytes.constData(), bytes.size(), passes, memory) != 0)
        throw std::runtime_error("Not enough memory to hash a password");
    // The text contains the salt and the limits used. Hashes made with other limits can therefore
    // still be verified.
    return encoded;
}

bool Accounts::matches(const QByteArray& hash, const QString& password)
{
    // Stops at the first match. If "Secret12" was chosen and "sECRET12" is typed, the first
    // candidate fails and the second, with its case swapped, matches.
    return std::ranges::any_of(likelyPasswords(password), [&](const QString& likely) {
        const QByteArray bytes = passwordBytes(likely);
        return crypto_pwhash_argon2id_str_verify(hash.constData(), bytes.constData(), bytes.size()) == 0;
    });
}

} // namespace publisher
