#pragma once

#include "formats/Cfi.h"

#include <QDateTime>
#include <QHash>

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
    /// Leaves out what is broken, be it one set or the whole file, and logs why.
    static QuestionBank read(const Title& title);

    /// In reading order.
    QList<QuestionSet> sets;
    QDateTime modified;

    const QuestionSet* find(const QString& id) const;
    QString version() const { return QString::number(modified.toMSecsSinceEpoch(), 16); }

    QHash<QString, qsizetype> indexes;
};

} // namespace publisher
