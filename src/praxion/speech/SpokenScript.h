#pragma once

#include <QCoreApplication>

/// Powers, indices, the limits of sums and gaps to fill in as a voice is to say them, since none reads "10²³"
/// right.
class SpokenScript
{
    Q_DECLARE_TR_FUNCTIONS(SpokenScript)

public:
    struct Found
    {
        int start = 0;
        int end = 0;
        QString words;
    };

    /// Voices name each "_" of "The sea is ____.", or pass over all. Lines to write on that have no text
    /// beside them are not found.
    static QList<Found> findGapsIn(const QString& text, const QString& language);

    /// All others in `text`, in order. Where English words would not help, numbers are only set apart.
    static QList<Found> findIn(const QString& text, const QString& language);

private:
    static QString contentOf(const QString& script);
    static QString wordsOf(const QString& script, const QString& before);
};
