#pragma once

#include "formats/Cfi.h"

#include <QDateTime>
#include <QHash>
#include <QJsonArray>

namespace publisher {

struct Title;

/// Indexes into a question's choices, in ascending order.
using Choices = QList<int>;

struct Question
{
    QString text;
    QStringList choices;
    Choices answer;
    /// Any number of choices may be picked, and not just one.
    bool takesSeveral = false;
    QString explanation;
    /// Its name in the form. Changes with what the student sees, and tells nothing of the answer.
    QString field;
};

struct QuestionSet
{
    QString id;
    QString title;
    /// A knowledge check, which is completed and not passed.
    bool isSummative = false;
    formats::Cfi place;
    QList<Question> questions;
    /// Changes with anything that gives old answers another meaning. It would give the answers away.
    QString fingerprint;
};

/// A title's file of practice questions; docs/publisher.md has the format. Shared, and never changed
/// once it has been read.
struct QuestionBank
{
    /// What has a mistake, be it one set or the whole file, stays as it was in `lastEntries`, which are those
    /// of an earlier bank. Throws formats::FormatError when the title can't be read.
    static QuestionBank read(const Title& title, const QJsonArray& lastEntries);

    /// In reading order.
    QList<QuestionSet> sets;
    /// The same as the file has them.
    QJsonArray entries;
    QStringList mistakes;
    QDateTime modified;

    const QuestionSet* find(const QString& id) const;
    QString version() const { return QString::number(modified.toMSecsSinceEpoch(), 16); }

    QHash<QString, qsizetype> indexes;
};

} // namespace publisher
