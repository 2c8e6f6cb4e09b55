#pragma once

#include "praxion/LXBookSearchTermLocator.h"
#include "praxion/LXBookTextRange.h"

/// Names a hit in a title's text. Ids count from 0 in reading order.
struct LXBookTextToken
{
    qint32 id = 0;

    auto operator<=>(const LXBookTextToken&) const = default;
};

/// The places in one title's text that a search found: a cheap, immutable handle that owns its data.
/// An unknown token gives empty answers.
class LXBookTextCollection
{
public:
    using Token = LXBookTextToken;

    /// A match and the text around it. Further matches within that text make no hits of their own.
    struct Hit
    {
        QString text;
        formats::CfiRange match;
    };

    LXBookTextCollection(QString bookId, QList<Hit> hits, LXBookSearchTermLocator locator);

    bool isEmpty() const { return m_hits.isEmpty(); }
    QList<Token> tokens() const;
    QString getText(Token token) const;
    /// Just before the first matched character.
    std::optional<LXBookLocation> getBookLocation(Token token) const;
    std::optional<LXBookTextRange> getTextRange(Token token) const;
    LXBookSearchTermLocator getBookTextTermLocator() const { return m_locator; }

private:
    QString m_bookId;
    QList<Hit> m_hits;
    LXBookSearchTermLocator m_locator;
};
