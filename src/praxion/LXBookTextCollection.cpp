#include "praxion/LXBookTextCollection.h"

LXBookTextCollection::LXBookTextCollection(QString bookId, QList<Hit> hits, LXBookSearchTermLocator locator)
    : m_bookId(std::move(bookId)), m_hits(std::move(hits)), m_locator(std::move(locator))
{}

QList<LXBookTextToken> LXBookTextCollection::tokens() const
{
    QList<Token> tokens(m_hits.size());
    std::ranges::generate(tokens, [id = 0]() mutable { return Token{id++}; });
    return tokens;
}

QString LXBookTextCollection::getText(Token token) const
{
    return m_hits.value(token.id).text;
}

std::optional<LXBookLocation> LXBookTextCollection::getBookLocation(Token token) const
{
    const auto range = getTextRange(token);
    return range ? std::optional(range->startLocation) : std::nullopt;
}

std::optional<LXBookTextRange> LXBookTextCollection::getTextRange(Token token) const
{
    if (token.id < 0 || token.id >= m_hits.size())
        return {};
    const formats::CfiRange& match = m_hits[token.id].match;
    return LXBookTextRange{{m_bookId, match.start}, {m_bookId, match.end}};
}
