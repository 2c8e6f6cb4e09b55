#include "formats/pdf/paragraphs/Algorithms.h"

#include "formats/pdf/Wording.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <ranges>
#include <span>

namespace formats {
namespace {

/// Words in a type of their own tell what the steps do, as in "while x > 0 do".
class AlgorithmFinder
{
public:
    AlgorithmFinder(const PageLetters& page, std::vector<PageLine>& lines) : m_page(page), m_lines(lines)
    {
        std::map<int, int> counts;
        for (const PageLine& line : lines) {
            for (const PageLine::Part& part : line.parts) {
                if (!line.isPlain() || line.wordCount <= fewWords)
                    break;
                for (int at = part.start; at < part.end; ++at)
                    counts[page.letters[at].font] += page.letters[at].box.isNull() ? 0 : 1;
            }
        }
        if (!counts.empty())
            m_textFont = std::ranges::max_element(counts, {}, &std::pair<const int, int>::second)->first;
    }

    void partSteps()
    {
        static const QRegularExpression label(R"(^((?:Require|Ensure|Input|Output|Data|Result)s?:))");
        constexpr size_t fewestSteps = 3, fewestKeys = 2;
        const auto hasKey = [this](size_t line) { return hasKeyWord(line); };
        for (size_t first = 0, last = 0; first < m_lines.size(); first = last + 1) {
            last = hasKey(first) ? farthest(first, 1, hasKey) : first;
            const size_t count = last - first + 1;
            const auto keys = size_t(std::ranges::count_if(std::views::iota(first, last + 1), hasKey));
            if (keys < fewestKeys || count < fewestSteps || 4 * keys < count)
                continue;
            for (const int way : {-1, 1}) {
                size_t& end = way < 0 ? first : last;
                end = farthest(end, way, [&, step = end](size_t line) mutable {
                    const bool isNext = isBesideStep(line, step);
                    step = isNext ? line : step;
                    return isNext;
                });
            }
            first = farthest(first, -1, [&](size_t line) { return hasInOwnType(line, label); });
            partSteps(first, last);
        }
    }

private:
    /// The last one that is wanted, upward or downward, where lines stand together and no gap between two of
    /// those is large.
    size_t farthest(size_t from, int way, auto isWanted) const
    {
        constexpr int mostBetween = 7;
        size_t found = from;
        for (int between = 0; between <= mostBetween && goesOn(way > 0 ? from + 1 : from); ++between) {
            from += way;
            if (isWanted(from)) {
                found = from;
                between = -1;
            }
        }
        return found;
    }

    /// Whether a line stands below the one before, maybe with a formula between them. A comment may be
    /// typewritten.
    bool goesOn(size_t index) const
    {
        if (index == 0 || index >= m_lines.size())
            return false;
        const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
        const double pitch = (line.foot - previous.foot) / line.size;
        return line.isText() && previous.isText() && (line.isPlain() || previous.isPlain())
               && line.turns == previous.turns && pitch > 0.5 && pitch < 2.2;
    }

    /// Whether a line has such a word in another type than that of the text and of what stands beside it.
    bool hasInOwnType(size_t index, const QRegularExpression& word) const
    {
        const QStringView words = textOf(m_page, m_lines[index]).trimmed();
        const QRegularExpressionMatch match = word.match(words);
        if (!m_lines[index].isPlain() || !match.hasMatch())
            return false;
        const int group = match.lastCapturedIndex();
        const auto letters =
            std::span(m_page.letters).subspan(words.data() - m_page.text.constData(), size_t(words.size()));
        const int font = letters[match.capturedStart(group)].font;
        const auto isOther = [&](auto beside) {
            const auto next =
                std::ranges::find_if(beside, [](const Letter& letter) { return !letter.box.isNull(); });
            return next == beside.end() || next->font != font;
        };
        const auto own =
            std::ranges::count_if(letters, [font](const Letter& letter) { return letter.font == font; });
        return font != m_textFont && (m_lines[index].wordCount <= fewWords || 2 * own < words.size())
               && isOther(letters.subspan(match.capturedEnd(group)))
               && isOther(letters.first(match.capturedStart(group)) | std::views::reverse);
    }

    bool hasKeyWord(size_t index) const
    {
        static const QRegularExpression word(
            R"(^(?:\d+[.:]?\s*)?(if|else(?: ?if)?|elsif|for(?: ?all| ?each)?|while|repeat|until|loop|do|)"
            R"(end(?: ?\w+)?|return|procedure|function)(?!\w)|\b(do|then)$)",
            QRegularExpression::CaseInsensitiveOption);
        return hasInOwnType(index, word);
    }

