#include "formats/pdf/letters/SteppedWords.h"

#include "formats/pdf/PageLines.h"
#include "formats/pdf/letters/Underscores.h"
#include "formats/pdf/letters/UprightLetters.h"

#include <QHash>

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <set>

namespace formats {
namespace {

/// Letters of a name, or signs, which LaTeX sets as wide as so many steps. There is as much room at either
/// end as between two of them.
struct SteppedWord
{
    std::vector<int> places; ///< in the page's text, which has none for an underscore that is drawn
    bool isName = false;
    double left = 0;
    double right = 0;
    double letterWidth = 0; ///< of all its letters together
    double narrowest = std::numeric_limits<double>::infinity();
    double widest = 0;
    double leastGap = std::numeric_limits<double>::infinity(); ///< between its letters
    double mostGap = 0;

    void add(int place, double start, double width)
    {
        if (places.empty())
            left = start;
        else
            leastGap = std::min(leastGap, start - right);
        mostGap = places.empty() ? 0 : std::max(mostGap, start - right);
        places.push_back(place);
        right = start + width;
        letterWidth += width;
        narrowest = std::min(narrowest, width);
        widest = std::max(widest, width);
    }

    void add(const SteppedWord& next)
    {
        leastGap = std::min({leastGap, next.leastGap, next.left - right});
        mostGap = std::max({mostGap, next.mostGap, next.left - right});
        places.insert(places.end(), next.places.begin(), next.places.end());
        right = next.right;
        letterWidth += next.letterWidth;
        narrowest = std::min(narrowest, next.narrowest);
        widest = std::max(widest, next.widest);
    }

    double count() const { return double(places.size()); }
    double middle() const { return (left + right) / 2; }
    double stepWidth() const
    {
        const double gap = (right - left - letterWidth) / (count() - 1);
        return (letterWidth + (count() + 1) * gap) / count();
    }
};

/// Where each letter of a line would stand in a typewriter's type.
struct Steps
{
    double left = 0;  ///< of any of them
    double width = 0; ///< 0 if there are none
    double reach = 0; ///< over how many of them that was measured

    double countTo(const SteppedWord& word) const
    {
        return (word.middle() - left) / width - word.count() / 2;
    }

    /// How far a word is from standing on them, in steps.
    double misfit(const SteppedWord& word) const
    {
        const double before = countTo(word);
        const double gap = (word.count() * width - word.letterWidth) / (word.count() + 1);
        const double length = word.letterWidth + (word.count() - 1) * gap;
        // Signs that were typed together may be set one by one.
        const double apart = word.isName ? length : (word.count() - 1) * width + word.narrowest;
        const auto [least, most] = std::minmax(length, apart);
        const double found = word.right - word.left;
        const bool isEven = !word.isName || word.mostGap - word.leastGap < width / 4;
        return isEven ? std::abs(before - std::round(before))
                            + std::abs(found - std::clamp(found, least, most)) / width
                      : 1;
    }
};

struct SteppedLine
{
    std::vector<SteppedWord> words;
    Letter letter; ///< its first
    Steps steps;
};

constexpr int drawnUnderscore = -1; ///< in place of a letter's place

class StepFinder
{
public:
    explicit StepFinder(PageLetters& page) : m_page(page) {}

    void placeLetters(const std::vector<QRectF>& bars)
    {
        measureLetters();
        findLines(bars);
        for (SteppedLine& line : m_lines)
            findSteps(line, stepsOf);
        if (std::ranges::none_of(m_lines, isStepped))
            return;
        for (int way = 0; way < 2; ++way) {
            takeInNeighbours();
            std::ranges::reverse(m_lines);
        }
        takeInRowNumbers();
        m_page.fonts.push_back(steppedFont.toString());
        const std::set<int> typewriters = typewriterFonts();
        for (const SteppedLine& line : m_lines) {
            if (isStepped(line))
                placeLetters(line, typewriters);
        }
    }

private:
    static bool isStepped(const SteppedLine& line) { return line.steps.width > 0; }

