#include "formats/pdf/PdfText.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/formulas/FormulaSigns.h"
#include "formats/pdf/letters/Spelling.h"
#include "formats/pdf/letters/UprightLetters.h"
#include "formats/text/Script.h"
#include "formats/text/SectionTextBuilder.h"
#include "formats/text/VisibleRuns.h"

#include <QRegularExpression>
#include <QSet>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <span>

namespace formats {
namespace {

using Kind = PageLine::Kind;

bool isKorean(QChar letter)
{
    return letter.script() == QChar::Script_Hangul;
}

/// Blanks take the place of the dots that lead from an entry of printed contents to its page.
QString withoutLeaders(QString characters)
{
    // Dots that lead to no page, as in a form, are looked at once and then skipped.
    static const QRegularExpression leaders(
        R"((?: ?(?:\. ){2,}+| ?\.{5,}+)(?: ?\.)*+(*SKIP) ?(?=(?:\p{Nd}[\p{Nd} ,–-]*+|[ivxlc]+)\W*$))",
        QRegularExpression::MultilineOption);
    for (const auto& found : leaders.globalMatch(QString(characters)))
        std::fill(characters.begin() + found.capturedStart(), characters.begin() + found.capturedEnd(), u' ');
    return characters;
}

/// TeX prints a formula's sign for the stars before a note or a pointer: "∗p < .05".
QString withTypedStars(QString characters)
{
    static const QRegularExpression stars(R"((?<![^\s(])∗+(?=\w))",
                                          QRegularExpression::UseUnicodePropertiesOption);
    for (const auto& found : stars.globalMatch(QString(characters)))
        std::fill(characters.begin() + found.capturedStart(), characters.begin() + found.capturedEnd(), u'*');
    return characters;
}

/// Nothing if Unicode can't raise or lower all of it.
std::optional<QString> lifted(QStringView text, Script::Height height)
{
    // As in the degrees that TeX writes, and between the numbers of notes.
    constexpr QStringView others = u"xT*∗◦∘,;′", high = u"ˣᵀ**°°,;′";
    static const QRegularExpression unclear( // as the power of a convolution, and words below "max"
        R"([*∗][\p{L}\d]|\p{L}{2} +\p{L})");
    const bool isRaised = height == Script::Height::Raised;
    if (isRaised && text == Script::degree)
        return "°";
    if (text.contains(unclear))
        return std::nullopt;
    QString result;
    for (const QChar character : text) {
        const auto at = isRaised ? others.indexOf(character) : -1;
        const QChar other = at < 0 ? Script::lifted(character, height) : high[at];
        if (other.isNull() && isVisible(character))
            return std::nullopt;
        result += other.isNull() ? character : other;
    }
    return result;
}

/// With a sign in place of all that stands in brackets, which hold it together.
QString withoutEnclosed(QString formula)
{
    static const QRegularExpression enclosed(R"([(\[{][^()\[\]{}]*[)\]}])"), absolute(R"(\|[^|]+\|)");
    for (qsizetype before = 0; before != formula.size();) {
        before = formula.size();
        formula.replace(enclosed, "□");
    }
    return formula.replace(absolute, "□");
}

/// What stands between the parts of a word that are parted behind `hyphen`. It goes on at `next` in `text`.
QString hyphenAt(const PageLetters& letters, int hyphen, const QString& text, int next,
                 const PageContext& context)
{
    if (hyphen > 0 && letters.text[hyphen - 1] == u'_') // in a program's name: "SIZE_T_-MAX"
        return {};
    const QString rest = wordAfter(text, next);
    // "GNU/-Linux" is one word, but in German, a word may be left out there: "Suche/-behebung".
    static const QRegularExpression leftOut(R"(/-\p{Ll})");
    if (hyphen > 0 && letters.text[hyphen - 1] == u'/' && !context.elsewhere.contains(leftOut))
        return {};
    const QStringView after = QStringView(text).sliced(next);
    static const QRegularExpression german(R"(^als\s+auch\b)"); // "sowohl Vor- als auch Nachteile"
    if (after.contains(german))
        return "- ";
    // "c'est-à-dire", "chef-d'œuvre", "Stratford-upon-Avon"
    static const QRegularExpression smallWord("^((à|t|de|en|lès|sur|upon)-|d['’])");
    if (after.contains(smallWord))
        return "-";
    const QString start = wordBefore(letters.text, hyphen);
    const bool isRepeated = letters.text.first(hyphen).endsWith(rest + u'-' + start); // "day-to-day"
    const bool isOwn = isRepeated || letters.ownHyphens.contains(hyphen);
    const QString between =
        hyphenBetween(start, rest, isOwn ? start + u'-' + rest : context.elsewhere, context.breaksWords);
    const bool isWithin = after.sliced(rest.size()).startsWith(u'-'); // "well-to-do"
    return isWithin ? between.left(1) : between;
}

/// A line of a paragraph ends at `end` in `text`, and the next one begins at `start` in `next`, which is the
/// text of another page if it stands overleaf.
struct LineBreak
{
    const QString& text;
    int end;
    const QString& next;
    int start;

