#include "praxion/search/FoldedText.h"

#include "formats/text/VisibleRuns.h"
#include "platform/Text.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

struct Character
{
    char32_t code;
    int length;
};

Character characterAt(QStringView text, int index)
{
    const char16_t* units = text.utf16() + index;
    if (QChar::isHighSurrogate(units[0]) && index + 1 < text.size() && QChar::isLowSurrogate(units[1]))
        return {QChar::surrogateToUcs4(units[0], units[1]), 2};
    return {units[0], 1};
}

bool isPlainLetterOrDigit(char32_t code)
{
    return (code | 0x20) - U'a' < 26 || code - U'0' < 10;
}

/// A space or a sign that no word goes on after. The others may write a power or an index.
bool isPlainGap(char32_t code)
{
    return code >= U' ' && code < 0x7F && !isPlainLetterOrDigit(code) && code != U'^' && code != U'_';
}

/// Many fonts call the Greek letter so.
constexpr char32_t increment = U'∆';

bool isPartOfWord(char32_t code)
{
    return code < 0x80 ? isPlainLetterOrDigit(code)
                       : QChar::isLetterOrNumber(code) || QChar::isMark(code) || code == increment;
}

/// Accents, Hebrew and Arabic points, the Arabic filler and variation selectors. The marks of other
/// scripts make different letters, and stay.
bool isOrnament(char32_t code)
{
    return code == 0x0640 || (QChar::isMark(code) && (code < 0x0700 || code >= 0xFE00));
}

/// Letters that Unicode tells apart, or doesn't take apart, though readers do. The last ones have another
/// form in Persian, in Urdu, or at the end of an Arabic word.
QStringView plainSpelling(char32_t code)
{
    static constexpr std::pair<char32_t, QStringView> spellings[] = {
        {U'ß', u"ss"}, {U'æ', u"ae"}, {U'œ', u"oe"},     {U'ø', u"o"}, {U'ł', u"l"},
        {U'đ', u"d"},  {U'ı', u"i"},  {increment, u"δ"}, {U'ک', u"ك"}, {U'ی', u"ي"},
        {U'ى', u"ي"},  {U'ة', u"ه"},  {U'ہ', u"ه"},      {U'ھ', u"ه"}};
    const auto found = std::ranges::find(spellings, code, [](const auto& each) { return each.first; });
    return found != std::end(spellings) ? found->second : QStringView();
}

/// The name of a nucleus may have the number of its protons as well, which nobody types: "¹⁴₆C".
QString withoutProtons(const QString& word)
{
    static const QRegularExpression protons("^([⁰¹²³⁴-⁹]+)[₀-₉]+(?=[A-Z])");
    return word.front().decompositionTag() == QChar::Super ? QString(word).replace(protons, "\\1") : word;
}

void appendFolded(QString& text, QStringView word)
{
    const char16_t* units = word.utf16();
    if (std::all_of(units, units + word.size(), isPlainLetterOrDigit)) {
        // Setting this bit lowers a letter, and leaves a digit as it is.
        text.resize(text.size() + word.size());
        std::transform(units, units + word.size(), text.end() - word.size(),
                       [](char16_t unit) { return QChar(unit | 0x20); });
        return;
    }
    for (const char32_t code :
         withoutProtons(word.toString()).normalized(QString::NormalizationForm_KD).toCaseFolded().toUcs4()) {
        if (const QStringView spelling = plainSpelling(code); !spelling.isEmpty())
            text += spelling;
        else if (QChar::isDigit(code))
            text += QChar(u'0' + QChar::digitValue(code));
        else if (isPartOfWord(code) && !isOrnament(code))
            text += QStringView(QChar::fromUcs4(code));
    }
}

/// Whether a power begins there: "10²³" and "10^23" are neither "1023" nor one word.
bool beginsPowerOfNumber(QStringView text, int index)
{
    const auto isDigit = [&](int at) { return at < text.size() && text[at] >= u'0' && text[at] <= u'9'; };
    if (!isDigit(index - 1))
        return false;
    return text[index] == u'^' ? isDigit(index + 1) : text[index].decompositionTag() == QChar::Super;
}

/// The length of the signs in "x^k", "e^(rt)" and "V_(out)", which are one word each, as on the page. Names
/// in programs have a line within them, too.
int lengthOfScriptSign(QStringView text, int index)
{
    const QStringView rest = text.sliced(index);
    const bool hasBracket = rest.size() > 2 && rest[1] == u'(' && rest[2].isLetterOrNumber();
    const bool isSign = rest.startsWith(u'^') || (hasBracket && rest.startsWith(u'_'));
    return !isSign ? 0 : hasBracket ? 2 : rest.size() > 1 && rest[1].isLetterOrNumber();
}

/// Hebrew and Arabic write particles and signs without a space beside a number, as in "780م".
bool isBesideNumber(char32_t one, char32_t other)
{
    const auto runsLeftward = [](char32_t code) {
        return QChar::direction(code) == QChar::DirR || QChar::direction(code) == QChar::DirAL;
    };
    return (QChar::isDigit(one) && runsLeftward(other)) || (runsLeftward(one) && QChar::isDigit(other));
}

/// Parts the letters of a Persian word, which is often written without it.
constexpr char32_t zeroWidthNonJoiner = 0x200C;

/// `start` itself when no word begins there.
int endOfWord(QStringView text, int start)
{
    const bool isSingle = isWordByItself(characterAt(text, start).code);
    const int size = int(text.size());
    int end = start;
    while (end < size && isPlainLetterOrDigit(text.utf16()[end]))
        ++end;
    if (end < size && isPlainGap(text.utf16()[end]))
        return end; // as nearly always in most languages
    char32_t previous = end > start ? text.utf16()[end - 1] : 0;
    while (end < size) {
        const auto [code, length] = characterAt(text, end);
        const bool isHidden = end > start && length == 1
                              && (code == zeroWidthNonJoiner || formats::isInvisible(text.utf16()[end]));
        const bool beginsAnother = end > start && !QChar::isMark(code)
                                   && (isSingle || isWordByItself(code) || isBesideNumber(previous, code)
                                       || beginsPowerOfNumber(text, end));
        if (const int sign = end > start && !beginsAnother ? lengthOfScriptSign(text, end) : 0) {
            end += sign;
            continue;
        }
        if (!(isPartOfWord(code) || isHidden) || beginsAnother)
            break;
        end += length;
        previous = code;
    }
    const bool hasBracket = end < size && text[end] == u')' && text.sliced(start, end - start).contains(u'(');
    return end + hasBracket;
}

} // namespace

FoldedText::FoldedText(QStringView source) : m_text(u' ')
{
    constexpr qsizetype shortWordWithSpace = 4;
    m_text.reserve(source.size() + 2);
    m_words.reserve(source.size() / shortWordWithSpace);
    for (int start = 0; start < source.size();) {
        const int end = endOfWord(source, start);
        if (end == start) {
            ++start;
            continue;
        }
        const int foldedStart = int(m_text.size());
        appendFolded(m_text, source.sliced(start, end - start));
        if (m_text.size() > foldedStart) {
            m_words.push_back({foldedStart, {start, end}});
            m_text += u' ';
        }
        start = end;
    }
}

TextSpan FoldedText::sourceOf(TextSpan folded) const
{
    const auto wordAt = [this](int index) {
        return std::prev(std::ranges::upper_bound(m_words, index, {}, &Word::foldedStart))->source;
    };
    return {wordAt(folded.start).start, wordAt(folded.end - 1).end};
}