    double& widthOf(int at) { return m_widths[{m_page.letters[at].font, m_page.text[at].unicode()}]; }

    /// A letter's box may reach to the next one.
    void measureLetters()
    {
        for (int at = 0; at < int(m_page.letters.size()); ++at) {
            const Letter& letter = m_page.letters[at];
            if (letter.box.isNull() || letter.size <= 0)
                continue;
            const double width = letter.box.width() / letter.size;
            double& least = widthOf(at);
            least = least > 0 ? std::min(least, width) : width;
        }
    }

    /// Those whose letters are all about equally wide.
    std::set<int> typewriterFonts() const
    {
        std::map<int, std::pair<double, double>> fonts; // the narrowest and the widest letter
        for (const auto& [letter, width] : m_widths.asKeyValueRange()) {
            if (!QChar(letter.second).isLetter())
                continue;
            auto& [least, most] = fonts.try_emplace(letter.first, width, width).first->second;
            least = std::min(least, width);
            most = std::max(most, width);
        }
        std::set<int> found;
        for (const auto& [font, widths] : fonts) {
            if (widths.second < 1.3 * widths.first)
                found.insert(font);
        }
        return found;
    }

    bool hasLetters(int font) const
    {
        return std::ranges::any_of(m_widths.asKeyValueRange(), [font](const auto& each) {
            return each.first.first == font && QChar(each.first.second).isLetter();
        });
    }

    void findLines(std::vector<QRectF> bars)
    {
        constexpr double widestBetweenWords = 0.8; // in sizes of the type, behind a line's number
        std::ranges::sort(bars, {}, &QRectF::left);
        const Letter* last = nullptr;
        for (int at = 0; at < int(m_page.letters.size()); ++at) {
            const Letter& letter = m_page.letters[at];
            if (letter.box.isNull() || letter.size <= 0 || letter.turns != 0)
                continue;
            const double right = last ? m_lines.back().words.back().right : 0;
            const double gap = (letter.box.left() - right) / letter.size;
            const auto isBehindNumber = [&] {
                return (gap > widestBetweenWords || !isSameSize(letter.size, last->size))
                       && isNumber(m_lines.back());
            };
            const bool isFirst = !last || !areLevel(letter.box, last->box) || gap < -1 || isBehindNumber();
            if (isFirst) {
                endLine(last, bars);
                m_lines.push_back({.letter = letter});
            }
            addUnderscores(letter, isFirst ? letter.box.left() - reach * letter.size : right,
                           letter.box.left(), bars);
            addTo(m_lines.back().words, at, letter.box.left(), widthOf(at) * letter.size, letter.size);
            last = &letter;
        }
        endLine(last, bars);
    }

    void endLine(const Letter* last, const std::vector<QRectF>& bars)
    {
        if (last)
            addUnderscores(*last, last->box.right(), last->box.right() + reach * last->size, bars);
    }

    /// Some of LaTeX's fonts have none, so it draws lines.
    void addUnderscores(const Letter& letter, double left, double right, const std::vector<QRectF>& bars)
    {
        constexpr double leastRoom = 0.15, before = 0.06; // in sizes of the type: some belongs to each
        if (right - left < leastRoom * letter.size)
            return;
        for (const QRectF& bar : bars) {
            const double middle = bar.center().x(); // wide letters may cover its ends
            if (middle > left && middle < right && isUnderscore(bar, letter))
                addTo(m_lines.back().words, drawnUnderscore, bar.left() - before * letter.size,
                      bar.width() + before * letter.size, letter.size);
        }
    }

    bool isNumber(const SteppedLine& line) const
    {
        return line.words.size() == 1 && std::ranges::all_of(line.words.front().places, [this](int at) {
                   return characterAt(at).isDigit();
               });
    }

    QChar characterAt(int place) const { return place == drawnUnderscore ? u'_' : m_page.text[place]; }