    /// Whether there is no blank: in an address or a program's name, at a dash, in scripts that have none
    /// between words, and in a Korean word that the title also has `elsewhere`. `before` is what was read.
    bool isWithoutBlank(QStringView before, const QString& elsewhere) const
    {
        const QChar last = text[end - 1], first = next[start];
        const auto isChinese = [](QChar letter) { return fillsSquare(letter.unicode()); }; // or Japanese
        const auto isThai = [](QChar letter) { return letter >= u'\u0E00' && letter < u'\u0E80'; };
        const bool endsWithBlank = end < text.size() && text[end] == u' ';
        static const QRegularExpression address(R"([^\s/]/+$)"), typedDash(R"((\p{L}-|[,.;:?!])-$)");
        const QStringView ending = QStringView(text).first(end).last(std::min(end, 3));
        const bool isInAddress = last == u'/' && first.isLetterOrNumber() && address.match(ending).hasMatch();
        const bool isAtDash = (end > 1 && isTightDash(last, text[end - 2]))
                              || typedDash.match(ending).hasMatch()
                              || (start + 1 < next.size() && isTightDash(first, next[start + 1]));
        constexpr int stem = 2; // what may follow changes with the sentence
        const bool isInKoreanWord =
            isKorean(last) && isKorean(first) && !endsWithBlank
            && elsewhere.contains(wordBefore(text, end) + wordAfter(next, start).left(stem));
        return isChinese(last) || isChinese(first) || isInAddress || isAtDash || isInKoreanWord
               || isWithinName(ending) || goesOnInAddress(before, QStringView(next).sliced(start))
               || (isThai(last) && isThai(first) && !endsWithBlank);
    }

private:
    /// Whether a dash at a line's end or start has no blanks, as the character `beside` it tells:
    /// "1914–1918". Other languages have one on one side: "Ana —dijo— y".
    bool isTightDash(QChar dash, QChar beside) const
    {
        if (!QStringView(u"–—").contains(dash) || beside.isSpace())
            return false;
        static const QRegularExpression longOnes(R"( —\p{L}|\p{L}— )"), shortOnes(R"( –\p{L})");
        return !text.contains(dash == u'—' ? longOnes : shortOnes);
    }

    /// Whether a name is parted behind its "_". On some pages whole names end with one.
    bool isWithinName(QStringView ending) const
    {
        static const QRegularExpression broken(R"([^\W_]_$)"), whole(R"([^\W_]_(?!\s*[\r\n])\W)");
        return next[start].isLetterOrNumber() && ending.contains(broken) && !text.contains(whole);
    }
};

/// A hyphen breaks no word if the line goes on behind it, as where each affix stands above its meaning.
QString withInnerHyphens(QString text, const std::vector<PageLine>& lines)
{
    for (const PageLine& line : lines) {
        for (size_t next = 1; next < line.parts.size(); ++next) {
            const PageLine::Part &part = line.parts[next - 1], &rest = line.parts[next];
            if (text[part.end - 1] == brokenWord && areLevel(part.box, rest.box)
                && part.box.right() <= rest.box.left())
                text[part.end - 1] = u'-';
        }
    }
    return text;
}

class PageReader
{
public:
    PageReader(const PageLetters& letters, int page, const std::vector<PageLine>& lines,
               const PageContext& context)
        : m_letters(letters), m_page(page), m_lines(lines), m_context(context),
          m_text(withInnerHyphens(withTypedStars(withoutLeaders(letters.text)), lines)),
          m_spelling(letters.spelling), m_builder(page)
    {
        for (const PageLine& line : lines) {
            if (line.kind == Kind::Program)
                spellSigns(line);
        }
        for (const Covered& covered : letters.covered) {
            if (isInLine({covered.start, covered.end - 1}))
                addSigns(covered);
        }
        for (const Fraction& fraction : letters.fractions) {
            if (isInLine({fraction.above.start, fraction.above.end - 1, fraction.below.start,
                          fraction.below.end - 1}))
                addSigns(fraction);
        }
        std::ranges::for_each(letters.rows, std::bind_front(&PageReader::partRows, this));
    }

