/*
 * Serves practice questions to licensed readers and stores their attempts and drafts.
 * questionsFor() checks licence and permission, then bankOf() answers from a cache in memory or
 * has read() parse the file again when it has changed. The entries last accepted are also kept in
 * the store and handed to the next parse. m_mutex guards the cached banks, which are shared and
 * constant, so a caller may go on using one after it has been replaced. Attempts carry their set's
 * fingerprint, which ties them to the wording they answered.
 */
#include "publisher/practice/Practice.h"

#include "formats/FormatError.h"
#include "publisher/Refusal.h"
#include "publisher/Store.h"
#include "publisher/catalog/Catalog.h"
#include "publisher/licences/Licences.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>

namespace publisher {
namespace {

// One inner array per question, in order. An unanswered question keeps its place as an empty
// array: picks of 0, nothing, then 1 and 3 become [[0],[],[1,3]].
QByteArray encoded(const Attempt& attempt)
{
    QJsonArray questions;
    for (const Choices& choices : attempt.picked) {
        QJsonArray picked;
        std::ranges::copy(choices, std::back_inserter(picked));
        questions.append(picked);
    }
    return QJsonDocument(questions).toJson(QJsonDocument::Compact);
}

// The reverse of encoded(). Text that doesn't parse gives an attempt without picks.
Attempt decoded(const QByteArray& json)
{
    Attempt attempt;
    for (const QJsonValue picked : QJsonDocument::fromJson(json).array()) {
        Choices& choices = attempt.picked.emplace_back();
        for (const QJsonValue choice : picked.toArray())
            choices.append(choice.toInt());
    }
    return attempt;
}

} // namespace

int Attempt::score(const QuestionSet& set) const
{
    int right = 0;
    // value() yields an empty choice past the end, so an attempt with too few picks is scored
    // without reading out of bounds. A question counts only if the picks equal the answer; there
    // are no part marks.
    for (qsizetype i = 0; i < set.questions.size(); ++i)
        right += picked.value(i) == set.questions[i].answer;
    return right;
}

PracticeState Progress::stateOf(const QuestionSet& set) const
{
    const auto attempt = attempts.find(set.id);
    if (attempt == attempts.end())
        return PracticeState::Incomplete;
    // Decided before scoring, so a summative set doesn't reveal whether the answers were right.
    if (set.isSummative)
        return PracticeState::Complete;
    return attempt->score(set) == set.questions.size() ? PracticeState::Correct : PracticeState::Incorrect;
}

Practice::Practice(Store& store, Catalog& catalog, Licences& licences)
    : m_store(store), m_catalog(catalog), m_licences(licences)
{}

std::shared_ptr<const QuestionBank> Practice::questionsFor(const QString& account, const QString& titleId)
{
    // Held for the whole call, because title refers into it.
    const auto listing = m_catalog.latest();
    const Title& title = listing->title(titleId);
    try {
        m_licences.currentLicence(account, title);
    } catch (const Refusal& refusal) {
        // Its 403 would be taken for the publisher's ban.
        throw Refusal(Refusal::NotFound, refusal.message());
    }
    if (!title.allowsQuestions)
        throw Refusal(Refusal::QuestionsForbidden,
                      tr("The publisher does not allow practice questions for this title."));
    // No questions is an ordinary state and not an error, so the caller gets an empty bank.
    if (title.questionsPath.isEmpty() || !listing->settings.practiceQuestions)
        return std::make_shared<QuestionBank>();
    return bankOf(title);
}

void Practice::readFiles()
{
    const auto listing = m_catalog.latest();
    for (const Title& title : listing->titles) {
        // Caught for each title, so that one unreadable file doesn't keep the rest from being
        // read.
        try {
            if (!title.questionsPath.isEmpty())
                bankOf(title);
        } catch (const Refusal&) {
            // until the title can be read
        }
    }
}

std::shared_ptr<const QuestionBank> Practice::bankOf(const Title& title)
{
    const QFileInfo file(title.questionsPath);
    // Changes when the file's size, time or path does, or the title's sha256, and any of these
    // causes a new read. It is taken before reading: if the file is changed meanwhile, the bank is
    // filed under the old stamp and the next call reads again.
    const QString stamp = QString("%1 %2 %3 %4")
                              .arg(file.size())
                              .arg(file.lastModified().toMSecsSinceEpoch())
                              .arg(title.sha256, title.questionsPath);
    std::shared_ptr<const QuestionBank> last;
    // The lock lasts to the end of this if statement. An outdated bank is still copied to last, as
    // the fallback below.
    if (const std::scoped_lock lock(m_mutex); m_banks.contains(title.id)) {
        last = m_banks[title.id].bank;
        if (m_banks[title.id].stamp == stamp)
            return last;
    }
    try {
        // Unlocked, so that one large file holds up no other title.
        const auto bank = read(title);
        if (last && !last->mistakes.isEmpty() && bank->mistakes.isEmpty())
            qCWarning(serviceLog).noquote() << title.questionsPath + ": in order again";
        // Two callers may have read the same title at once; the later insert simply replaces the
        // earlier.
        const std::scoped_lock lock(m_mutex);
        m_banks.insert(title.id, {stamp, bank});
        return bank;
    } catch (const formats::FormatError&) {
        // The failure isn't cached: the old stamp stays, so each further call tries the file again
        // while readers keep the previous questions.
        if (last)
            return last;
        throw Refusal(Refusal::Unavailable, tr("The questions are not available just now."));
    }
}

std::shared_ptr<const QuestionBank> Practice::read(const Title& title)
{
    // The entries kept from an earlier read, or an empty array for a title that has none.
    const auto last = m_store.transaction([&](sqlite::Database& database) {
        return QJsonDocument::fromJson(
                   database.value<QByteArray>("SELECT sets FROM sound_questions WHERE title = ?", title.id)
                       .value_or(QByteArray()))
            .array();
    });
    auto bank = std::make_shared<const QuestionBank>(QuestionBank::read(title, last));
    // Logged here and not in bankOf(), so a faulty file is reported once per read and not for
    // every request that the cache answers.
    for (const QString& mistake : bank->mistakes)
        qCWarning(serviceLog).noquote() << mistake;
    if (!bank->mistakes.isEmpty())
        qCWarning(serviceLog) << "Until this is mended, these questions stay as they last were";
    // Nothing new to keep, which spares a write for an unchanged file.
    if (bank->entries == last)
        return bank;
    // A failed write costs only the copy for later; the bank just read is good and is still
    // returned.
    try {
        m_store.transaction([&](sqlite::Database& database) {
            database.execute("INSERT OR REPLACE INTO sound_questions VALUES (?, ?)", title.id,
                             QJsonDocument(bank->entries).toJson(QJsonDocument::Compact));
        });
    } catch (const sqlite::Error& error) {
        qCWarning(serviceLog) << "Could not keep the questions for later:" << error.what();
    }
    return bank;
}

Progress Practice::progress(const QString& account, const QString& titleId, const QuestionBank& bank)
{
    return m_store.transaction([&](sqlite::Database& database) {
        Progress progress;
        for (const auto& row :
             database.query("SELECT question_set, fingerprint, choices FROM practice_attempts "
                            "WHERE account = ? AND title = ?",
                            account, titleId)) {
            // An attempt at a set that has since been changed or removed is passed over, so the
            // set shows as Incomplete again. Its row stays in the table.
            if (const QuestionSet* set = bank.find(row.text(0)); set && set->fingerprint == row.text(1))
                progress.attempts.insert(set->id, decoded(row.get<QByteArray>(2)));
        }
        return progress;
    });
}

void Practice::record(const QString& account, const QString& titleId, const QuestionSet& set,
                      const Attempt& attempt)
{
    // The attempt and the emptied draft are stored together, so that a submitted form doesn't come
    // back as a draft.
    m_store.transaction([&](sqlite::Database& database) {
        database.execute(
            "INSERT OR REPLACE INTO practice_attempts (account, title, question_set, fingerprint, choices) "
            "VALUES (?, ?, ?, ?, ?)",
            account, titleId, set.id, set.fingerprint, encoded(attempt));
        keepDraft(account, titleId, set.id, "");
    });
}

QByteArray Practice::draft(const QString& account, const QString& titleId, const QString& setId)
{
    // Empty both when nothing was saved and after record(), which blanks the draft instead of
    // deleting its row.
    return m_store.transaction([&](sqlite::Database& database) {
        return database
            .value<QByteArray>("SELECT form FROM practice_drafts "
                               "WHERE account = ? AND title = ? AND question_set = ?",
                               account, titleId, setId)
            .value_or(QByteArray());
    });
}

void Practice::keepDraft(const QString& account, const QString& titleId, const QString& setId,
                         const QByteArray& form)
{
    m_store.transaction([&](sqlite::Database& database) {
        database.execute("REPLACE INTO practice_drafts VALUES (?, ?, ?, ?)", account, titleId, setId, form);
    });
}

} // namespace publisher
