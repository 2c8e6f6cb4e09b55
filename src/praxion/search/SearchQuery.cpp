#include "praxion/search/SearchQuery.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

constexpr qsizetype longestQuery = 500;

/// A number or a single letter, as in "vitamin C" or "C++", is all that was meant.
bool endsUnfinished(const QString& phrase)
{
    const qsizetype lastWord = phrase.size() - phrase.lastIndexOf(u' ') - 1;
    return lastWord > 1 && !phrase.back().isDigit();
}

/// With blanks in their place.
QString withoutNoteNumbers(QString text)
{
    // A single letter has a power.
    static const QRegularExpression number(R"((?<=\p{L}\p{L}|\p{P})[¹²³⁰⁴-⁹][¹²³⁰⁴-⁹,;–]*|\[\d{1,3}\])");
    for (const QRegularExpressionMatch& match : number.globalMatch(text))
        std::fill_n(text.begin() + match.capturedStart(), match.capturedLength(), u' ');
    return text;
}

} // namespace

SearchQuery::SearchQuery(const QString& typed)
    : m_phrase(FoldedText(typed.left(longestQuery)).text().trimmed()),
      m_isUnfinished(endsUnfinished(m_phrase)), m_matcher(u' ' + m_phrase + (m_isUnfinished ? "" : " "))
{}

QString SearchQuery::matchExpression() const
{
    return u'"' + m_phrase + (m_isUnfinished ? "\"*" : "\"");
}

std::vector<TextSpan> SearchQuery::findIn(const QString& text) const
{
    std::vector<TextSpan> matches = findAsWritten(text);
    return matches.empty() ? findAsWritten(withoutNoteNumbers(text)) : matches;
}

std::vector<TextSpan> SearchQuery::findAsWritten(QStringView text) const
{
    if (isEmpty())
        return {};
    const FoldedText folded(text);
    const int length = int(m_phrase.size());
    std::vector<TextSpan> matches;
    for (qsizetype at = 0; (at = m_matcher.indexIn(folded.text(), at)) >= 0; at += length + 1) {
        const TextSpan match = folded.sourceOf({int(at) + 1, int(at) + 1 + length});
        if (matches.empty() || match.start >= matches.back().end) // two folded words may share a source
            matches.push_back(match);
    }
    return matches;
}

bool SearchQuery::matchesLoosely(QStringView text) const
{
    const FoldedText folded(text);
    return !isEmpty() && std::ranges::all_of(m_phrase.split(u' '), [&](const QString& word) {
        return folded.text().contains(u' ' + word);
    });
}
