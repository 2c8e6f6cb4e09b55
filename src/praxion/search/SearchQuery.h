#pragma once

#include "praxion/search/FoldedText.h"

#include <QStringMatcher>

/// What the student typed, as a phrase whose last word may be unfinished unless it is a number or one letter.
class SearchQuery
{
public:
    explicit SearchQuery(const QString& typed);

    /// A query without a word matches nothing.
    bool isEmpty() const { return m_phrases.front().words.isEmpty(); }

    /// The phrase in FTS5's syntax. It holds only letters and digits, so nothing typed is an operator.
    QString matchExpression() const;

    /// In order, without overlaps, and each of whole words. A highlight may hold the number of a note, and a
    /// phrase is found across it too, as it is in the title.
    std::vector<TextSpan> findIn(const QString& text) const;
    bool matches(const QString& text) const { return !findIn(text).empty(); }

    /// Whether each word begins some word of `text`, in any order.
    bool matchesLoosely(QStringView text) const;

private:
    struct Phrase
    {
        explicit Phrase(const QString& typed);

        std::vector<TextSpan> findIn(QStringView text) const;

        QString words;
        bool isUnfinished = false;
        QStringMatcher matcher;
    };

    /// As it was typed, and then as a PDF has it, where the powers of numbers stand on the line.
    std::vector<Phrase> m_phrases;
};
