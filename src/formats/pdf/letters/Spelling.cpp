#include "formats/pdf/letters/Spelling.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/PageLines.h"
#include "formats/pdf/letters/Accents.h"
#include "formats/pdf/letters/UprightLetters.h"
#include "formats/text/SignRow.h"
#include "formats/text/VisibleRuns.h"

#include <QHash>
#include <QRegularExpression>

#include <algorithm>

namespace formats {
namespace {

constexpr QChar zeroWidthSpace(0x200B);

/// What TeX's fonts for text have under codes that say nothing. Those for formulas have other signs there, so
/// it counts where such a letter stands.
struct TexLetter
{
    enum class Place { InWord, BeforeWord, AfterWord, BetweenWords, WideBetweenWords, BeforeItem };

    std::array<char16_t, 2> codes; ///< in its older and newer fonts
    QChar letter;
    Place place;
};

using Place = TexLetter::Place;

constexpr TexLetter texLetters[] = {
    {{0x0B, 0x1B}, u'ﬀ', Place::InWord},       {{0x0C, 0x1C}, u'ﬁ', Place::InWord},
    {{0x0D, 0x1D}, u'ﬂ', Place::InWord},       {{0x0E, 0x1E}, u'ﬃ', Place::InWord},
    {{0x0F, 0x1F}, u'ﬄ', Place::InWord},       {{0x10, 0x10}, u'“', Place::BeforeWord},
    {{0x12, 0x12}, u'„', Place::BeforeWord},   {{0x13, 0x13}, u'«', Place::BeforeWord},
    {{0x11, 0x11}, u'”', Place::AfterWord},    {{0x14, 0x14}, u'»', Place::AfterWord},
    {{0x15, 0x15}, u'–', Place::BetweenWords}, {{0x16, 0x16}, u'—', Place::WideBetweenWords},
    {{0x88, 0x88}, u'•', Place::BeforeItem}};

/// Whether a letter of a bitmap font is as narrow as "–": "λ" and "≥" have the same code in others.
bool isNarrow(const PageLetters& page, int at)
{
    const Letter& letter = page.letters[at];
    const auto sizeBeside = [&](int step) {
        constexpr int reach = 20;
        for (int beside = at + step; std::abs(beside - at) < reach; beside += step) {
            if (beside >= 0 && beside < page.text.size() && page.text[beside].isLetterOrNumber())
                return page.letters[beside].size;
        }
        return 0.0;
    };
    // A font of few signs doesn't tell how large it is.
    const double size = std::min(letter.size, std::max(sizeBeside(-1), sizeBeside(1)));
    return letter.font >= 0 && isBitmapFont(page.fonts[letter.font]) && letter.box.width() < 0.55 * size;
}

/// Whether a letter stands behind a blank that is as wide as the gap between two columns.
bool isBehindGap(const PageLetters& page, int at)
{
    constexpr double leastGap = 2;
    const Letter& letter = page.letters[at];
    return at > 1 && !page.letters[at - 2].box.isNull()
           && letter.box.left() - page.letters[at - 2].box.right() > leastGap * letter.size;
}

bool isAtPlace(Place place, const QString& text, int at, const PageLetters& page)
{
    const auto characterAt = [&](int index) {
        return index >= 0 && index < text.size() ? text[index] : QChar(u' ');
    };
    const QChar before = characterAt(at - 1), after = characterAt(at + 1);
    const bool followsWord = before.isLetterOrNumber() || before.isPunct();
    const bool precedesWord = after.isLetterOrNumber() || after.isPunct();
    switch (place) {
    case Place::InWord:
        return before.isLower() || (after.isLower() && (before.isLetter() || characterAt(at + 2).isLower()));
    case Place::BeforeWord:
        return precedesWord && !before.isLetterOrNumber();
    case Place::AfterWord:
        return followsWord && !after.isLetterOrNumber();
    case Place::BetweenWords:
        return (followsWord && precedesWord) || isNarrow(page, at);
    case Place::WideBetweenWords:
        return page.letters[at].box.width() > 0.8 * page.letters[at].size;
    case Place::BeforeItem:
        return (at == 0 || before == u'\n' || isBehindGap(page, at)) && after.isSpace();
    }
    return false;
}

/// Null if the code at `at` stands for no letter that is known.
QChar texLetterAt(const QString& text, int at, const PageLetters& page)
{
    for (const auto& [codes, character, place] : texLetters) {
        if (std::ranges::find(codes, text[at].unicode()) != codes.end() && isAtPlace(place, text, at, page))
            return character;
    }
    return {};
}

/// What some fonts have codes of their own for, which is all that older versions of XeTeX and some office
/// programs tell; or else empty.
QString ligatureAt(const PageLetters& page, int at)
{
    static const struct
    {
        QString font;
        int first;
        QStringList ligatures;
    } rows[] = {{"LinLibertine", 0xE030, {"fb", "",   "ffh", "ffj", "ffk", "fft", "fh", "fj", "fk",
                                          "ft", "ck", "ch",  "tt",  "ct",  "ſi",  "ſſ", "",   "",
                                          "",   "ſl", "ſſi", "ſs",  "æ",   "ſh",  "Qu", "Th", "tz"}},
                {"Quicksand", 0xE023, {"ff", "ffi", "", "ffl"}}};
    const int font = page.letters[at].font;
    for (const auto& row : rows) {
        if (font >= 0 && page.fonts[font].startsWith(row.font))
            return row.ligatures.value(page.text[at].unicode() - row.first);
    }
    return {};
}

bool isReadable(const QString& letters)
{
    return !letters.trimmed().isEmpty() && std::ranges::all_of(letters.toUcs4(), [](uint each) {
        return QChar::isPrint(each) && each != QChar::ReplacementCharacter;
    });
}

/// Whether a character only stands in for what poppler reads. Of some, Qt Pdf knows but 16 bits, and of
/// Hebrew, Arabic or Hindi it may take the code for a letter's. Some ligatures pass for a capital:
/// "diUerent".
bool isStandIn(QChar character, const QString& printed)
{
    if (character == brokenWord)
        return printed != u"-" && printed != u"\u00AD" && printed != u"‐";
    const char16_t own = character.unicode(), other = printed.front().unicode();
    const bool isCode =
        isPoint(other) || isIndic(other) || (isLeftward(other) && !isLeftward(own) && !isPoint(own));
    const bool isLigature =
        printed.size() > 1 && std::ranges::all_of(printed, [](QChar each) { return each.isLower(); });
    return isCode || isMistakenFor(own, other) || (isLigature && character.isUpper()) || character == u' '
           || character.category() == QChar::Other_Control || character.category() == QChar::Other_PrivateUse
           || character == zeroWidthSpace || character == QChar::ReplacementCharacter
           || (printed.size() == 2 && printed.front().isHighSurrogate()
               && character == QChar(char16_t(QChar::surrogateToUcs4(printed[0], printed[1]))));
}

/// Qt Pdf takes the codes of some TrueType fonts for those that Macs once had, whatever their file says.
bool isOfOldMacs(QChar character, char32_t code)
{
    constexpr char32_t first = 0x80;
    constexpr QStringView letters =
        u"ÄÅÇÉÑÖÜáàâäãåçéèêëíìîïñóòôöõúùûü†°¢£§•¶ß®©™´¨≠ÆØ∞±≤≥¥µ∂∑∏π∫ªºΩæø"
        u"¿¡¬√ƒ≈∆«»…\u00A0ÀÃÕŒœ–—“”‘’÷◊ÿŸ⁄€‹›ﬁﬂ‡·‚„‰ÂÊÁËÈÍÎÏÌÓÔ\uF8FFÒÚÛÙıˆ˜¯˘˙˚¸˝˛ˇ";
    return code >= first && code < first + letters.size() && letters[code - first] == character;
}

/// Some files have the letters of formulas that Unicode had before the others under codes in the gaps these
/// left.
QString assignedLetter(char32_t code)
{
    constexpr char32_t missingH = U'𝑔' + 1;
    if (code == missingH)
        return "h";
    for (const Alphabet& each : {scriptLetters, frakturLetters, doubleStruckLetters}) {
        if (code >= each.capitals && code < each.smallLetters)
            return each.letterFor(QChar(char16_t(u'A' + code - each.capitals)));
        if (code >= each.smallLetters && code < each.smallLetters + 26)
            return each.letterFor(QChar(char16_t(u'a' + code - each.smallLetters)));
    }
    return QString::fromUcs4(&code, 1);
}

/// As one character, if there is one for them. A letter of a formula is the plain one.
QString joined(const QString& letters)
{
    if (letters.size() == 2 && letters.front().isHighSurrogate()) {
        const char32_t code = QChar::surrogateToUcs4(letters[0], letters[1]);
        const QString plain = QChar::decomposition(code);
        return plain.size() == 1 ? plain : assignedLetter(code);
    }
    for (const TexLetter& each : texLetters) {
        if (QString(each.letter).normalized(QString::NormalizationForm_KD) == letters)
            return each.letter;
    }
    return letters;
}

/// What follows the first character of a line; null for any other.
QChar behindFirst(const QString& text, int at)
{
    return (at == 0 || text[at - 1] == u'\n') && at + 1 < text.size() ? text[at + 1] : QChar();
}

/// Whether a sign often stands right behind a word or a number.
bool standsClose(QChar sign)
{
    const QChar::Category kind = sign.category();
    return (kind >= QChar::Punctuation_Dash && kind <= QChar::Punctuation_FinalQuote)
           || QStringView(u",./'").contains(sign);
}

constexpr QChar unknown = SignRow::unknown;
constexpr QChar slash(0x0338), foot(u'↦'); ///< of "≠" and of "↦": the rest comes after it

constexpr SignRow signRows[] = {
    // The names of glyphs in older fonts: "ȷ", the Serbian forms of letters, those of Thai ones and of their
    // marks that make room for others, digits, small capitals, and the parts of tall brackets. These codes
    // mean
    // the same in every font.
    {u"", 0xF6BE, u"ȷ"},
    {u"", 0xF6C4, u"гбдпт"},
    {u"", 0xF700, u"\u0E10\u0E34\u0E35\u0E36\u0E37"},
    {u"", 0xF705, u"\u0E48\u0E49\u0E4A\u0E4B\u0E4C\u0E48\u0E49\u0E4A\u0E4B\u0E4C\u0E0D"},
    {u"", 0xF710, u"\u0E31\u0E4D\u0E47\u0E48\u0E49\u0E4A\u0E4B\u0E4C\u0E38\u0E39\u0E3A"},
    {u"", 0xF730, u"0123456789"},
    {u"", 0xF761, u"abcdefghijklmnopqrstuvwxyz"},
    {u"", 0xF8E5, u"‾⏐⎯®©™⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪⎮⎞⎟⎠⎤⎥⎦⎫⎬⎭"},
    // TeX's formulas. These have names that Qt Pdf doesn't know, and so it tells their codes.
    {u"CMMI", 0x0F, u"ϵ", u"LMMathItalic"},
    {u"CMMI", u'$', u"ϖϱ��↼↽⇀⇁", u"LMMathItalic"},
    {u"CMMI", u'?', u"⋆", u"LMMathItalic"},
    {u"CMMI", u'[', u"♭♮♯⌣⌢ℓ", u"LMMathItalic"},
    {u"CMMI", u'~', u"\u20D7", u"LMMathItalic"},
    {u"CMSY", 0x05, u"⋄���⊖⊗⊘⊙◯", u"LMMathSymbols"},
    {u"CMSY", 0x10, u"≍�����⪯⪰����≪≫�≻", u"LMMathSymbols"},
    {u"CMSY", u'!', u"→↑↓↔↗↘≃⇐⇒⇑⇓⇔↖↙∝′∞∈∋△▽\u0338↦∀∃¬∅ℜℑ⊤⊥ℵ", u"LMMathSymbols"},
    {u"CMSY", u']', u"⊎��⊢⊣⌊⌋⌈⌉{}⟨⟩|∥↕⇕\\≀√⨿∇∫⊔⊓⊑⊒§†‡", u"LMMathSymbols"},
    {u"LMMathSymbols", u'¦', u"⊤"}, // by some versions of Ghostscript
    {u"MSAM", 0x01, u"⊞⊠□■·◊⧫↻↺⇌⇋⊟⊩⊪⊨↠↞⇇⇉⇈⇊↾⇂↿⇃↣↢⇆⇄↰↱", u"msam"},
    {u"MSAM", u' ', u"⇝↭↫↬≗≿≳⪆⊸∴∵≑≜≾≲⪅⪕⪖⋞⋟≼≦⩽≶‵�≓≒≽≧⩾≷⊏⊐⊳⊲⊵⊴★≬▼▶◀⇢⇠△▲▽", u"msam"},
    {u"MSAM", u'P', u"≖⋚⋛⪋⪌¥⇛⇚✓⊻⊼⩞∠∡∢∝⌣⌢⋐⋑⋓⋒⋏⋎⋋⋌⫅⫆≏≎⋘⋙⌜⌝®Ⓢ⋔∔∽⋍⌞⌟✠∁⊺⊚⊛⊝", u"msam"},
    {u"MSBM", 0x01, u"≩≰≱≮≯⊀⊁≨≩≰≱⪇⪈⋠⋡⋨⋩⋦⋧��⪵⪶⪹⪺⪉⪊≁≇", u"msbm"},
    {u"MSBM", u'(', u"⊊⊋⊈⊉∦∤∤∦⊬⊮⊭⊯⋭⋬⋪⋫↚↛⇍⇏⇎↮⋇∅∄", u"msbm"},
    {u"MSBM", u'[', u"ˆˆ˜˜"}, // over several letters
    {u"MSBM", u'`', u"Ⅎ⅁����℧ð≂ℶℷℸ⋖⋗⋉⋊∣∥∖∼≈≊⪸⪷↶↷ϝϰkℏℏ϶", u"msbm"},
    {u"AdvPi1", u'4', u"><"},
    {u"ArevSans", 0xEBC1, u"ABCDEFGHIJKLMNOPQRSTUVWXYZ������abcdefghijklmnopqrstuvwxyz"},
    {u"ArevSans", u'ƒ', u"f"},
    {u"ArevSans", 0xEF13, u"ΓΔΕΖΗΘΙΚΛΜΝΞΟΠΡ�ΣΤΥΦΧΨΩ"},
    {u"TeX-fey", u'e', u"€"},
    {u"MathCalligraphy", 0xE22D, u"ABCDEFGHIJKLMNOPQRSTUVWXYZ"},
    {u"txsyc", u',', u"≠≭≢≁≉⊄⊅��������≄∉∌��⋢⋣≔≕", u"pxsyc"},
    {u"txmi", 0x0F, u"ϵ", u"pxmi"},
    {u"txbmi", 0x0F, u"ϵ", u"pxbmi"},
    {u"CMEX", 0x01, u")[]⌊⌋⌈⌉{}⟨⟩|∥/\\()()[]⌊⌋⌈⌉{}⟨⟩/\\()[]⌊⌋⌈⌉{}⟨⟩/\\/\\", u"Extension"},
    {u"CMEX", zeroWidthSpace.unicode(), u"(", u"Extension"}, // whose code is 0
    {u"CMEX", brokenWord.unicode(), u"(", u"Extension"},
    {u"CMEX", u'D', u"⟨⟩⨆⨆∮∮⨀⨀⨁⨁⨂⨂∑∏∫⋃⋂⨄⋀⋁∑∏∫⋃⋂⨄⋀⋁", u"Extension"},
    {u"CMEX", u'`', u"∐∐ˆˆˆ˜˜˜[]⌊⌋⌈⌉{}√√√√⎷\u2060\u2060���\u2060\u2060\u2060\u2060", u"Extension"}};

/// Files have the letters of some fonts as plain ones. Null for any other font.
const Alphabet* alphabetOf(const QString& font)
{
    static const QRegularExpression doubleStruck(
        "(?i)MSBM|blackboard|bbold|dsrom|^bbm|^[tp]xsyb|Kp--M-Syb|^HFBRBS|MathDesignSymbolA"),
        script("(?i)CMB?SY|LMMathSymbols|rsfs|EUSM|^[tp]xsys?$|Kp--M-Sy-|^HFBRSY|^MathDesign.*-Symbol-|Math-?"
               "Cal"),
        fraktur("(?i)EUFM|^[tp]xmia$");
    return font.contains(doubleStruck) ? &doubleStruckLetters
           : font.contains(fraktur)    ? &frakturLetters
           : font.contains(script)     ? &scriptLetters
                                       : nullptr;
}

bool hasSymbols(const QString& font)
{
    return font.contains("Symbol");
}

using Rows = std::vector<const SignRow*>;

Rows rowsOf(const QString& font)
{
    Rows rows;
    const auto addIfOf = [&](const SignRow& row) {
        if (font.contains(row.font) || font.contains(row.newerFont))
            rows.push_back(&row);
    };
    std::ranges::for_each(officeSigns, addIfOf);
    std::ranges::for_each(signRows, addIfOf);
    return rows;
}

QChar signIn(const Rows& rows, QChar character)
{
    for (const SignRow* row : rows) {
        if (const QChar sign = row->at(character); sign != unknown)
            return sign;
    }
    return unknown;
}

/// Some versions of Ghostscript name TeX's brackets by what has another code.
QChar misnamedBracket(const Rows& rows, QChar character, quint32 code)
{
    const bool isDoubtful =
        character.category() == QChar::Other_PrivateUse || QStringView(u"¶♢♣").contains(character);
    return isDoubtful && code < 0x80 ? signIn(rows, QChar(char16_t(code))) : unknown;
}

/// Of a character for private use.
QChar privateSign(const PageLetters& page, int at)
{
    const QString& text = page.text;
    QString font = page.letters[at].font < 0 ? QString() : page.fonts[page.letters[at].font];
    if (!font.contains("Wingdings") && !hasSymbols(font)) {
        if (const QChar own = signIn(rowsOf(font), text[at]); own != unknown)
            return own;
        // It may have its place, and so its font, from a neighbour.
        const auto symbols = std::ranges::find_if(page.fonts, hasSymbols);
        font = symbols == page.fonts.end() ? font : *symbols;
    }
    const bool beginsItem = behindFirst(text, at).isSpace();
    // One font of office programs has the signs of both, and any that it lacks is a dot.
    const bool isDingbat = beginsItem && font.startsWith("OpenSymbol");
    const QChar sign = signIn(rowsOf(isDingbat ? "Wingdings" : font), text[at]);
    if (sign != unknown)
        return sign;
    return beginsItem && hasSymbols(font) ? u'•' : text[at];
}

/// Of a sign that is drawn as two; null if there is no such sign.
QChar combined(QChar part, QChar next)
{
    if (part == foot) // a long arrow is drawn as "−→"
        return next == u'→' || next == u'−' ? part : QChar();
    if ((part == u'/' && next == u'∈') || (part == u'∈' && next == u'/'))
        return u'∉';
    const QString sign = (QString(next) + part).normalized(QString::NormalizationForm_C);
    return part == slash && sign.size() == 1 ? sign.front() : QChar();
}

/// A few files name a sign in full, as in "\leftarrow".
bool isInName(const QString& text, const std::vector<Letter>& letters, int at)
{
    const int last = at, font = letters[at].font;
    while (at > 0 && letters[at - 1].font == font && text[at].isLetter())
        --at;
    return at < last && text[at] == u'\\';
}

/// Some fonts have signs in the places of letters, as TeX's have "⟨" in that of "h", or under codes for
/// private use, and many files don't say which. Puts those in that the page shows, as far as the names of its
/// fonts tell.
void nameSigns(PageLetters& page, const std::vector<QString>& printed, const std::vector<quint32>& codes)
{
    std::vector<Rows> fonts;
    std::ranges::transform(page.fonts, std::back_inserter(fonts), rowsOf);
    const QString text = page.text;
    const auto seenAt = [&](int at) { return printed[at].size() == 1 ? printed[at].front() : text[at]; };
    for (int at = 0; at < text.size(); ++at) {
        const int font = page.letters[at].font;
        const bool isRead = isReadable(printed[at]);
        const QChar bracket =
            font < 0 || isRead ? unknown : misnamedBracket(fonts[font], text[at], codes[at]);
        if (bracket != unknown || (text[at].category() == QChar::Other_PrivateUse && !isRead)) {
            page.text[at] = bracket != unknown ? bracket : privateSign(page, at);
            continue;
        }
        const bool isNamed = isRead || (text[at] < u'\x80' && codes[at] != text[at].unicode());
        const bool isPart = printed[at] == slash || printed[at] == foot || printed[at] == wordJoiner;
        const QChar sign = isPart                ? printed[at].front()
                           : font < 0 || isNamed ? unknown
                                                 : signIn(fonts[font], text[at]);
        const QChar part = sign == unknown || isInName(text, page.letters, at) ? page.text[at] : sign;
        const QChar both =
            at + 1 < text.size() ? combined(part == text[at] ? seenAt(at) : part, seenAt(at + 1)) : QChar();
        if (!both.isNull()) {
            page.text[at] = wordJoiner;
            page.text[at + 1] = both;
        } else if (part != slash && part != foot) {
            page.text[at] = part;
            if (sign == wordJoiner) // the rest of a tall root, or a piece of a brace
                page.letters[at] = {};
        }
    }
}

/// Whether it is one such as "𝒮", "𝔽" or "𝔤", whose style tells what it means.
bool isStyled(const QString& letter)
{
    const uint code = letter.size() == 2 ? letter.toUcs4().front() : 0;
    return (code >= scriptLetters.capitals && code < doubleStruckLetters.smallLetters + 26)
           || (code >= doubleStruckLetters.digits && code < doubleStruckLetters.digits + 10);
}

/// Whether TeX's script letter there stands for itself, and not in a name that is set in several.
bool isScriptSign(const PageLetters& page, int at)
{
    const auto isScript = [&](int letter) {
        return letter >= 0 && letter < int(page.letters.size()) && page.text[letter].isUpper()
               && page.letters[letter].font == page.letters[at].font;
    };
    return isScript(at) && !isScript(at - 1) && !isScript(at + 1);
}

/// Else "ℝ", the set of real numbers, would be read as the letter R.
void nameStyledLetters(PageLetters& page, const std::vector<QString>& printed)
{
    std::vector<const Alphabet*> fonts;
    std::ranges::transform(page.fonts, std::back_inserter(fonts), alphabetOf);
    for (int at = 0; at < int(page.letters.size()); ++at) {
        const int font = page.letters[at].font;
        if (isStyled(printed[at]))
            page.spelling[at] = assignedLetter(printed[at].toUcs4().front());
        else if (font >= 0 && fonts[font] && page.text[at].isLetter()
                 && (fonts[font] != &scriptLetters || isScriptSign(page, at)))
            page.spelling.emplace(at, fonts[font]->letterFor(page.text[at]));
    }
}

/// TeX's typewriter has "’" and "‘" for the typed "'" and "`". They stay where they stand around what a line
/// quotes.
void typeQuotes(PageLetters& page, const std::vector<quint32>& codes)
{
    static const QRegularExpression quotation("^( ‘ ’| ‘‘ ’’)+$");
    std::vector<int> places; // in the line
    QString quotes;          // with a blank for what stands between them
    for (int at = 0; at < page.text.size(); ++at) {
        const QChar character = page.text[at];
        const bool isQuote =
            (character == u'’' && codes[at] == u'\'') || (character == u'‘' && codes[at] == u'`');
        if (isQuote && isTypewritten(page, at)) {
            if (places.empty() || places.back() < at - 1)
                quotes += u' ';
            places.push_back(at);
            quotes += character;
        }
        if (character != u'\n' && at + 1 < page.text.size())
            continue;
        for (const int place : places) {
            if (!quotes.contains(quotation))
                page.text[place] = QChar(char16_t(codes[place]));
        }
        places.clear();
        quotes.clear();
    }
}

} // namespace

QString withUsualForms(QString text)
{
    constexpr char16_t fullWidth = 0xFEE0; // from a plain sign to that of the other scripts
    // Unicode doesn't say that these are the same, and fonts draw them alike.
    constexpr QStringView radicals = u"⺒⺓⺠⻄⻅⻆⻉⻋⻑⻓⻔⻘⻙⻚⻛⻜⻝⻢⻣⻤⻥⻦⻧⻨⻩⻪⻫⻬⻭⻮⻯⻰⻱⻲";
    constexpr QStringView letters = u"巳幺民西见角贝车長长门青韦页风飞食马骨鬼鱼鸟卤麦黄黾斉齐歯齿竜龙龜亀";
    // The only letter of formulas that isn't among the rest, and what many fonts call "Δ" and these brackets.
    constexpr QStringView others = u"ℎ∆\u2329\u232A", usualOnes = u"hΔ⟨⟩";
    constexpr QChar hyphenationPoint(0x2027), middleDot(0x30FB);
    for (int at = 0; at < text.size(); ++at) {
        QChar& character = text[at];
        const char16_t code = character.unicode();
        if (character.isHighSurrogate() && at + 1 < text.size() && joined(text.mid(at, 2)).size() == 1) {
            character = joined(text.mid(at, 2)).front();
            text[++at] = wordJoiner;
            continue;
        }
        if (const auto other = others.indexOf(character); other >= 0)
            character = usualOnes[other];
        const bool isMarked = at + 1 < text.size() && isDiacritic(text[at + 1].unicode());
        if (character == QChar::Nbsp && !isMarked)
            character = u' ';
        if (at > 0 && isSizeOf(text[at - 1].unicode(), code))
            character = wordJoiner;
        if (character == hyphenationPoint && at > 0 && fillsSquare(text[at - 1].unicode()))
            character = middleDot;
        const bool isRadical = code >= 0x2E80 && code <= 0x2FDF;
        if (!isRadical && !(code >= 0xFE10 && code <= 0xFE19) && !(code >= 0xFE30 && code <= 0xFE48))
            continue;
        const QString usual = QString(character).normalized(QString::NormalizationForm_KC);
        if (const auto radical = radicals.indexOf(character); radical >= 0)
            character = letters[radical];
        else if (usual.size() == 1)
            character = usual.front() < u'\x7F' ? QChar(usual.front().unicode() + fullWidth) : usual.front();
    }
    return text;
}

bool hasVariables(const QString& font)
{
    static const QRegularExpression names(
        "CMMI|MathItalic|LatinModernMath|Math-Letters|Kp--M-Italic|^HFBRMI|(?i)^r?[tp]xmi$|^New[TP]XMI");
    return font.contains(names);
}

void typeSigns(PageLetters& page, const std::vector<quint32>& codes)
{
    typeQuotes(page, codes);
    // The manuals of Unix's commands have names such as "LS(1)" at both ends of each page's head.
    static const QRegularExpression head(R"(^(\S+\(\d\w*\)) .* \1\r?$)", QRegularExpression::MultilineOption);
    if (page.text.contains(head))
        page.text.replace(u'−', u'-');
}

void closeItalics(PageLetters& page)
{
    constexpr double farthest = 0.23, farthestOfFormulas = 0.26, usual = 0.18; // in sizes of the type
    // Bitmap fonts have no names.
    static const QRegularExpression slanted(R"((?i)^$|ital|obli|slant|-it$|^(cm|sf|ec)(bx)?(ti|sl|bi|itt))"),
        typewriter(R"((?i)mono|tt\d|cour)");
    std::vector<bool> areSlanted, areTypewriters, areOfFormulas;
    for (const QString& font : page.fonts) {
        areSlanted.push_back(font.contains(slanted));
        areTypewriters.push_back(font.contains(typewriter));
        areOfFormulas.push_back(hasVariables(font) || alphabetOf(font) == &scriptLetters);
    }
    int last = -1;
    for (int at = 0; at < int(page.letters.size()); ++at) {
        Letter& next = page.letters[at];
        if (next.box.isNull())
            continue;
        const int before = std::exchange(last, at);
        const int font = before < 0 || at - before > 2 ? -1 : page.letters[before].font;
        if (font < 0 || !(areOfFormulas[font] || (areSlanted[font] && next.font != font)))
            continue;
        const QChar character = page.text[before];
        const bool leansFar = !areTypewriters[font] && QStringView(u"fVWY").contains(character);
        const bool leans = (character.isLetterOrNumber() && standsClose(page.text[at]))
                           || (areOfFormulas[font] && QStringView(u"FHJKMNPTU").contains(character));
        const double widest = leansFar ? (areOfFormulas[font] ? farthestOfFormulas : farthest)
                              : leans  ? usual
                                       : 0;
        Letter& letter = page.letters[before];
        const double gap = next.box.left() - letter.box.right();
        if (gap <= 0 || gap > widest * letter.size)
            continue;
        if (standsClose(page.text[at])) // a typewriter's letters must stay equally wide
            next.box.setLeft(letter.box.right());
        else
            letter.box.setRight(next.box.left());
        if (page.text[at - 1] == u' ')
            page.text[at - 1] = wordJoiner;
    }
}

void correctSpelling(PageLetters& page, const std::vector<QString>& printed,
                     const std::vector<quint32>& codes)
{
    nameSigns(page, printed, codes);
    const QString text = page.text;
    for (int at = 0; at < int(printed.size()); ++at) {
        if (page.letters[at].box.isNull())
            continue;
        QString letters;
        // The bullets of office programs' sign fonts have the name of "§", which stands before numbers.
        if (isReadable(printed[at]) && (isStandIn(text[at], printed[at]) || isOfOldMacs(text[at], codes[at])))
            letters =
                printed[at] == u"§" && behindFirst(text, at).isLetter() ? QString(u'▪') : joined(printed[at]);
        else if (const QString ligature = ligatureAt(page, at); !ligature.isEmpty())
            letters = ligature;
        else if (text[at].category() != QChar::Other_Control)
            continue;
        else if (const QChar letter = texLetterAt(text, at, page); !letter.isNull())
            letters = letter;
        // Whoever looks at a single character finds the right one, or at least its first letter.
        page.text[at] = letters.isEmpty() ? zeroWidthSpace : letters.front();
        if (letters.size() > 1)
            page.spelling.emplace(at, letters);
    }
    nameStyledLetters(page, printed);
}

} // namespace formats