    void addTo(std::vector<SteppedWord>& words, int place, double left, double width, double size) const
    {
        // Wide letters reach into the blanks beside their words.
        constexpr double leastBlank = 0.36, leastWidening = 0.25; // in sizes of the type
        const QChar character = characterAt(place);
        const double gap = words.empty() ? 0 : (left - words.back().right) / size;
        const bool isNext =
            !words.empty() && gap < leastBlank && gap < words.back().leastGap / size + leastWidening;
        const bool isOfName = character.isLetter() || character == u'_'
                              || (character.isDigit() && isNext && words.back().isName);
        if (!isNext || isOfName != words.back().isName)
            words.push_back({.isName = isOfName});
        words.back().add(place, left, width);
    }

    /// Whether a line stands on `steps`, whose width is known the better the farther it reaches.
    static bool isOn(Steps& steps, const SteppedLine& line, double slack)
    {
        double off = 0, letters = 0;
        for (const SteppedWord& word : line.words) {
            off += word.count() * steps.misfit(word);
            letters += word.count();
            const double way = std::round(steps.countTo(word)) + word.count() / 2;
            if (std::abs(way) > steps.reach) {
                steps.reach = std::abs(way);
                steps.width = (word.middle() - steps.left) / way;
            }
        }
        return off < slack * letters;
    }

    /// Looks for steps with `stepsOf`, which gives the width 0 if a line isn't on any.
    void findSteps(SteppedLine& line, const auto& stepsOf) const
    {
        line.steps = stepsOf(line);
        if (isStepped(line))
            return;
        SteppedLine dotted = withDottedNames(line);
        if (dotted.words.size() < line.words.size())
            dotted.steps = stepsOf(dotted);
        if (isStepped(dotted))
            line = std::move(dotted);
    }

    /// Some languages have names such as "data.frame", whose letters stand as evenly as those of others.
    SteppedLine withDottedNames(const SteppedLine& line) const
    {
        SteppedLine dotted{.letter = line.letter};
        for (size_t index = 0; index < line.words.size(); ++index) {
            dotted.words.push_back(line.words[index]);
            while (hasDottedName(line, index)) {
                dotted.words.back().add(line.words[++index]);
                dotted.words.back().add(line.words[++index]);
            }
        }
        return dotted;
    }

    /// Whether a name, a dot and another name begin at `index`, without a blank between them.
    bool hasDottedName(const SteppedLine& line, size_t index) const
    {
        constexpr double widestGap = 0.5; // in sizes of the type
        if (index + 2 >= line.words.size())
            return false;
        const SteppedWord &name = line.words[index], &dot = line.words[index + 1],
                          &next = line.words[index + 2];
        return name.isName && next.isName && dot.places.size() == 1 && characterAt(dot.places.front()) == u'.'
               && std::max(dot.left - name.right, next.left - dot.right) < widestGap * line.letter.size;
    }

    /// Words whose letters touch tell nothing.
    static Steps stepsOf(const SteppedLine& line)
    {
        constexpr size_t fewestWords = 4;
        constexpr double widest = 0.7, leastApart = 0.04; // in sizes of the type
        const auto isLong = [](const SteppedWord& word) { return word.isName && word.places.size() > 1; };
        if (line.words.size() < fewestWords || std::ranges::count_if(line.words, isLong) < 2)
            return {};
        for (const SteppedWord& word : line.words) {
            if (!isLong(word) || word.leastGap < leastApart * line.letter.size)
                continue;
            const double width = word.stepWidth();
            Steps steps{word.middle() - word.count() * width / 2, width};
            if (width < widest * line.letter.size && isOn(steps, line, 0.1) && isOn(steps, line, 0.08))
                return steps;
        }
        return {};
    }