    SectionText read()
    {
        const TextBlock* heading = nullptr;
        for (size_t index = 0; index < m_lines.size(); ++index) {
            const PageLine& line = m_lines[index];
            const TextBlock* previous = std::exchange(heading, headingOn(index));
            const bool isNew = index == 0 || heading != previous
                               || (!heading && (line.beginsBlock || line.kind != m_lines[index - 1].kind));
            if (isNew) {
                TextBlock block = heading ? *heading : blockFor(index);
                block.language = m_context.language;
                block.goesOnOverleaf = m_context.goesOnOverleaf && isLastOfText(index);
                m_builder.startBlock(block);
                if (m_context.partsStanzas && line.isAfterEmptyLine)
                    m_builder.startLine(0, true);
            }
            const bool isCell = line.cell.row > 0;
            if (isCell && (index == 0 || m_lines[index - 1].cell != line.cell))
                m_builder.openSpan(TextSpan::Kind::Cell);
            if (line.hasIndent() && !(index > 0 && m_lines[index - 1].isBroken))
                m_builder.startLine(line.indent, line.isAfterEmptyLine && !isNew);
            int end = 0; // of the part before
            std::vector<PageLine::Part> parts = line.parts;
            writeScripts(parts);
            for (PageLine::Part part : parts) {
                // What is printed beside a formula or in a table's cell may be two lines of its own.
                if (end > 0 && m_text[end - 1] == brokenWord)
                    joinWord(end - 1, part.start);
                else if (m_ownLines.contains(part.start))
                    m_builder.appendLineBreak();
                else if (!m_afterBars.contains(part.start)
                         && (part.isAfterBlank || m_rows.contains(part.start)))
                    m_builder.appendGap(part.blankCount);
                end = part.end;
                if (part.contains(line.hyphen))
                    part.end = line.hyphen;
                append(part);
            }
            if (isCell && (index + 1 == m_lines.size() || m_lines[index + 1].cell != line.cell))
                m_builder.closeSpan();
            endLine(index);
        }
        return m_builder.finish();
    }

private:
    /// A program may be printed with signs that show the blanks of its strings, and with the minus of
    /// formulas. And typewriters' types may have "’" for the straight sign, which stands at both ends of a
    /// string.
    void spellSigns(const PageLine& line)
    {
        const bool hasQuotes = formats::textOf(m_letters, line).contains(u'‘');
        for (const PageLine::Part& part : line.parts) {
            for (int at = part.start; at < part.end; ++at) {
                if (m_text[at] == u'␣')
                    m_spelling[at] = " ";
                else if (m_text[at] == u'−' && part.height == 0)
                    m_spelling[at] = "-";
                else if (m_text[at] == u'’' && !hasQuotes)
                    m_spelling[at] = "'";
            }
        }
    }

    QString textOf(TextExtent extent) const
    {
        QString text;
        int start = extent.start;
        for (auto spelled = m_spelling.lower_bound(start);
             spelled != m_spelling.end() && spelled->first < extent.end; ++spelled) {
            text += m_text.sliced(start, spelled->first - start) + spelled->second;
            start = spelled->first + 1;
        }
        text += m_text.sliced(start, extent.end - start);
        return text.remove("\r\n").remove(wordJoiner);
    }

    /// What stands in the line of one side of a fraction, with a sign in place of all that is in brackets.
    /// Its powers and indices need none.
    QString factorsOf(const Fraction& fraction, const Fraction::Side& side) const
    {
        const auto isInInner = [&](int at) { // whose type may be as small
            return std::ranges::any_of(m_letters.fractions, [&](const Fraction& inner) {
                return inner.extent().contains(at) && inner.bar.width() < fraction.bar.width();
            });
        };
        QString text;
        for (const TextExtent piece : side.pieces) {
            for (int at = piece.start; at < piece.end; ++at) {
                const Letter& letter = m_letters.letters[at];
                const bool isScript =
                    letter.size < 0.9 * side.size && std::abs(letter.foot - side.foot) > 0.08 * side.size;
                if (letter.box.isNull() || !isScript || isInInner(at))
                    text += textOf({at, at + 1});
            }
        }
        return withoutEnclosed(text.remove("\r\n"));
    }

    /// Whether a side begins with a letter that stands for itself, as in "jωC", unlike a word.
    bool beginsWithVariable(const Fraction::Side& side) const
    {
        const int font = m_letters.letters[side.start].font;
        return font >= 0 && hasVariables(m_letters.fonts[font]);
    }

    /// Whether a line has all of these places. Of the rest of a fraction or a root, nobody could tell.
    bool isInLine(std::initializer_list<int> places) const
    {
        return std::ranges::any_of(m_lines, [&](const PageLine& line) {
            return std::ranges::all_of(places, [&](int at) {
                return std::ranges::any_of(line.parts,
                                           [&](const PageLine::Part& part) { return part.contains(at); });
            });
        });
    }

    /// The place of what is read last: an index comes before the power above it, whatever the file's order.
    int lastOf(const std::vector<TextExtent>& pieces) const
    {
        int last = pieces.back().end - 1;
        for (const PageLine& line : m_lines) {
            for (const PageLine::Part& part : line.parts) {
                for (const TextExtent piece : pieces) {
                    if (part.start < piece.end && piece.start < part.end)
                        last = std::min(part.end, piece.end) - 1;
                }
            }
        }
        return last;
    }

    /// Brackets hold together what the bar does.
    void addSigns(const Covered& covered)
    {
        static const QRegularExpression single(R"(^(\d+([.,]\d+)?|\p{L}\p{M}*|\([^()]*\))$)",
                                               QRegularExpression::UseUnicodePropertiesOption);
        const bool isSingle = textOf(covered).trimmed().contains(single);
        m_opening[covered.start] += isSingle ? "" : "(";
        QString& closing = m_closing[lastOf({covered})];
        closing.prepend(isSingle ? "" : ")");
        if (!covered.mark.isNull())
            closing.insert(isSingle ? 0 : 1, covered.mark);
    }

