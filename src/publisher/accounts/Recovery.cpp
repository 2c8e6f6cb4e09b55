/*
 * Lets people who forgot their password choose another, where the service offers that. If the
 * accounts that can be signed in to all bear one name, no proof is asked; otherwise the answer to
 * a stored question is needed. Answers are reduced to their letters and digits, then hashed and
 * compared by Accounts like passwords.
 */
#include "publisher/accounts/Recovery.h"

#include "platform/Digits.h"
#include "publisher/Refusal.h"
#include "publisher/ServerOptions.h"
#include "publisher/Store.h"
#include "publisher/accounts/Accounts.h"

#include <QSet>

namespace publisher {
namespace {

constexpr int longestText = 200;

/// What stays the same however it is typed.
QString essenceOf(const QString& text)
{
    return text.simplified().toCaseFolded();
}

/// Nobody remembers which quotes, accents and full stops they typed, and in Turkish not even an i is an I.
QString lettersOf(const QString& text)
{
    // NFKD splits "é" into "e" and an accent, which is then dropped with blanks and signs: "Café
    // No. 7" becomes "CAFENO7". Upper case makes both "i" and the dotless "ı" an "I". An answer of
    // signs alone, such as "?!", would end up empty and equal to others like it, so it keeps its
    // essence instead.
    QString letters = withPlainDigits(text.normalized(QString::NormalizationForm_KD));
    letters.removeIf([](QChar character) { return !character.isLetterOrNumber(); });
    return letters.isEmpty() ? essenceOf(text) : letters.toUpper();
}

} // namespace

Recovery::Recovery(Store& store, Accounts& accounts, const ServerOptions& options)
    : m_store(store), m_accounts(accounts), m_isOffered(options.reportDamage)
{}

/// Someone who has forgotten a password before may have several accounts, all in one name.
bool Recovery::isFree()
{
    QSet<QString> people;
    // "José Pérez" and "jose perez" count as one person. No accounts at all count as free, too.
    for (const Account& account : m_accounts.all())
        people.insert(lettersOf(account.fullName()));
    return m_isOffered && people.size() <= 1;
}

bool Recovery::needsQuestion(const QString& email)
{
    // isFree() is also false where recovery isn't offered, so that is tested separately.
    return m_isOffered && !isFree() && !questionOf(email);
}

void Recovery::forgetQuestion(const QString& account)
{
    m_store.transaction([&](sqlite::Database& database) {
        database.execute("DELETE FROM recovery_questions WHERE account = ?", account);
    });
}

void Recovery::refuseUnlessOffered() const
{
    if (!m_isOffered)
        throw Refusal(Refusal::Forbidden, tr("Ask whoever runs this service for a new password."));
}

void Recovery::setQuestion(const QString& account, const QString& question, const QString& answer)
{
    refuseUnlessOffered();
    for (const auto& [text, field] : {std::pair(question, "question"), std::pair(answer, "answer")}) {
        // Blanks alone count as empty, but the length is that of the text as typed.
        if (text.simplified().isEmpty() || text.size() > longestText)
            throw Refusal(Refusal::BadRequest,
                          tr("Enter a question and its answer, of up to %1 characters.").arg(longestText),
                          field);
    }
    const QByteArray hash = m_accounts.hash(lettersOf(answer));
    m_store.transaction([&](sqlite::Database& database) {
        // Replaces an earlier question of the same account, together with its answer.
        database.execute("INSERT OR REPLACE INTO recovery_questions VALUES (?, ?, ?)", account,
                         question.simplified(), hash);
    });
}

std::optional<QString> Recovery::questionOf(const QString& email)
{
    return m_store.transaction([&](sqlite::Database& database) {
        return database.value<QString>("SELECT question FROM recovery_questions JOIN accounts "
                                       "ON accounts.guid = account WHERE email = ?",
                                       email);
    });
}

void Recovery::choosePassword(const QString& email, const QString& answer, const QString& password)
{
    refuseUnlessOffered();
    // Comes before the answer is checked, so that a password too short doesn't use up an attempt.
    m_accounts.checkChoice(password);
    if (!isFree())
        checkAnswer(email, answer);
    m_accounts.setPassword(email, password);
}

void Recovery::checkAnswer(const QString& email, const QString& answer)
{
    // Attempts are kept by address, whichever client they come from.
    m_guesses.beginAttempt(email, m_store.now());
    const auto hash = m_store.transaction([&](sqlite::Database& database) {
        return database.value<QByteArray>("SELECT answer_hash FROM recovery_questions JOIN accounts "
                                          "ON accounts.guid = account WHERE email = ?",
                                          email);
    });
    // Dereferences the hash, so it may be called only after the test for a missing one below. An
    // account without a question gets the same refusal as a wrong answer.
    const auto isAnswer = [&](const QString& typed) { return m_accounts.matches(*hash, typed); };
    // The first answers were kept with their signs.
    if (!hash || !(isAnswer(lettersOf(answer)) || isAnswer(essenceOf(answer))))
        throw Refusal(Refusal::Unauthorized, tr("That is not the answer that was given."), "answer");
    m_guesses.forget(email);
}

} // namespace publisher
