#include "formats/decoder/Accents.h"

#include "formats/decoder/PageText.h"
#include "formats/decoder/Protocol.h"

#include <QRegularExpression>

#include <algorithm>
#include <optional>
#include <set>

namespace formats {
namespace {

struct Accent
{
    QChar glyph;
    QChar mark;
    QStringView letters; ///< that have it in some language
    /// It also stands by itself, as a sign in formulas, programs and addresses.
    bool isAlsoSign = false;
};

constexpr Accent accents[] = {{u'´', u'\u0301', u"aceilnorsuyzı"}, {u'¨', u'\u0308', u"aeiouyı"},
                              {u'¸', u'\u0327', u"cst"},           {u'ˇ', u'\u030C', u"cdelnrstuz"},
                              {u'˛', u'\u0328', u"aeiu"},          {u'˝', u'\u030B', u"ou"},
                              {u'`', u'\u0300', u"aeiouı", true},  {u'ˆ', u'\u0302', u"aceghijosuwyı", true},
                              {u'˜', u'\u0303', u"anoiuı", true},  {u'˙', u'\u0307', u"cegz", true},
                              {u'˚', u'\u030A', u"au", true},      {u'˘', u'\u0306', u"agiuı", true},
                              {u'^', u'\u0302', u"aeiouı", true},  {u'~', u'\u0303', u"ano", true}};

const Accent* accentFor(QChar glyph)
{
    const auto found = std::ranges::find(accents, glyph, &Accent::glyph);
    return found == std::end(accents) ? nullptr : found;
}

bool isLetterAt(const QString& text, qsizetype at)
{
    return at >= 0 && at < text.size() && text[at].isLetter() && !accentFor(text[at]);
}

bool canTake(const QString& text, qsizetype letter, const Accent& accent)
{
    return isLetterAt(text, letter) && accent.letters.contains(text[letter].toLower());
}

QChar withMark(QChar letter, QChar mark)
{
    const QChar plain = letter == u'ı' ? QChar(u'i') : letter;
    const QString composed = (QString(plain) + mark).normalized(QString::NormalizationForm_C);
    return composed.size() == 1 ? composed.front() : letter;
}

/// The accents in a text, and the letters that they belong to.
using Pairs = std::map<qsizetype, std::optional<qsizetype>>;

/// Whether a sign before a letter is its accent, as in "tr`es" and "m^eme", and not one of its own, as in
/// "x^a", "/~ann" and "`a'".
bool isAccentHere(const QString& text, qsizetype at, bool isAccentedLanguage)
{
    const auto hasLetters = [&](std::initializer_list<int> distances) {
        return std::ranges::all_of(distances, [&](int distance) { return isLetterAt(text, at + distance); });
    };
    const QChar sign = text[at];
    if (at > 0 && (text[at - 1].isDigit() || QStringView(u"/~\\)").contains(text[at - 1])))
        return false;
    if (sign == u'^' || sign == u'~') {
        const bool beginsWord = sign == u'^' && !hasLetters({-1}) && hasLetters({2, 3});
        return isAccentedLanguage && (hasLetters({-1, 2}) || hasLetters({-2, -1}) || beginsWord);
    }
    const bool isQuote = sign == u'`' && !hasLetters({-1})
                         && (hasLetters({2}) || QStringView(u"'’`").contains(text.mid(at + 2, 1)));
    return hasLetters({-1, 2}) || (isAccentedLanguage && !isQuote);
}

/// TeX draws an accent before its letter, but for a cedilla.
std::optional<qsizetype> letterBeside(const QString& text, qsizetype at, bool isAccentedLanguage)
{
    const Accent& accent = *accentFor(text[at]);
    if (!canTake(text, at + 1, accent))
        return accent.glyph == u'¸' && canTake(text, at - 1, accent) ? std::optional(at - 1) : std::nullopt;
    const bool isAccent = !accent.isAlsoSign || isAccentHere(text, at, isAccentedLanguage);
    return isAccent ? std::optional(at + 1) : std::nullopt;
}

/// The letter below or above which the accent is drawn.
std::optional<qsizetype> letterAt(const QRectF& accent, const QString& text, QChar glyph,
                                  const std::map<int, QRectF>& letters)
{
    std::optional<qsizetype> nearest;
    double least = 0;
    for (const auto& [position, letter] : letters) {
        const QPointF way = letter.center() - accent.center();
        const double across = std::abs(way.x()), down = std::abs(way.y());
        if (across < accent.width() && down < 1.5 * letter.height() && (!nearest || across + down < least)
            && canTake(text, position, *accentFor(glyph))) {
            nearest = position;
            least = across + down;
        }
    }
    return nearest;
}

/// Finds the letters of `misplaced` accents by where they are drawn. To look for each letter takes its time.
void pairByPlace(Pairs& pairs, const PageText& page, const std::set<QChar>& misplaced)
{
    const QString& text = page.text();
    std::map<int, QRectF> accentBoxes, letterBoxes;
    std::set<QChar> letters;
    for (const QChar glyph : misplaced) {
        accentBoxes.merge(page.boxesOf(glyph));
        const QStringView taking = accentFor(glyph)->letters;
        letters.insert(taking.begin(), taking.end());
    }
    for (const QChar letter : letters)
        letterBoxes.merge(page.boxesOf(letter));
    for (auto& [accent, letter] : pairs) {
        if (misplaced.contains(text[accent]))
            letter = letterAt(accentBoxes[int(accent)], text, text[accent], letterBoxes);
    }
}

/// An accent that came after its line seems to be a line of its own, and hides that a word is broken there.
void joinLines(QString& text)
{
    static const QRegularExpression ownLine(
        R"((?<=(\p{Ll}-)|\S)\r\n *\x{2060}[\x{2060} ]*+(?=\r\n(\p{Ll})?))",
        QRegularExpression::UseUnicodePropertiesOption);
    for (const auto& found : ownLine.globalMatch(QString(text))) {
        const auto start = found.capturedStart(), end = found.capturedEnd();
        const bool isWordBroken = found.hasCaptured(1) && found.hasCaptured(2);
        std::fill(text.begin() + start, text.begin() + end + (isWordBroken ? 2 : 0), wordJoiner);
        if (isWordBroken)
            text[start - 1] = brokenWord;
    }
}

/// A blank may seem to stand before an accent amid a word, and on both sides of one that is out of its place.
void closeGaps(QString& text, const PageText& page)
{
    static const QRegularExpression gap(R"((?<=\p{L})(?=\x{2060}* )(?= *\x{2060})[\x{2060} ]+(?=\p{L}))",
                                        QRegularExpression::UseUnicodePropertiesOption);
    std::map<QChar, std::map<int, QRectF>> known;
    const auto boxAt = [&](int position) {
        const auto [boxes, isNew] = known.try_emplace(page.text()[position].toCaseFolded());
        if (isNew)
            boxes->second = page.boxesOf(boxes->first);
        return boxes->second[position];
    };
    // To look takes its time, and only Polish pages were seen to have blanks before accents amid a word.
    const bool isPolish = page.text().contains(u'˛');
    for (const auto& found : gap.globalMatch(QString(text))) {
        const bool isAccentFirst = found.captured().size() == 2 && found.captured().back() == wordJoiner;
        if (isAccentFirst && !isPolish)
            continue;
        const int start = int(found.capturedStart()), end = int(found.capturedEnd());
        const QRectF before = boxAt(start - 1), after = boxAt(end);
        if (!before.isNull() && !after.isNull()
            && after.left() - before.right() < std::min(before.height(), after.height()) / 3)
            std::fill(text.begin() + start, text.begin() + end, wordJoiner);
    }
}

/// Whose fonts are seldom in the file. Qt Pdf then reads megabytes anew each time that it looks for a letter.
bool isEastAsian(QChar character)
{
    const QChar::Script script = character.script();
    return script == QChar::Script_Han || script == QChar::Script_Hiragana || script == QChar::Script_Katakana
           || script == QChar::Script_Hangul;
}

} // namespace

QString withAccentsOnLetters(const PageText& page)
{
    QString text = page.text();
    Pairs pairs;
    bool isAccentedLanguage = false;
    for (qsizetype at = 0; at < text.size(); ++at) {
        if (const Accent* accent = accentFor(text[at])) {
            pairs.emplace(at, std::nullopt);
            isAccentedLanguage |= !accent->isAlsoSign;
        }
    }
    if (pairs.empty())
        return text;

    // Old printer drivers draw a line's accents in another order than its letters.
    std::set<QChar> misplaced;
    for (auto& [accent, letter] : pairs) {
        letter = letterBeside(text, accent, isAccentedLanguage);
        if (!letter && !accentFor(text[accent])->isAlsoSign)
            misplaced.insert(text[accent]);
    }
    if (std::ranges::any_of(text, isEastAsian))
        misplaced.clear();
    if (!misplaced.empty())
        pairByPlace(pairs, page, misplaced);

    for (const auto& [accent, letter] : pairs) {
        if (letter) {
            text[*letter] = withMark(text[*letter], accentFor(text[accent])->mark);
            text[accent] = wordJoiner;
        }
    }
    if (!misplaced.empty())
        joinLines(text);
    closeGaps(text, page);
    return text;
}

} // namespace formats