    int nextSeen(int at) const
    {
        while (at < m_text.size() && m_letters.letters[at].box.isNull())
            ++at;
        return at;
    }

    bool beginsFactor(int at) const
    {
        constexpr QStringView operators = u"Δ∇∂√";
        const QChar sign = m_text[at];
        if (sign != u'|' && sign != u'∥')
            return sign.isLetter() || sign.category() == QChar::Punctuation_Open || operators.contains(sign);
        // It may also close what ends with the fraction.
        const int next = nextSeen(at + 1);
        if (next == m_text.size() || !(m_text[next].isLetterOrNumber() || operators.contains(m_text[next])))
            return false;
        const Letter &line = m_letters.letters[at], &letter = m_letters.letters[next];
        return letter.size > 0.9 * line.size && letter.box.left() - line.box.right() < 0.1 * line.size;
    }

    /// Whether a factor follows right behind, which would seem to be below the bar as well.
    bool isFactor(const Fraction& fraction) const
    {
        const int next = nextSeen(fraction.below.end);
        if (next == m_text.size() || !beginsFactor(next))
            return false;
        const Letter& letter = m_letters.letters[next];
        const double gap = letter.box.left() - fraction.bar.right();
        return gap > 0 && gap < 0.25 * fraction.size && letter.foot > fraction.bar.top();
    }

    /// Whether a fraction begins at `start`, right behind a number or a letter: "1 1/2", "iℏ ∂/∂t".
    bool isBesideFactor(int start) const
    {
        const QStringView before = m_builder.lastWord();
        return !before.isEmpty() && before.back().isLetterOrNumber()
               && (m_text[start].isLetterOrNumber() || m_text[start] == u'∂')
               && std::ranges::any_of(m_letters.fractions, [start](const Fraction& fraction) {
                      return fraction.above.start == start;
                  });
    }

    /// Whether a fraction follows the name of a function, maybe with an index: "log₁₀".
    bool isArgument(const Fraction& fraction) const
    {
        static const QRegularExpression function(
            R"((?<!\p{L})(log|l[nbg]|exp|(ar?c?)?(sin|cos|tan|cot|sec|csc)h?)\s*$)");
        int end = fraction.extent().start;
        while (end > 0 && m_letters.letters[end - 1].size < 0.9 * fraction.size)
            --end;
        return QStringView(m_text).first(end).last(std::min(end, 8)).contains(function);
    }

    /// The bar is written as a stroke, with brackets around what it would tear apart.
    void addSigns(const Fraction& fraction)
    {
        static const QRegularExpression sum(R"([^\s(][\s+−±=-]+\S|[∑∏∫])"),
            product(R"(^(\d+([.,]\d+)?|[∂dΔδ]?\p{L}\d*|□\d*)$)",
                    QRegularExpression::UseUnicodePropertiesOption),
            word(R"(^\p{L}{3,}$)", QRegularExpression::UseUnicodePropertiesOption);
        const auto isQuotient = [&](const Fraction::Side& side) {
            return std::ranges::any_of(m_letters.fractions, [&](const Fraction& inner) {
                return inner.bar != fraction.bar && inner.extent() == side;
            });
        };
        const bool isSum = isQuotient(fraction.above) || factorsOf(fraction, fraction.above).contains(sum);
        const bool isRoot = std::ranges::any_of(m_letters.covered, [&](const Covered& covered) {
            return covered.root == fraction.below.start && covered.end == fraction.below.end;
        });
        const QString below = factorsOf(fraction, fraction.below);
        const bool isSingle =
            isRoot || below.contains(product)
            || (textOf(fraction.below).trimmed().contains(word) && !beginsWithVariable(fraction.below));
        const bool isProduct = !isSingle;
        m_opening[fraction.above.start].prepend(isSum ? "(" : "");
        m_closing[lastOf(fraction.above.pieces)] += isSum ? ")/" : "/";
        m_opening[fraction.below.start].prepend(isProduct ? "(" : "");
        m_closing[lastOf(fraction.below.pieces)] += isProduct ? ")" : "";
        if (isArgument(fraction) || isFactor(fraction)) {
            m_opening[fraction.above.start].prepend("(");
            m_closing[lastOf(fraction.below.pieces)] += ")";
        }
        m_afterBars.insert(fraction.below.start);
    }

    /// Each of several cases has a line of its own. The rows of a matrix are written as "(a b; c d)".
    void partRows(const BracketedRows& matrix)
    {
        for (size_t row = 1; row < matrix.rows.size(); ++row) {
            if (!isInLine({matrix.rows[row - 1].end - 1, matrix.rows[row].start}))
                continue;
            (matrix.closing >= 0 ? m_rows : m_ownLines).insert(matrix.rows[row].start);
            if (matrix.closing >= 0)
                m_closing[lastOf({matrix.rows[row - 1]})] += ";";
        }
    }

