#include "praxion/search/SearchQuery.h"

#include <algorithm>

namespace {

/// What may stand before a word as a part of it.
QStringList particlesBefore(QStringView word)
{
    static const QStringList none,
        hebrew = QString("ו ה ב כ ל מ ש וה וב וכ ול ומ וש שה שב שכ של שמ מה כש כשה ושה").split(' '),
        arabic = QString("و ف ب ك ل ال وال فال بال كال لل وب ول فب فل ولل وبال").split(' ');
    if (word.size() < 2)
        return none;
    const QChar::Script script = word.front().script();
    return script == QChar::Script_Hebrew ? hebrew : script == QChar::Script_Arabic ? arabic : none;
}

QRegularExpression patternOf(const QString& phrase, bool isUnfinished)
{
    QString pattern;
    for (const QStringView word : QStringView(phrase).split(u' ')) {
        const QStringList particles = particlesBefore(word);
        pattern += particles.isEmpty() ? " " : " (?:" + particles.join('|') + ")?";
        pattern += word;
    }
    return QRegularExpression(pattern + (isUnfinished ? "" : "(?= )"));
}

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
      pattern(patternOf(words, isUnfinished))
{}

QString SearchQuery::Phrase::matchExpression() const
{
    const QStringList each = words.split(u' ');
    if (std::ranges::all_of(each, &QStringList::isEmpty, particlesBefore))
        return u'"' + words + (isUnfinished ? "\"*" : "\"");
    // To ask for each word in each of its forms would take longer than to compare more texts.
    const QString longest = std::ranges::max(each, {}, &QString::size);
    QString expression = u'"' + longest + "\"*";
    for (const QString& particle : particlesBefore(longest))
        expression += " OR \"" + particle + longest + "\"*";
    return expression;
}

std::vector<TextSpan> SearchQuery::Phrase::findIn(QStringView text) const
{
    const FoldedText folded(text);
    std::vector<TextSpan> matches;
    for (const QRegularExpressionMatch& found : pattern.globalMatch(folded.text())) {
        const TextSpan match = folded.sourceOf({int(found.capturedStart()) + 1, int(found.capturedEnd())});
        if (matches.empty() || match.start >= matches.back().end) // two folded words may share a source
            matches.push_back(match);
    }
    return matches;
}

SearchQuery::SearchQuery(const QString& typed) : m_phrases{Phrase(typed)}
{
    const Phrase onTheLine(withPowersOnTheLine(typed.left(longestQuery)));
    if (onTheLine.words != m_phrases.front().words)
        m_phrases.push_back(onTheLine);
    for (const QString& word : m_phrases.front().words.split(u' ', Qt::SkipEmptyParts))
        m_words << patternOf(word, true);
}

QString SearchQuery::matchExpression() const
{
    QStringList phrases;
    std::ranges::transform(m_phrases, std::back_inserter(phrases), &Phrase::matchExpression);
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
    return !isEmpty() && std::ranges::all_of(m_words, [&](const QRegularExpression& word) {
        return folded.text().contains(word);
    });
}
