#include "praxion/search/SearchQuery.h"

#include <algorithm>

namespace {

/// What may stand before a word as a part of it.
QStringList particlesBefore(QStringView word)
{
    static const QStringList none,
        hebrew = QString("ו ה ב כ ל מ ש וה וב וכ ול ומ וש שה שב שכ של שמ מה כש כשה ושה").split(' '),
        arabic = QString("و ف ب ك ل ال وال فال بال كال لل وب ول فب فل ولل وبال مي نمي").split(' ');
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

/// With blanks in place of the numbers of notes and verses, and with nothing seen between the syllables of
/// "e·co·lo·gy" and "pho•to", as dictionaries part them. Letters keep their places.
QString plainWordsOf(QString text)
{
    // A single letter has a power, and an index the charge of an ion.
    static const QRegularExpression number(
        R"((?<=\p{L}\p{L}|[\p{P}₀-₉]|\s|^)[¹²³⁰⁴-⁹][¹²³⁰⁴-⁹,;–⁻]*|\[\d{1,3}\])");
    for (const QRegularExpressionMatch& match : number.globalMatch(text))
        std::fill_n(text.begin() + match.capturedStart(), match.capturedLength(), u' ');
    static const QRegularExpression syllableDot(R"((?<=\p{L})[·•‧](?=\p{Ll}))");
    constexpr QChar softHyphen(0xAD);
    return text.replace(syllableDot, softHyphen);
}

} // namespace

SearchQuery::SearchQuery(const QString& typed)
    : m_phrase(FoldedText(typed.left(longestQuery)).text().trimmed()),
      m_isUnfinished(endsUnfinished(m_phrase)), m_pattern(patternOf(m_phrase, m_isUnfinished)),
      m_longestWord(std::ranges::max(m_phrase.split(u' '), {}, &QString::size))
{
    for (const QString& word : m_phrase.split(u' ', Qt::SkipEmptyParts))
        m_words << patternOf(word, true);
}

QString SearchQuery::wordsToIndex(const QString& text)
{
    const QString plain = plainWordsOf(text);
    return FoldedText(text).text() + (plain == text ? QString() : FoldedText(plain).text());
}

QString SearchQuery::matchExpression() const
{
    const QStringList words = m_phrase.split(u' ');
    if (std::ranges::all_of(words, &QStringList::isEmpty, particlesBefore))
        return u'"' + m_phrase + (m_isUnfinished ? "\"*" : "\"");
    // To ask for each word in each of its forms would take longer than to compare more texts.
    QString expression = u'"' + m_longestWord + "\"*";
    for (const QString& particle : particlesBefore(m_longestWord))
        expression += " OR \"" + particle + m_longestWord + "\"*";
    return expression;
}

std::vector<TextSpan> SearchQuery::findIn(const QString& text) const
{
    std::vector<TextSpan> matches = findAsWritten(text);
    const QString plain = plainWordsOf(text);
    if (plain == text)
        return matches;
    for (const TextSpan match : findAsWritten(plain)) {
        const auto next = std::ranges::upper_bound(matches, match.start, {}, &TextSpan::end);
        if (next == matches.end() || next->start >= match.end)
            matches.insert(next, match);
    }
    return matches;
}

std::vector<TextSpan> SearchQuery::findAsWritten(QStringView text) const
{
    if (isEmpty())
        return {};
    const FoldedText folded(text);
    if (!folded.text().contains(m_longestWord))
        return {}; // most of thousands of captions are spared the pattern
    std::vector<TextSpan> matches;
    for (const QRegularExpressionMatch& found : m_pattern.globalMatch(folded.text())) {
        const TextSpan match = folded.sourceOf({int(found.capturedStart()) + 1, int(found.capturedEnd())});
        if (matches.empty() || match.start >= matches.back().end) // two folded words may share a source
            matches.push_back(match);
    }
    return matches;
}

bool SearchQuery::matchesLoosely(QStringView text) const
{
    const FoldedText folded(text);
    return !isEmpty() && std::ranges::all_of(m_words, [&](const QRegularExpression& word) {
        return folded.text().contains(word);
    });
}
