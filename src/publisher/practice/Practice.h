#pragma once

#include "publisher/practice/QuestionBank.h"

#include <mutex>

namespace publisher {

class Catalog;
class Licences;
class Store;

enum class PracticeState { Incomplete = 0, Complete = 1, Incorrect = 2, Correct = 3 };

/// What was picked for each question of a set.
struct Attempt
{
    QList<Choices> picked;

    int score(const QuestionSet& set) const;
};

/// One account's latest attempts at the sets of a title, by their ids.
struct Progress
{
    QHash<QString, Attempt> attempts;

    PracticeState stateOf(const QuestionSet& set) const;
};

/// The titles' practice questions, and what each account has answered. Owned by the Service. Accounts
/// are named by GUID; failures are Refusals.
class Practice
{
public:
    Practice(Store& store, Catalog& catalog, Licences& licences);

    /// Reads the files that have changed, so that their mistakes are in the log before a student needs them.
    void readFiles();

    /// Empty for a title without questions. A file is read again once it or its title has changed. Refuses
    /// with 403 only where the publisher forbids questions.
    std::shared_ptr<const QuestionBank> questionsFor(const QString& account, const QString& titleId);

    /// An attempt at a set whose questions have changed since no longer counts.
    Progress progress(const QString& account, const QString& titleId, const QuestionBank& bank);
    void record(const QString& account, const QString& titleId, const QuestionSet& set,
                const Attempt& attempt);

    /// The form of a set as it was left without being checked. `record` empties it.
    QByteArray draft(const QString& account, const QString& titleId, const QString& setId);
    void keepDraft(const QString& account, const QString& titleId, const QString& setId,
                   const QByteArray& form);

private:
    struct Cached
    {
        QString stamp;
        std::shared_ptr<const QuestionBank> bank;
    };

    std::shared_ptr<const QuestionBank> bankOf(const Title& title);
    std::shared_ptr<const QuestionBank> read(const Title& title);

    Store& m_store;
    Catalog& m_catalog;
    Licences& m_licences;
    std::mutex m_mutex;
    QHash<QString, Cached> m_banks;
};

} // namespace publisher
