#include "formats/pdf/letters/Accents.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/PageLines.h"
#include "formats/pdf/letters/UprightLetters.h"
#include "formats/text/VisibleRuns.h"

#include <QHash>

#include <algorithm>

namespace formats {
namespace {

/// Whether the mark there is one of a formula.
bool isMarkOfFormula(const PageLetters& page, int at)
{
    const QChar mark = page.text[at];
    const int font = page.letters[at].font;
    return (mark >= u'\u20D0' && mark <= u'\u20FF')
           || (isDiacritic(mark.unicode()) && font >= 0
               && (isBitmapFont(page.fonts[font]) || page.fonts[font].contains("Math"))); // or a browser's
}

/// And none that stands by itself, for which Unicode has it on a blank that doesn't break.
bool isMarkOfWord(const PageLetters& page, int at)
{
    return isDiacritic(page.text[at].unicode()) && !isMarkOfFormula(page, at)
           && (at == 0 || page.text[at - 1] != QChar::Nbsp);
}

/// What the accent at `at` would be above a letter; empty for any other character.
QString marksAt(const PageLetters& page, int at)
{
    static const QHash<QChar, QChar> others{{u'`', u'\u0300'}, {u'^', u'\u0302'}, {u'ˆ', u'\u0302'},
                                            {u'~', u'\u0303'}, {u'ˉ', u'\u0304'}, {u'ˇ', u'\u030C'},
                                            {u'◯', u'\u20DD'}};
    const QChar accent = page.text[at];
    if (accent.decompositionTag() != QChar::NoDecomposition) {
        const QString parts = QString(accent).normalized(QString::NormalizationForm_KD);
        if (parts.size() > 1 && parts.front() == u' ')
            return parts.sliced(1);
    }
    if (isMarkOfFormula(page, at) || isMarkOfWord(page, at))
        return accent;
    return others.contains(accent) ? QString(others[accent]) : QString();
}

/// What TeX's accents are below a letter, as in "ḥ" and "ṯ"; null for any other character.
QChar markBelow(QChar accent)
{
    static const QHash<QChar, QChar> marks{{u'.', u'\u0323'}, {u'¨', u'\u0324'}, {u'˚', u'\u0325'},
                                           {u',', u'\u0326'}, {u'ˆ', u'\u032D'}, {u'˘', u'\u032E'},
                                           {u'˜', u'\u0330'}, {u'¯', u'\u0331'}, {u'ˉ', u'\u0331'}};
    return marks.value(accent);
}

bool canHaveAccent(const PageLetters& page, int at)
{
    const QChar character = page.text[at];
    return (character.isLetterOrNumber() || character.category() == QChar::Symbol_Math)
           && marksAt(page, at).isEmpty();
}

/// Whether a sign stands close beside another, as in "/˜ada" and "2ˆn". Accents are listed between commas.
bool isInWord(const QString& text, int sign)
{
    const auto isClose = [&](int at) {
        return at >= 0 && at < text.size() && isVisible(text[at]) && text[at] != u',';
    };
    return isClose(sign - 1) || isClose(sign + 1);
}

/// What an accent stands over, wherever the file has it; -1 if there is nothing.
int letterUnder(const PageLetters& page, int accent)
{
    constexpr int reach = 200; // old printer drivers draw a line's accents after its letters
    const double overhang = isTypewritten(page, accent) ? 0 : 0.1; // of slanted letters
    const Letter& mark = page.letters[accent];
    // Only a word's own mark tells that it belongs below its letter.
    const double least = isMarkOfWord(page, accent) ? -0.55 : -0.1;
    // A glyph without width is drawn before its place.
    const double middle = mark.box.width() > 0 ? mark.box.center().x() : mark.box.left() - 0.25 * mark.size;
    for (int step = 2; step < 2 * reach; ++step) {
        const int at = accent + (step % 2 == 0 ? step / 2 : -(step / 2));
        if (at < 0 || at >= page.text.size() || !canHaveAccent(page, at))
            continue;
        const Letter& letter = page.letters[at];
        const double rise = (letter.foot - mark.foot) / std::max(letter.size, mark.size);
        if (letter.box.left() < middle && middle < letter.box.right() + overhang * mark.size
            && std::abs(rise) < 0.9)
            return rise > least && rise < 0.55 ? at : -1; // or it stands below its letter
    }
    return -1;
}

/// What an accent stands below, which TeX draws before it; -1 if there is nothing.
int letterAbove(const PageLetters& page, int accent)
{
    constexpr int reach = 10;
    constexpr double lean = 0.3; // it is moved along with the slant of its letter
    const Letter& mark = page.letters[accent];
    const double middle = mark.box.center().x();
    for (int at = accent - 1; at >= std::max(accent - reach, 0); --at) {
        const Letter& letter = page.letters[at];
        const double drop = mark.foot - letter.foot;
        // As below "max".
        const bool isOfIndex = mark.size < 0.9 * letter.size && drop > 0.5 * letter.size;
        if (page.text[at].isLetter() && !isOfIndex && drop > 0.1 * letter.size && drop < 0.9 * letter.size
            && middle > letter.box.left() - lean * drop && middle < letter.box.right())
            return at;
    }
    return -1;
}

/// Whether these are the breathing and accent of a Greek capital, which stand before it: "῞Ο" is "Ὅ".
bool precedeCapital(const PageLetters& page, int accent, const QString& marks)
{
    const int at = accent + 1;
    if (at >= page.text.size() || !page.text[at].isUpper() || page.text[at].script() != QChar::Script_Greek)
        return false;
    const Letter &mark = page.letters[accent], &letter = page.letters[at];
    return (page.text[at] + marks).normalized(QString::NormalizationForm_C).size() == 1
           && std::abs(letter.box.left() - mark.box.right()) < leastBlank * letter.size;
}

/// In words, marks stand behind their letters, unless an office program draws them after the line. -1 if
/// there is none, or if it takes room of its own, as what fonts of Malayalam have under such names.
int letterBefore(const PageLetters& page, int accent)
{
    int at = accent - 1;
    while (at >= 0 && page.text[at] == wordJoiner) // another accent of it
        --at;
    if (at < 0 || !page.text[at].isLetter() || !isMarkOfWord(page, accent))
        return -1;
    // In a typewriter's font, it may be said to stand in the place of the next letter.
    const double middle = page.letters[accent].box.center().x();
    const auto isAtLetter = [&](int place) {
        const Letter& letter = page.letters[place];
        const double overhang = 0.1 * letter.size;
        return letter.box.left() - overhang < middle && middle < letter.box.right() + overhang;
    };
    const bool isAtNext = accent + 1 < page.text.size() && isAtLetter(accent + 1);
    return isAtLetter(at) || isAtNext ? at : -1;
}

/// What a mark below the letter at `at` adds to it. Dots only stress Chinese words, and ordinals are
/// underlined, as in "1ª". Latvian letters are named after a cedilla, though theirs looks like a comma.
QString addedBelow(const PageLetters& page, int at, QChar mark)
{
    constexpr QChar comma(0x0326), cedilla(0x0327);
    int before = at - 1;
    while (before >= 0 && page.letters[before].box.isNull())
        --before;
    const bool isRaised = before >= 0 && isRaisedBeside(page.letters[at], page.letters[before]);
    if (isRaised || fillsSquare(page.text[at].unicode()))
        return {};
    return mark == comma && QStringView(u"GKLNRgklnr").contains(page.text[at]) ? cedilla : mark;
}

/// The letter that the accent at `accent` belongs to, and what it puts on that; -1 if there is none.
std::pair<int, QString> accentedLetter(const PageLetters& page, int accent)
{
    const QChar below = markBelow(page.text[accent]);
    if (const int at = below.isNull() ? -1 : letterAbove(page, accent); at >= 0)
        return {at, addedBelow(page, at, below)};
    const QString marks = marksAt(page, accent);
    if (marks.isEmpty())
        return {-1, {}};
    if (precedeCapital(page, accent, marks))
        return {accent + 1, marks};
    const int before = letterBefore(page, accent);
    return {before >= 0 ? before : letterUnder(page, accent), marks};
}

/// Writes them and their letter as one character, if there is one.
void addMarks(PageLetters& page, int at, const QString& marks)
{
    const auto spelled = page.spelling.find(at);
    QString letter = spelled == page.spelling.end() ? QString(page.text[at]) : spelled->second;
    letter.replace(u'ı', u'i').replace(u'ȷ', u'j');
    letter = (letter + marks).normalized(QString::NormalizationForm_C);
    letter.replace("c\u20DD", "©").replace("R\u20DD", "®");
    page.text[at] = letter.front();
    page.spelling.erase(at);
    if (letter.size() > 1)
        page.spelling.emplace(at, letter);
}

} // namespace

bool isTypewritten(const PageLetters& page, int sign)
{
    constexpr int reach = 200, fewest = 3;
    const auto widthOf = [](const Letter& letter) {
        return turnedUpright(letter.box, letter.turns).width() / letter.size;
    };
    int count = 0;
    for (int at = std::max(sign - reach, 0); at < std::min(sign + reach, int(page.text.size())); ++at) {
        const Letter& letter = page.letters[at];
        if (letter.font != page.letters[sign].font || letter.box.isNull() || !page.text[at].isLetter())
            continue;
        if (std::abs(widthOf(letter) - widthOf(page.letters[sign])) > 0.01)
            return false;
        ++count;
    }
    return count >= fewest;
}

void joinAccents(PageLetters& page)
{
    constexpr QChar arrow(0x20D7);
    QString& text = page.text;
    for (int accent = 0; accent < text.size(); ++accent) {
        const QRectF box = page.letters[accent].box;
        if (box.isNull())
            continue;
        const auto [at, marks] = accentedLetter(page, accent);
        if (at < 0) {
            const auto sign = QStringView(u"ˆ˜").indexOf(text[accent]);
            if (sign >= 0 && (isInWord(page.text, accent) || isTypewritten(page, accent)))
                text[accent] = QStringView(u"^~")[sign];
            continue;
        }
        addMarks(page, at, marks);
        QRectF& whole = page.letters[at].box;
        whole.setTop(std::min(whole.top(), box.top()));
        if (at > accent && box.center().x() < whole.left())
            whole.setLeft(box.left());
        int end = accent + 1;
        while (text[accent] == arrow && end < text.size() && text[end] == arrow)
            ++end; // a long one is drawn in pieces
        std::fill(text.begin() + accent, text.begin() + end, wordJoiner);
        std::fill(page.letters.begin() + accent, page.letters.begin() + end, Letter());
        for (const int beside : {accent - 1, end}) {
            if (beside >= 0 && beside < text.size() && text[beside] == u' ')
                text[beside] = wordJoiner;
        }
    }
}

} // namespace formats