    /// What can't be raised is written as "e^(−kt)", and an index as "x_i". Behind a sign it is neither, but
    /// for the limits of a sum and what stands above an arrow.
    void writeScripts(std::span<PageLine::Part> parts)
    {
        const auto isOther =
            [](QChar letter) { // a sign, or of a script that is set smaller than Latin letters
                return letter.category() == QChar::Number_Other || fillsSquare(letter.unicode())
                       || runsLeftward(letter);
            };
        size_t written = 0; // up to the end of the latest one
        for (size_t first = 0, end = 0; first < parts.size(); first = end) {
            end = first + 1;
            if (parts[first].height == 0)
                continue;
            const int step = parts[first].height > 0 ? 1 : -1;
            const auto height = heightOf(parts[first]);
            while (end < parts.size() && parts[end].height * step > 0 && !parts[end].isName)
                ++end;
            const QString before = first > 0 ? textOf(parts[first - 1]) : QString();
            if (before.isEmpty())
                continue;
            const bool isAfterIndex = parts[first - 1].height < 0; // which may be a sign, as in "y₋^r"
            const bool isAfterSign =
                !isAfterIndex && (before.back().isSymbol() || before.back() == u'–'); // an ion's minus
            if (written != first && isAfterSign && !takesScripts(before.back()))
                continue;
            const auto script = parts.subspan(first, end - first);
            QString text;
            for (const PageLine::Part& part : script) {
                text += m_afterBars.contains(part.start) ? "/" : part.inner != 0 ? "^" : "";
                text += textOf(part);
            }
            const bool isBesideOther = end < parts.size() && parts[end].height != 0;
            QString after = end < parts.size() && !isBesideOther ? textOf(parts[end]) : QString();
            if (end < parts.size() && parts[end].isAfterBlank)
                after.prepend(u' ');
            const Script signs = Script::of(height, text.simplified(), before, after);
            if (signs.opening.isEmpty() || lifted(text, height) || std::ranges::any_of(text, isOther))
                continue;
            m_opening[script.front().start].prepend(signs.opening);
            QString& closing = m_closing[script.back().end - 1]; // which may have a fraction's stroke
            closing.prepend(closing.isEmpty() ? signs.closing : signs.closing.trimmed());
            for (PageLine::Part& part : script)
                part.height = std::exchange(part.inner, std::exchange(part.innermost, 0));
            written = end;
            writeScripts(script);
        }
    }

    bool isOn(const PageLine& line, const TextBlock& heading) const
    {
        return line.isText() && std::ranges::any_of(line.parts, [&](const PageLine::Part& part) {
                   return part.start < heading.end && heading.start < part.end;
               });
    }

    /// Whether the paragraph before a heading ends with this line, in what seemed to be the heading's number.
    bool endsBefore(const TextBlock& heading, size_t index) const
    {
        return index > 0 && index + 1 < m_lines.size() && m_lines[index - 1].isText()
               && !isOn(m_lines[index - 1], heading) && !m_lines[index].beginsBlock
               && m_lines[index + 1].beginsBlock && isOn(m_lines[index + 1], heading);
    }

    const TextBlock* headingOn(size_t index) const
    {
        const auto found = std::ranges::find_if(m_context.headings, [&](const TextBlock& heading) {
            return isOn(m_lines[index], heading) && !endsBefore(heading, index);
        });
        return found == m_context.headings.end() ? nullptr : &*found;
    }

    TextBlock blockFor(size_t index)
    {
        using Role = TextBlock::Role;
        constexpr std::array roles{Role::Paragraph, Role::Code, Role::Note,
                                   Role::Caption,   Role::Note, Role::Running};
        // A page that has nothing else is read for all that.
        const bool isAlone =
            std::ranges::all_of(m_lines, [](const PageLine& line) { return line.kind == Kind::Running; });
        const Kind kind = isAlone ? Kind::Text : m_lines[index].kind;
        const bool isRepeated = kind == Kind::Margin && repeatsText(index);
        return {.role = isRepeated ? Role::Running : roles[size_t(kind)]};
    }

    /// Whether no block of the text begins after the one of this line.
    bool isLastOfText(size_t index) const
    {
        const auto beginsBlock = [](const PageLine& line) { return line.isText() && line.beginsBlock; };
        return m_lines[index].isText()
               && std::none_of(m_lines.begin() + index + 1, m_lines.end(), beginsBlock);
    }

    /// Whether the note that begins with this line has no words but those of the text, as many terms in the
    /// margins of textbooks do. So may the caption of a picture there.
    bool repeatsText(size_t index)
    {
        if (beginsCaption(QStringView(m_text).sliced(m_lines[index].parts.front().start)))
            return false;
        QSet<QString> words;
        for (size_t line = index; line < m_lines.size() && (line == index || !m_lines[line].beginsBlock);
             ++line)
            addWords(m_lines[line], words);
        if (m_words.isEmpty()) {
            for (const PageLine& line : m_lines) {
                if (line.isText())
                    addWords(line, m_words);
            }
        }
        constexpr int longestTerm = 8;
        return words.size() <= longestTerm && m_words.contains(words);
    }

