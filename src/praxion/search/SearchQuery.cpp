#include "praxion/search/SearchQuery.h"

#include <algorithm>

namespace {

constexpr qsizetype longestQuery = 500;

} // namespace

SearchQuery::SearchQuery(const QString& typed)
    : m_phrase(FoldedText(typed.left(longestQuery)).text().trimmed()),
      m_isUnfinished(!m_phrase.isEmpty() && !m_phrase.back().isDigit()),
      m_matcher(u' ' + m_phrase + (m_isUnfinished ? "" : " "))
{}

QString SearchQuery::matchExpression() const
{
    return u'"' + m_phrase + (m_isUnfinished ? "\"*" : "\"");
}

std::vector<TextSpan> SearchQuery::findIn(QStringView text) const
{
    if (isEmpty())
        return {};
    const FoldedText folded(text);
    const int length = int(m_phrase.size());
    std::vector<TextSpan> matches;
    for (qsizetype at = 0; (at = m_matcher.indexIn(folded.text(), at)) >= 0; at += length + 1)
        matches.push_back(folded.sourceOf({int(at) + 1, int(at) + 1 + length}));
    return matches;
}

bool SearchQuery::matchesLoosely(QStringView text) const
{
    const FoldedText folded(text);
    return !isEmpty() && std::ranges::all_of(m_phrase.split(u' '), [&](const QString& word) {
        return folded.text().contains(u' ' + word);
    });
}
