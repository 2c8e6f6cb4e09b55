#include "formats/pdf/formulas/WrittenFormulas.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/formulas/FormulaSigns.h"
#include "formats/pdf/letters/Spelling.h"
#include "formats/pdf/letters/UprightLetters.h"
#include "formats/text/VisibleRuns.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <functional>

namespace formats {
namespace {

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

} // namespace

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

WrittenFormulas::WrittenFormulas(const PageLetters& letters, const std::vector<PageLine>& lines,
                                 const QString& text, const std::map<int, QString>& spelling)
    : m_letters(letters), m_lines(lines), m_text(text), m_spelling(spelling)
{
    for (const Covered& covered : letters.covered) {
        if (isInLine({covered.start, covered.end - 1}))
            addSigns(covered);
    }
    for (const Fraction& fraction : letters.fractions) {
        if (isInLine(
                {fraction.above.start, fraction.above.end - 1, fraction.below.start, fraction.below.end - 1}))
            addSigns(fraction);
    }
    std::ranges::for_each(letters.rows, std::bind_front(&WrittenFormulas::partRows, this));
}

QString WrittenFormulas::textOf(TextExtent extent) const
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
QString WrittenFormulas::factorsOf(const Fraction::Side& side) const
{
    QString text;
    for (const TextExtent piece : side.pieces) {
        for (int at = piece.start; at < piece.end; ++at) {
            const Letter& letter = m_letters.letters[at];
            const bool isScript =
                letter.size < 0.9 * side.size && std::abs(letter.foot - side.foot) > 0.08 * side.size;
            if (letter.box.isNull() || !isScript)
                text += textOf({at, at + 1});
        }
    }
    return withoutEnclosed(text.remove("\r\n"));
}

/// Whether a side begins with a letter that stands for itself, as in "jωC", unlike a word.
bool WrittenFormulas::beginsWithVariable(const Fraction::Side& side) const
{
    const int font = m_letters.letters[side.start].font;
    return font >= 0 && hasVariables(m_letters.fonts[font]);
}

/// Whether a line has all of these places. Of the rest of a fraction or a root, nobody could tell.
bool WrittenFormulas::isInLine(std::initializer_list<int> places) const
{
    return std::ranges::any_of(m_lines, [&](const PageLine& line) {
        return std::ranges::all_of(places, [&](int at) {
            return std::ranges::any_of(line.parts,
                                       [&](const PageLine::Part& part) { return part.contains(at); });
        });
    });
}

/// The place of what is read last: an index comes before the power above it, whatever the file's order.
int WrittenFormulas::lastOf(const std::vector<TextExtent>& pieces) const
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
void WrittenFormulas::addSigns(const Covered& covered)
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

int WrittenFormulas::nextSeen(int at) const
{
    while (at < m_text.size() && m_letters.letters[at].box.isNull())
        ++at;
    return at;
}

bool WrittenFormulas::beginsFactor(int at) const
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
bool WrittenFormulas::isFactor(const Fraction& fraction) const
{
    const int next = nextSeen(fraction.below.end);
    if (next == m_text.size() || !beginsFactor(next))
        return false;
    const Letter& letter = m_letters.letters[next];
    const double gap = letter.box.left() - fraction.bar.right();
    return gap > 0 && gap < 0.25 * fraction.size && letter.foot > fraction.bar.top();
}

/// Whether a fraction follows the name of a function, maybe with an index: "log₁₀".
bool WrittenFormulas::isArgument(const Fraction& fraction) const
{
    static const QRegularExpression function(
        R"((?<!\p{L})(log|l[nbg]|exp|(ar?c?)?(sin|cos|tan|cot|sec|csc)h?)\s*$)");
    int end = fraction.extent().start;
    while (end > 0 && m_letters.letters[end - 1].size < 0.9 * fraction.size)
        --end;
    return QStringView(m_text).first(end).last(std::min(end, 8)).contains(function);
}

/// The bar is written as a stroke, with brackets around what it would tear apart.
void WrittenFormulas::addSigns(const Fraction& fraction)
{
    static const QRegularExpression sum(R"([^\s(][\s+−±=-]+\S|[∑∏∫])"),
        product(R"(^(\d+([.,]\d+)?|[∂dΔδ]?\p{L}\d*|□\d*)$)", QRegularExpression::UseUnicodePropertiesOption),
        word(R"(^\p{L}{3,}$)", QRegularExpression::UseUnicodePropertiesOption);
    const bool isSum = factorsOf(fraction.above).contains(sum);
    const bool isRoot = std::ranges::any_of(m_letters.covered, [&](const Covered& covered) {
        return covered.root == fraction.below.start && covered.end == fraction.below.end;
    });
    const QString below = factorsOf(fraction.below);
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
void WrittenFormulas::partRows(const BracketedRows& matrix)
{
    for (size_t row = 1; row < matrix.rows.size(); ++row) {
        if (!isInLine({matrix.rows[row - 1].end - 1, matrix.rows[row].start}))
            continue;
        (matrix.closing >= 0 ? m_rows : m_ownLines).insert(matrix.rows[row].start);
        if (matrix.closing >= 0)
            m_closing[lastOf({matrix.rows[row - 1]})] += ";";
    }
}

void WrittenFormulas::writeScripts(std::span<PageLine::Part> parts)
{
    const auto isOther = [](QChar letter) { // a sign, or of a script that is set smaller than Latin letters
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

} // namespace formats