    /// The lines below such a one may be too short to tell by themselves.
    void takeInNeighbours()
    {
        constexpr double farthest = 4; // in sizes of the type
        const SteppedLine* last = nullptr;
        for (SteppedLine& line : m_lines) {
            if (isNumber(line)) // of a program's line, or the next one's
                continue;
            if (last && !isStepped(line)
                && std::abs(line.letter.foot - last->letter.foot) < farthest * line.letter.size) {
                findSteps(line, [last](const SteppedLine& each) {
                    Steps steps = last->steps;
                    return isOn(steps, each, 0.2) ? last->steps : Steps();
                });
            }
            last = isStepped(line) ? &line : nullptr;
        }
    }

    /// The number before a line may be that of a row which a program printed, with more than a blank between
    /// them.
    void takeInRowNumbers()
    {
        for (size_t index = 1; index < m_lines.size(); ++index) {
            SteppedLine& number = m_lines[index - 1];
            const SteppedLine& row = m_lines[index];
            Steps steps = row.steps;
            if (isNumber(number) && isStepped(row) && areLevel(number.letter.box, row.letter.box)
                && isSameSize(number.letter.size, row.letter.size) && isOn(steps, number, 0.2))
                number.steps = row.steps;
        }
    }

    /// The next letter stands for the underscores before it, too, and a line's last for those behind it.
    void placeLetters(const SteppedLine& line, const std::set<int>& typewriters)
    {
        constexpr double mostApart = 0.1; // in sizes of the type: no blank
        const Steps& steps = line.steps;
        const double size = line.letter.size;
        const auto spell = [this](int at) -> QString& {
            return m_page.spelling.try_emplace(at, m_page.text[at]).first->second;
        };
        QString underscores; // since the last letter, with the blanks behind them
        int end = 0, last = -1;
        for (const SteppedWord& word : line.words) {
            int step = int(std::lround(steps.countTo(word)));
            for (const int at : word.places) {
                if (!underscores.isEmpty())
                    underscores += QString(std::max(step - end, 0), u' ');
                end = ++step;
                if (at == drawnUnderscore) {
                    underscores += u'_';
                    continue;
                }
                const int font = m_page.letters[at].font;
                const double width = std::max(widthOf(at) * size, steps.width - mostApart * size);
                typeSign(at);
                if (!underscores.isEmpty())
                    spell(at).prepend(underscores);
                Letter& letter = m_page.letters[at] = line.letter;
                letter.box.setLeft(steps.left + double(end - 1 - underscores.size()) * steps.width);
                letter.box.setRight(steps.left + end * steps.width);
                if (typewriters.contains(font)) { // which is still to be known by its letters' width
                    letter.font = font;
                    letter.box.adjust((steps.width - width) / 2, 0, (width - steps.width) / 2, 0);
                } else {
                    letter.font = int(m_page.fonts.size()) - 1;
                }
                underscores.clear();
                last = at;
            }
        }
        if (last >= 0 && !underscores.isEmpty()) {
            spell(last) += underscores;
            m_page.letters[last].box.setRight(steps.left + end * steps.width);
        }
    }

    /// Many signs are printed as those of prose or formulas.
    void typeSign(int at)
    {
        static const QString printed = QStringLiteral("−∗”’‘ˆ∧˜∼"), typed = QStringLiteral("-*\"'`^^~~");
        QChar& sign = m_page.text[at];
        if (const auto index = printed.indexOf(sign); index >= 0)
            sign = typed[index];
        // The minus has this code in the font of more signs, which is often the only one of bitmaps.
        else if (const int font = m_page.letters[at].font;
                 sign == u'=' && isBitmapFont(m_page.fonts[font]) && !hasLetters(font))
            sign = u'-';
    }

    static constexpr double reach = 1.5; ///< in sizes of the type: of underscores at either end of a line

    PageLetters& m_page;
    QHash<std::pair<int, char16_t>, double> m_widths; ///< of each font's letters, in sizes of the type
    std::vector<SteppedLine> m_lines;
};

} // namespace

void placeOnSteps(PageLetters& page, const std::vector<QRectF>& bars)
{
    StepFinder(page).placeLetters(bars);
}

} // namespace formats
