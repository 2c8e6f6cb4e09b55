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

QString withPowersOnTheLine(QString text)
{
    static const QRegularExpression power(R"((?<=\d)\^?(?=[\d¹²³⁰⁴-⁹]))");
    return text.remove(power).normalized(QString::NormalizationForm_KC);
}

} // namespace

SearchQuery::Phrase::Phrase(const QString& typed)
    : words(FoldedText(typed.left(longestQuery)).text().trimmed()), isUnfinished(endsUnfinished(words)),
      matcher(u' ' + words + (isUnfinished ? "" : " "))
{}

std::vector<TextSpan> SearchQuery::Phrase::findIn(QStringView text) const
{
    const FoldedText folded(text);
    const int length = int(words.size());
    std::vector<TextSpan> matches;
    for (qsizetype at = 0; (at = matcher.indexIn(folded.text(), at)) >= 0; at += length + 1) {
        const TextSpan match = folded.sourceOf({int(at) + 1, int(at) + 1 + length});
        if (matches.empty() || match.start >= matches.back().end) // two folded words may share a source
            matches.push_back(match);
    }
    return matches;
}

SearchQuery::SearchQuery(const QString& typed) : m_phrases{Phrase(typed)}
{
    const Phrase flat(withPowersOnTheLine(typed.left(longestQuery)));
    if (flat.words != m_phrases.front().words)
        m_phrases.push_back(flat);
}

QString SearchQuery::matchExpression() const
{
    QStringList phrases;
    for (const Phrase& phrase : m_phrases)
        phrases << u'"' + phrase.words + (phrase.isUnfinished ? "\"*" : "\"");
    return phrases.join(" OR ");
}

std::vector<TextSpan> SearchQuery::findIn(const QString& text) const
{
    if (isEmpty())
        return {};
    for (const QString& shown : {text, withoutNoteNumbers(text)}) {
        for (const Phrase& phrase : m_phrases) {
            if (auto matches = phrase.findIn(shown); !matches.empty())
                return matches;
        }
    }
    return {};
}

bool SearchQuery::matchesLoosely(QStringView text) const
{
    const FoldedText folded(text);
    return !isEmpty() && std::ranges::all_of(m_phrases.front().words.split(u' '), [&](const QString& word) {
        return folded.text().contains(u' ' + word);
    });
}
