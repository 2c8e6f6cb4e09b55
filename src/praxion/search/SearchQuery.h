#pragma once

#include "praxion/search/FoldedText.h"

#include <QRegularExpression>

/// What the student typed, as a phrase whose last word may be unfinished unless it is a number or one letter.
/// Hebrew and Arabic words are found with "and", "the" and the like before them, which are written as one
/// word.
class SearchQuery
{
public:
    explicit SearchQuery(const QString& typed);

    /// A query without a word matches nothing.
    bool isEmpty() const { return m_phrase.isEmpty(); }

    /// What `matchExpression` is compared with.
    static QString wordsToIndex(const QString& text);

    /// In FTS5's syntax, for the texts that may hold the phrase. It has only letters and digits in quotes, so
    /// nothing typed is an operator.
    QString matchExpression() const;

    /// In order, without overlaps, and each of whole words. A text may hold the numbers of notes and verses,
    /// and a phrase is found beside and across them too.
    std::vector<TextSpan> findIn(const QString& text) const;
    bool matches(const QString& text) const { return !findIn(text).empty(); }

    /// Whether each word begins some word of `text`, in any order.
    bool matchesLoosely(QStringView text) const;

private:
    std::vector<TextSpan> findAsWritten(QStringView text) const;

    QString m_phrase;
    bool m_isUnfinished = false;
    QRegularExpression m_pattern;
    QString m_longestWord;
    QList<QRegularExpression> m_words; ///< each unfinished
};