    void addWords(const PageLine& line, QSet<QString>& words) const
    {
        static const QRegularExpression between("\\W+", QRegularExpression::UseUnicodePropertiesOption);
        for (const PageLine::Part& part : line.parts) {
            const QString text = m_text.sliced(part.start, part.length()).toLower();
            for (const QString& word : text.split(between, Qt::SkipEmptyParts))
                words.insert(word);
        }
    }

    static Script::Height heightOf(const PageLine::Part& part)
    {
        return part.height > 0 ? Script::Height::Raised : Script::Height::Lowered;
    }

    void append(const PageLine::Part& part)
    {
        const auto height = part.height == 0 ? std::nullopt : std::optional(heightOf(part));
        int start = part.start;
        for (const TextSpan& span : m_context.spans) {
            if (span.start < start || span.end > part.end)
                continue;
            appendCharacters(start, span.start, height);
            m_builder.openSpan(span.kind, span.value);
            appendCharacters(span.start, span.end, height);
            m_builder.closeSpan();
            start = span.end;
        }
        appendCharacters(start, part.end, height);
    }

    void appendCharacters(int start, int end, std::optional<Script::Height> height)
    {
        for (int at = start; !m_closing.empty() && at < end; ++at) {
            const auto opening = m_opening.find(at), closing = m_closing.find(at);
            if (opening != m_opening.end() && at > start) {
                appendSpelled(start, at, height);
                start = at;
            }
            if (opening != m_opening.end()) {
                if (opening->second.isEmpty() && isBesideFactor(at))
                    m_builder.appendGap();
                m_builder.open(opening->second);
            }
            if (closing != m_closing.end()) {
                appendSpelled(start, at + 1, height);
                m_builder.close(closing->second);
                start = at + 1;
            }
        }
        appendSpelled(start, end, height);
    }

    void appendSpelled(int start, int end, std::optional<Script::Height> height)
    {
        for (auto spelled = m_spelling.lower_bound(start);
             spelled != m_spelling.end() && spelled->first < end; ++spelled) {
            appendSpelled(start, spelled->first, height);
            m_builder.appendCharacter(spelled->second, Cfi::inPdf(m_page, spelled->first));
            start = spelled->first + 1;
        }
        if (start >= end)
            return;
        const QStringView text = QStringView(m_text).sliced(start, end - start);
        const std::optional<QString> other = height ? lifted(text, *height) : std::nullopt;
        m_builder.append(other ? QStringView(*other) : text, Cfi::inPdf(m_page, start));
    }

    /// What stands between the parts of a word. Few programs break web addresses with a hyphen that isn't
    /// theirs, and then the page's links tell.
    QString hyphenBehindLast(int hyphen, int rest) const
    {
        const QStringView before = m_builder.lastWord();
        if (!endsInAddress(before))
            return hyphenAt(m_letters, hyphen, m_text, rest, m_context);
        return isAddressIn(m_context.links, before, wordAfter(m_text, rest)) ? QString() : "-";
    }

    /// Puts back a hyphen that is the word's own.
    void joinWord(int hyphen, int rest)
    {
        const QString own = hyphenBehindLast(hyphen, rest);
        m_builder.append(own.left(1), Cfi::inPdf(m_page, hyphen));
        if (own.size() > 1)
            m_builder.appendGap();
    }

    /// Whether the next line begins with the bracket that closes a binomial or a matrix.
    bool isBracketNext(size_t index) const
    {
        const PageLine &line = m_lines[index], &next = m_lines[index + 1];
        return line.formula > 0 && next.formula == line.formula
               && m_text[next.parts.front().start].category() == QChar::Punctuation_Close;
    }

    /// At the page's end, the next page knows whether a word goes on.
    void endLine(size_t index)
    {
        const int hyphen = m_lines[index].hyphen;
        const bool goesOn = index + 1 < m_lines.size() && !m_lines[index + 1].beginsBlock
                            && m_lines[index + 1].cell == m_lines[index].cell;
        const bool hasNoBlanks = goesOn
                                 && (m_lines[index].isBroken
                                     || LineBreak{m_text, m_lines[index].parts.back().end, m_text,
                                                  m_lines[index + 1].parts.front().start}
                                            .isWithoutBlank(m_builder.lastWord(), m_context.elsewhere)
                                     || isBracketNext(index));
        if (hyphen < 0 && !hasNoBlanks)
            m_builder.appendGap();
        if (hyphen >= 0 && goesOn && !hasNoBlanks)
            joinWord(hyphen, m_lines[index + 1].parts.front().start);
        const bool endsBlock =
            index + 1 < m_lines.size() && m_lines[index + 1].isText() && m_lines[index + 1].beginsBlock;
        if (hyphen >= 0 && endsBlock && m_text[hyphen] != brokenWord)
            m_builder.append(u"-", Cfi::inPdf(m_page, hyphen));
    }