    /// 0 if a line has none before its words.
    int numberOf(const PageLine& line) const
    {
        const PageLine::Part& first = line.parts.front();
        QStringView number = QStringView(m_page.text).sliced(first.start, first.length()).trimmed();
        if (number.endsWith(u':') || number.endsWith(u'.'))
            number.chop(1);
        return line.parts.size() > 1 && line.parts[1].isAfterBlank && isDigits(number) ? number.toInt() : 0;
    }

    /// Whether a line has the number before or after that of a step, or stands right above or below one that
    /// has none, and begins at the same edge or is what that repeats.
    bool isBesideStep(size_t index, size_t step) const
    {
        const PageLine &line = m_lines[index], &other = m_lines[step];
        if (const int number = numberOf(other); number > 0)
            return numberOf(line) > 0 && numberOf(line) == number + (index > step ? 1 : -1);
        const double indent = line.box.left() - other.box.left();
        const bool isWithin =
            indent > 0 && index > step && textOf(m_page, other).trimmed().contains(opening());
        return (isWithin || std::abs(indent) < 0.1) && std::abs(line.foot - other.foot) < 1.3 * line.size;
    }

    static const QRegularExpression& opening()
    {
        static const QRegularExpression end(R"(\b(do|then|else|repeat)$)");
        return end;
    }

    /// Whether a step ends with the line, as far as its last sign or word tells, or a comment at the margin.
    bool endsStep(const PageLine& line) const
    {
        static const QRegularExpression end(R"(([;{}]|\*/)$)");
        const auto isFarBehind = [](const PageLine::Part& part, const PageLine::Part& next) {
            return next.box.left() - part.box.right() > 2 * next.size;
        };
        const QStringView words = textOf(m_page, line).trimmed();
        return words.contains(end) || words.contains(opening())
               || std::adjacent_find(line.parts.begin() + (numberOf(line) > 0 ? 1 : 0), line.parts.end(),
                                     isFarBehind)
                      != line.parts.end();
    }

    /// Whether a line without a number stands between two that follow each other.
    bool isWithinNumbers(size_t index) const
    {
        int before = 0, after = 0;
        for (size_t line = index; before == 0 && goesOn(line); --line)
            before = numberOf(m_lines[line - 1]);
        for (size_t line = index + 1; after == 0 && goesOn(line); ++line)
            after = numberOf(m_lines[line]);
        return before > 0 && after == before + 1;
    }

    /// Whether the line before had no room for the rest of a step, up to `right`.
    bool isRest(size_t index, double right) const
    {
        if (numberOf(m_lines[index]) > 0)
            return false;
        return endsWithinWord(textOf(m_page, m_lines[index - 1]).trimmed())
               || (!hasKeyWord(index) && !endsStep(m_lines[index - 1])
                   && (isWithinNumbers(index) || !hasRoomForNext(m_page, m_lines, index - 1, right)));
    }

    /// Half as much as the type's size, or about that if the least indent tells more.
    double blankWidth(std::span<const PageLine> steps, double left) const
    {
        const double usual = steps.front().size / 2;
        double least = std::numeric_limits<double>::infinity();
        for (const PageLine& step : steps) {
            const double indent = step.box.left() - left;
            if (numberOf(step) > 0)
                return usual;
            least = indent > usual ? std::min(least, indent) : least;
        }
        return std::isinf(least) ? usual : least / std::round(least / usual);
    }

    void partSteps(size_t first, size_t last)
    {
        const auto steps = std::span(m_lines).subspan(first, last - first + 1);
        const auto leftOf = [](const PageLine& line) { return line.box.left(); };
        const double left = leftOf(std::ranges::min(steps, {}, leftOf));
        const double blank = blankWidth(steps, left);
        double right = 0;
        for (const PageLine& line : m_lines)
            right = shareColumn(line.box, steps.front().box) ? std::max(right, line.box.right()) : right;
        for (size_t index = first; index <= last; ++index) {
            PageLine& line = m_lines[index];
            line.kind = PageLine::Kind::Text; // of which a comment may be none
            line.isRest = index > first && isRest(index, right);
            line.beginsBlock = !line.isRest;
            line.blankWidth = blank;
            line.indent = int(std::lround((line.box.left() - left) / blank));
            if (numberOf(line) > 0) {
                const double gap = line.parts[1].box.left() - line.parts[0].box.right();
                line.parts[1].blankCount = std::max(int(std::lround(gap / blank)), 1);
            }
        }
        if (last + 1 < m_lines.size() && !isRest(last + 1, right))
            m_lines[last + 1].beginsBlock = true;
    }

    const PageLetters& m_page;
    std::vector<PageLine>& m_lines;
    static constexpr int fewWords = 4; ///< which may all be such
    int m_textFont = -1;
};

} // namespace

void partAlgorithms(const PageLetters& page, std::vector<PageLine>& lines)
{
    AlgorithmFinder(page, lines).partSteps();
}

} // namespace formats