    const PageLetters& m_letters;
    const int m_page;
    const std::vector<PageLine>& m_lines;
    const PageContext& m_context;
    const QString m_text;
    std::map<int, QString> m_spelling; ///< as PageLetters has it
    QSet<QString> m_words;             ///< of the text, once they are needed
    std::map<int, QString> m_opening;  ///< signs of fractions, before a character
    std::map<int, QString> m_closing;  ///< and after one
    std::set<int> m_afterBars;         ///< the characters that come next
    std::set<int> m_rows;              ///< the first characters of a matrix's rows but the first
    std::set<int> m_ownLines;          ///< likewise, of cases
    SectionTextBuilder m_builder;
};

bool isReadOn(const TextBlock& block)
{
    using Role = TextBlock::Role;
    return block.role != Role::Running && block.role != Role::Note && block.role != Role::Caption;
}

/// A part of a program begins at its own left edge.
void removeSharedIndents(std::vector<std::vector<PageLine>>& pages)
{
    std::vector<PageLine*> program;
    const auto endProgram = [&] {
        int least = std::numeric_limits<int>::max();
        for (const PageLine* line : program)
            least = std::min(least, line->indent);
        for (PageLine* line : program)
            line->indent -= least;
        program.clear();
    };
    for (PageLine& line : pages | std::views::join) {
        if (line.hasIndent())
            program.push_back(&line);
        else if (line.kind == Kind::Text && !line.isRest)
            endProgram();
    }
    endProgram();
}

} // namespace

SectionText readLines(const PageLetters& letters, int page, const std::vector<PageLine>& lines,
                      const PageContext& context)
{
    return PageReader(letters, page, lines, context).read();
}

std::shared_ptr<const PageLayout> PdfText::layout(int page) const
{
    const auto endsWithinBlock =
        [this](int before) { // not asked of the kept one, which would ask for its own
            return before >= 0 && PageLayout(*m_file.letters(before), before, habits()).endsWithinBlock();
        };
    return m_layouts.get(page, [=, this] {
        return PageLayout(*m_file.letters(page), page, habits(), [&] { return endsWithinBlock(page - 1); });
    });
}

const PdfHabits& PdfText::habits() const
{
    return m_habits.get([this] {
        return PdfHabits::measure(m_file.summary().pageCount,
                                  [this](int page) { return m_file.letters(page); });
    });
}

SectionText PdfText::read(int page, const QString& language, const std::vector<TextBlock>& headings) const
{
    PageContext context = contextFor(page);
    context.language = language;
    context.headings = headings;
    context.spans = wordsOverPageEnds(page);
    context.goesOnOverleaf = goesOnOverleaf(page);
    return readLines(*m_file.letters(page), page, layout(page)->lines(), context);
}

std::vector<Passage> PdfText::passages(int page) const
{
    std::vector<Passage> passages;
    const SectionText text = read(page);
    const auto& blocks = text.blocks();
    const auto first = std::ranges::find_if(blocks, isReadOn);
    const auto end = std::ranges::find_if(blocks.rbegin(), blocks.rend(), isReadOn).base();
    for (auto block = blocks.begin(); block != blocks.end(); ++block) {
        if (block == first && isFoundBefore(page))
            continue;
        passages.push_back(text.passageOf(*block));
        if (std::next(block) != end || !isFoundBefore(page + 1))
            continue;
        const SectionText next = read(page + 1);
        if (const auto rest = std::ranges::find_if(next.blocks(), isReadOn); rest != next.blocks().end())
            passages.back().append(next.passageOf(*rest), gapAfter(page));
    }
    return passages;
}

QString PdfText::textIn(const CfiRange& range) const
{
    QString text;
    const int last = std::min(range.end.spineIndex(), m_file.summary().pageCount - 1);
    for (int page = range.start.spineIndex(); page <= last;) {
        for (const std::vector<PageLine>& lines : linesFrom(page, range)) {
            PageContext context = contextFor(page);
            context.partsStanzas = true;
            const QString part = readLines(*m_file.letters(page), page, lines, context).text();
            if (!part.isEmpty())
                text += (text.isEmpty() ? QString() : gapAfter(page - 1)) + part;
            ++page;
        }
    }
    return text;
}

std::vector<std::vector<PageLine>> PdfText::linesFrom(int page, const CfiRange& range) const
{
    std::vector<std::vector<PageLine>> pages;
    int indent = 0; // of the program that goes on
    for (std::optional<int> step = 0; step && page <= range.end.spineIndex(); step = indentOverleaf(page++)) {
        indent += *step;
        for (PageLine& line : pages.emplace_back(layout(page)->linesIn(range))) {
            if (line.isText() && line.beginsBlock)
                indent = 0;
            line.indent += indent;
        }
    }
    removeSharedIndents(pages);
    return pages;
}

std::optional<int> PdfText::indentOverleaf(int page) const
{
    if (!goesOnOverleaf(page))
        return std::nullopt;
    const auto here = layout(page), there = layout(page + 1);
    const PageLine *last = here->lastOfText(), *next = there->firstOfText();
    if (last->kind != Kind::Program || next->kind != Kind::Program)
        return std::nullopt;
    const auto edgeOf = [](const PageLine& line) { return line.box.left() - line.indent * line.blankWidth; };
    const double shift = habits().edgesOn(page + 1).left - habits().edgesOn(page).left;
    const double way = edgeOf(*next) - edgeOf(*last) - (std::isfinite(shift) ? shift : 0);
    const double blanks = way / last->blankWidth;
    // Otherwise one of them has something else at its edge.
    constexpr double slack = 0.15, most = 8;
    const bool isIndent = std::abs(blanks - std::round(blanks)) < slack && std::abs(blanks) < most + slack;
    return isIndent ? int(std::lround(blanks)) : 0;
}

PageContext PdfText::contextFor(int page) const
{
    const auto letters = m_file.letters(page);
    const auto breaksWord = [&](const PageLine& line) {
        return line.hyphen >= 0 || isKorean(letters->text[line.parts.back().end - 1]);
    };
    if (std::ranges::none_of(layout(page)->lines(), breaksWord))
        return {};
    // The pages around show how the title spells its words.
    constexpr int reach = 5;
    const int last = std::min(page + reach, m_file.summary().pageCount - 1);
    QString pages;
    for (int near = std::max(page - reach, 0); near <= last; ++near)
        pages += m_file.letters(near)->text + u'\n';
    return {.elsewhere = pages, .breaksWords = habits().breaksWords, .links = addressesOn(page)};
}

QStringList PdfText::addressesOn(int page) const
{
    static const QRegularExpression printed(R"(://|www\.)"); // or else nobody asks
    QStringList addresses;
    if (!m_file.letters(page)->text.contains(printed))
        return addresses;
    for (const PdfLink& link : m_file.links(page))
        addresses += link.url.toString();
    return addresses;
}

bool PdfText::goesOnOverleaf(int page) const
{
    if (page < 0 || page + 1 >= m_file.summary().pageCount)
        return false;
    const auto next = layout(page + 1);
    const PageLine* first = next->firstOfText();
    return first && !first->beginsBlock && layout(page)->endsWithinBlock();
}

/// A paragraph is found where it begins, with what of it stands on the next page. If it fills more than that,
/// its pages are found apart: a long program would have to be read whole for each of them.
bool PdfText::isFoundBefore(int page) const
{
    const auto beginsBlock = [](const PageLine& line) { return line.isText() && line.beginsBlock; };
    return goesOnOverleaf(page - 1)
           && (!goesOnOverleaf(page - 2) || std::ranges::any_of(layout(page - 1)->lines(), beginsBlock));
}

/// The next page may also begin with something else.
std::optional<PdfText::BrokenWord> PdfText::brokenWordAfter(int page) const
{
    if (page < 0 || page + 1 >= m_file.summary().pageCount)
        return std::nullopt;
    const auto here = layout(page), there = layout(page + 1);
    const PageLine *last = here->lastOfText(), *first = there->firstOfText();
    if (!last || last->hyphen < 0 || !first)
        return std::nullopt;
    const int start = first->parts.front().start;
    const QString before = wordBefore(m_file.letters(page)->text, last->hyphen);
    const QString after = wordAfter(m_file.letters(page + 1)->text, start);
    if (before.isEmpty() || after.isEmpty() || !after.front().isLower())
        return std::nullopt;
    return BrokenWord{{last->hyphen - int(before.size()), last->hyphen},
                      {start, start + int(after.size())},
                      hyphenAt(*m_file.letters(page), last->hyphen, m_file.letters(page + 1)->text, start,
                               contextFor(page)),
                      after};
}

std::vector<TextSpan> PdfText::wordsOverPageEnds(int page) const
{
    std::vector<TextSpan> words;
    if (const auto word = brokenWordAfter(page - 1))
        words.push_back({word->rest, TextSpan::Kind::BrokenEnd});
    if (const auto word = brokenWordAfter(page))
        words.push_back({word->start, TextSpan::Kind::BrokenStart, word->hyphen + word->end});
    return words;
}

QString PdfText::gapAfter(int page) const
{
    if (const auto word = brokenWordAfter(page))
        return word->hyphen;
    const auto here = layout(page), there = layout(page + 1);
    const PageLine* last = here->lastOfText();
    if (!goesOnOverleaf(page) || last->kind == Kind::Program)
        return "\n";
    const auto letters = m_file.letters(page), lettersThere = m_file.letters(page + 1);
    const LineBreak lineBreak{letters->text, last->parts.back().end, lettersThere->text,
                              there->firstOfText()->parts.front().start};
    const QStringView before = QStringView(letters->text).first(lineBreak.end);
    return lineBreak.isWithoutBlank(before, contextFor(page).elsewhere) ? "" : " ";
}

} // namespace formats
