#include "formats/pdf/PdfHabits.h"

#include "formats/Decoder.h"
#include "formats/pdf/PageLines.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/kinds/SlideSidebar.h"
#include "formats/pdf/letters/UprightLetters.h"
#include "formats/pdf/paragraphs/Paragraphs.h"

#include <QRegularExpression>

#include <algorithm>
#include <map>
#include <ranges>

namespace formats {
namespace {

/// A larger one is a heading. In sizes of the text's type.
constexpr double largestHead = 1.25;
/// Likewise, if no other page has its words.
constexpr double largestOwnHead = 1.1;

/// The first pages, which have Roman numbers, and a few in a row from each part of the rest.
std::vector<int> samplePages(int count)
{
    constexpr int first = 9, parts = 5, inARow = 3;
    std::vector<int> pages;
    for (int page = 0; page < std::min(count, first + parts * inARow); ++page) {
        const int part = (page - first) / inARow;
        const bool isAll = count <= first + parts * inARow;
        pages.push_back(isAll || page < first
                            ? page
                            : first + part * ((count - first) / parts) + (page - first) % inARow);
    }
    return pages;
}

/// 0 if `word` is none.
int pageNumberFrom(QStringView word)
{
    while (!word.isEmpty() && !word.front().isLetterOrNumber())
        word = word.sliced(1);
    while (!word.isEmpty() && !word.back().isLetterOrNumber())
        word.chop(1);
    constexpr int longest = 8;
    if (word.isEmpty() || word.size() > longest)
        return 0;
    if (isDigits(word))
        return word.toInt();
    const QString digits = QStringLiteral("ivxlcdm");
    constexpr int values[] = {1, 5, 10, 50, 100, 500, 1000};
    int number = 0, before = 0;
    for (const QChar letter : word) {
        const auto digit = digits.indexOf(letter.toLower());
        if (digit < 0 || letter.isLower() != word.front().isLower())
            return 0;
        number += values[digit] - (before < values[digit] ? 2 * before : 0);
        before = values[digit];
    }
    return number;
}

/// How wide each letter of a font is, in sizes of the type.
using LetterWidths = std::map<QChar, double>;

struct FontWidths
{
    LetterWidths all;    ///< with what room TeX leaves between the letters of a program's word
    LetterWidths atEnds; ///< of words
};

void addWidths(std::map<QString, FontWidths>& fonts, const PageLetters& page)
{
    for (int at = 0; at < int(page.letters.size()); ++at) {
        const Letter& letter = page.letters[at];
        if (letter.box.isNull() || page.text[at].unicode() >= 0x80 || !page.text[at].isLetter()
            || letter.size <= 0 || letter.font < 0 || page.spelling.contains(at))
            continue;
        FontWidths& widths = fonts[page.fonts[letter.font]];
        const double width = turnedUpright(letter.box, letter.turns).width() / letter.size;
        widths.all[page.text[at]] = width;
        if (at + 1 == page.text.size() || page.text[at + 1].isSpace())
            widths.atEnds[page.text[at]] = width;
    }
}

/// Whether narrow letters are as wide as others.
bool areEqual(const LetterWidths& widths)
{
    constexpr size_t leastLetters = 4;
    constexpr double slack = 0.05; // office programs may set all but a word's last letter a little apart
    const auto narrow = std::ranges::count_if(
        widths, [](const auto& each) { return QStringView(u"fijlrtI").contains(each.first); });
    if (widths.size() < leastLetters || narrow == 0 || narrow == std::ssize(widths))
        return false;
    const auto [least, most] = std::ranges::minmax(widths | std::views::values);
    return most - least < slack * most;
}

/// What stands at one height at the edge of several pages.
struct RepeatedRow
{
    std::set<int> pages;
    std::set<int> slides;
    double size = 0;
    bool isTitle = false;
};

/// The value that most have, if there are several.
std::optional<int> commonValue(const std::map<int, int>& counts)
{
    constexpr int least = 3;
    const auto most = std::ranges::max_element(counts, {}, &std::pair<const int, int>::second);
    return most == counts.end() || most->second < least ? std::nullopt : std::optional(most->first);
}

/// The lines of a book's right pages, or of its left ones. The long ones tell the edges of the text.
class SideLines
{
public:
    void add(const std::vector<PageLine>& pieces)
    {
        constexpr double shortest = 15;
        for (const PageLine& piece : pieces) {
            if (piece.turns != 0 || !piece.isText())
                continue;
            m_lines.push_back(piece.box);
            if (piece.box.width() > shortest * piece.size) {
                ++m_lefts[qRound(piece.box.left())];
                ++m_rights[qRound(piece.box.right())];
            }
        }
    }

    /// None if they end anywhere, or if there are several columns.
    std::optional<std::pair<double, double>> edges() const
    {
        constexpr double mostBeside = 0.2; // a second column has more
        const auto left = commonValue(m_lefts), right = commonValue(m_rights);
        if (!left || !right)
            return std::nullopt;
        double all = 0, beside = 0;
        for (const QRectF& line : m_lines) {
            all += line.width();
            beside += line.left() > *right || line.right() < *left ? line.width() : 0;
        }
        if (beside >= mostBeside * all)
            return std::nullopt;
        const auto beginsThere = [&](const QRectF& line) { return qRound(line.left()) == *left; };
        const auto endsThere = [&](const QRectF& line) { return qRound(line.right()) == *right; };
        return std::pair(std::ranges::find_if(m_lines, beginsThere)->left(),
                         std::ranges::find_if(m_lines, endsThere)->right());
    }

private:
    std::vector<QRectF> m_lines;
    std::map<int, int> m_lefts, m_rights;
};

bool isApart(const PageRow& row)
{
    return row.gap > row.size;
}

QString withoutNumbers(QString words)
{
    static const QRegularExpression digits("\\d+");
    return words.remove(digits).trimmed();
}

/// The words that may name a title or a person.
QSet<QString> namesIn(const QString& words)
{
    static const QRegularExpression name(R"((?<!\p{L})(?!\p{Ll})\p{L}{3,})");
    QSet<QString> names;
    for (const auto& match : name.globalMatch(words))
        names.insert(match.captured().toCaseFolded());
    return names;
}

/// Whether a row may be a head by its words. That of a paragraph's end is none.
bool isTitled(const PageRow& row)
{
    return !namesIn(row.words).isEmpty() && !row.words.front().isLower() && !row.words.contains(u'=')
           && !endsSentence(row.words);
}

bool beginsWithinSentence(const PageLetters& page, const PageLine& line)
{
    constexpr int leastWords = 4; // those of a table's cell may be lower too
    return line.wordCount >= leastWords && textOf(page, line).trimmed().front().isLower();
}

/// The first row of each page. Those at one height are heads if the text never begins there, and if some have
/// the words of a heading, which is on the same page or on the one before. An article may have a single one,
/// which is told by the sentence that it interrupts, or by how far it is set in.
class FirstRows
{
public:
    /// `words` are those of the other lines and of the page before.
    void add(const PageLetters& page, const std::vector<PageLine>& lines, const PageRow& row,
             const PageRow& next, const QSet<QString>& words)
    {
        const auto isKnown = [&](const QString& part) {
            const QString name = withoutNumbers(part);
            return !name.isEmpty() && words.contains(name);
        };
        Height& height = m_heights[row.height];
        ++height.pages;
        height.size = std::max(height.size, row.size);
        height.hasText |= !isApart(row);
        height.headings += std::ranges::any_of(row.parts + QStringList(row.words), isKnown);
        if (m_pageCount++ == 0) {
            m_titleHeight = isLarger(next.size, row.size) ? next.height : row.height;
        } else if (row.height < m_titleHeight && !next.lines.empty() && isTitled(row)) {
            constexpr double widestIndent = 5; // of a heading behind its number
            const PageLine& line = lines[next.lines.front()];
            const double indent = lines[row.lines.back()].box.left() - line.box.left();
            height.isHead |= beginsWithinSentence(page, line) || indent > widestIndent * row.size;
        }
        m_heights[next.height].hasText = true;
    }

    QSet<int> heightsOfHeads() const
    {
        constexpr int leastHeadings = 2;
        QSet<int> found;
        for (const auto& [height, rows] : m_heights) {
            if (!rows.hasText
                && (rows.headings >= leastHeadings || (rows.isHead && rows.pages >= m_pageCount - 1)))
                found.insert(height);
        }
        return found;
    }

private:
    struct Height
    {
        int pages = 0;
        double size = 0;
        bool hasText = false;
        int headings = 0;
        bool isHead = false;
    };

    int m_pageCount = 0;
    int m_titleHeight = 0; ///< on the first page
    std::map<int, Height> m_heights;
};

/// A page that is looked at.
struct Sample
{
    int index = 0;
    std::shared_ptr<const PageLetters> letters;
    std::vector<PageLine> lines;
    int slide = 0; ///< one that shows a little more on each page counts once
};

/// The lines' words, but for those of the lines at `others`.
QSet<QString> wordsOn(const Sample& sample, const std::vector<size_t>& others = {})
{
    QSet<QString> words;
    for (size_t line = 0; line < sample.lines.size(); ++line) {
        if (sample.lines[line].isText() && std::ranges::count(others, line) == 0)
            words.insert(withoutNumbers(textOf(*sample.letters, sample.lines[line]).toString()));
    }
    return words;
}

std::vector<Sample> samplesFrom(int pageCount,
                                const std::function<std::shared_ptr<const PageLetters>(int page)>& read)
{
    std::vector<Sample> samples;
    QSet<QString> wordsBefore;
    int slide = 1;
    const QDeadlineTimer deadline(Decoder::timeLimit.load());
    for (const int index : samplePages(pageCount)) {
        if (deadline.hasExpired())
            break;
        const auto letters = read(index);
        samples.push_back({index, letters, piecesOf(*letters, {}, {})});
        QSet<QString> words = wordsOn(samples.back());
        slide += words.contains(wordsBefore) ? 0 : 1;
        samples.back().slide = slide;
        wordsBefore = std::move(words);
    }
    return samples;
}

/// How far below each other most lines stand in which sentences go on in type of that size.
double stepWithin(const std::vector<Sample>& samples, double size)
{
    constexpr int longLine = 43; // in letters
    std::map<int, int> steps;    // in tenths of a point
    for (const Sample& sample : samples) {
        for (size_t index = 1; index < sample.lines.size(); ++index) {
            const PageLine &line = sample.lines[index], &previous = sample.lines[index - 1];
            if (previous.letterCount >= longLine && isSameSize(line.size, size)
                && isRightBelow(line, previous) && beginsWithinSentence(*sample.letters, line)
                && !endsSentence(textOf(*sample.letters, previous).trimmed()))
                ++steps[qRound(10 * (line.foot - previous.foot))];
        }
    }
    return commonValue(steps).value_or(0) / 10.;
}

/// Returns what its lines are told by.
SidebarLines markSidebars(std::vector<Sample>& samples)
{
    SidebarFinder finder;
    for (const Sample& sample : samples)
        finder.add(*sample.letters, sample.lines, sample.slide);
    const SidebarLines sidebar = finder.lines();
    for (Sample& sample : samples)
        markSidebar(*sample.letters, sample.lines, sidebar);
    return sidebar;
}

} // namespace

PageRow outermostRow(const PageLetters& page, const std::vector<PageLine>& lines, bool isFirst)
{
    PageRow row;
    for (size_t index = 0; index < lines.size(); ++index) {
        if (lines[index].kind == PageLine::Kind::Text && lines[index].turns == lines.front().turns)
            row.lines.push_back(index);
    }
    if (row.lines.empty())
        return row;
    const QRectF box = lines[std::ranges::min(row.lines, {}, [&](size_t index) {
                           return isFirst ? lines[index].box.top() : -lines[index].box.bottom();
                       })].box;
    std::erase_if(row.lines, [&](size_t index) { return !areLevel(lines[index].box, box); });
    for (const size_t index : row.lines)
        row.size = std::max(row.size, lines[index].size);
    row.isTitle = page.slideWidth > 0 && isFirst && std::ranges::none_of(lines, [&](const PageLine& line) {
                      return isLarger(line.size, row.size);
                  });
    row.height = qRound(box.center().y());
    row.gap = std::numeric_limits<double>::infinity();
    for (const PageLine& line : lines) {
        if (line.kind == PageLine::Kind::Text && !areLevel(line.box, box))
            row.gap =
                std::min(row.gap, std::max(line.box.top() - box.bottom(), box.top() - line.box.bottom()));
    }
    std::ranges::sort(row.lines, {}, [&](size_t index) { return lines[index].box.left(); });
    // A long title may leave no blank beside the page's number.
    static const QRegularExpression betweenWords(R"(\s+|(?<=\d)(?=\p{Lu}{2}))");
    QStringList words;
    for (const size_t index : row.lines)
        words += textOf(page, lines[index]).toString().split(betweenWords, Qt::SkipEmptyParts);
    if (words.isEmpty())
        return row;
    // In "Table IV" it is none of the page, and in "(1)" that of a formula.
    const auto numberFrom = [isAlone = words.size() == 1](const QString& word) {
        static const QRegularExpression ofAll(R"((?<=\d)/\d+$)"); // as in "Page 4/428"
        return isAlone || word.isEmpty() || !(word.front().isUpper() || word.front() == u'(')
                   ? pageNumberFrom(QString(word).remove(ofAll))
                   : 0;
    };
    // Exercises are numbered as well, and may stand on a page each. So are footnotes.
    const bool isItem =
        words.size() > 1
        && (beginsItem(words.join(u' ')) || !noteNumber(page, lines[row.lines.front()]).isEmpty());
    for (const QString& end : {isItem ? QString() : words.first(), words.last()}) {
        if (const int number = numberFrom(end); number > 0)
            row.numbers.push_back(number);
    }
    words.removeIf([&](const QString& word) { return numberFrom(word) > 0; });
    // Some books count the pages of each chapter, as in "3-14" and "A-1".
    static const QRegularExpression pageOfPart(R"(^(\d{1,3}|[A-Z]{1,5})[-–:/]\d{1,3}$)");
    words.replaceInStrings(pageOfPart, "#");
    row.words = words.join(u' ');
    constexpr int leastLetters = 8;
    for (const size_t index : row.lines) {
        if (row.lines.size() > 1 && lines[index].letterCount >= leastLetters)
            row.parts += textOf(page, lines[index]).toString().simplified();
    }
    return row;
}

PdfHabits PdfHabits::measure(int pageCount,
                             const std::function<std::shared_ptr<const PageLetters>(int page)>& read)
{
    // The third may be the head of a table.
    constexpr int numberedRows = 3, repeatedRows = 2;
    std::map<std::pair<QString, int>, int> types; // letters of each font, by size in tenths of a point
    std::map<int, RepeatedRow> numberings;
    std::map<std::pair<QString, int>, RepeatedRow> rows;
    std::map<QString, FontWidths> fonts;
    std::map<int, SideLines> sides;
    QSet<QString> wordsBefore;
    FirstRows firstRows;
    QString text;
    std::vector<Sample> samples = samplesFrom(pageCount, read);
    PdfHabits habits;
    habits.sidebar = markSidebars(samples);
    for (const Sample& sample : samples) {
        const auto& [index, letters, pieces, slide] = sample;
        const PageLetters& page = *letters;
        addWidths(fonts, page);
        text += page.text + u'\n';
        sides[index % 2].add(pieces);
        for (const PageLine& piece : pieces | std::views::filter(&PageLine::isText)) {
            const int font = page.letters[piece.parts.front().start].font;
            types[{font < 0 ? QString() : page.fonts[font], qRound(10 * piece.size)}] += piece.letterCount;
        }
        std::vector<PageRow> edges;
        for (const bool isFirst : {true, false}) {
            std::vector<PageLine> lines = pieces;
            for (int i = 0; i < numberedRows; ++i) {
                const PageRow row = outermostRow(page, lines, isFirst);
                for (const size_t line : row.lines)
                    lines[line].kind = PageLine::Kind::Running;
                for (const int number : row.numbers) {
                    numberings[number - index].pages.insert(index);
                    numberings[number - index].slides.insert(slide);
                }
                if (i < repeatedRows)
                    edges.push_back(row);
            }
        }
        firstRows.add(page, pieces, edges[0], edges[1], wordsOn(sample, edges[0].lines) + wordsBefore);
        wordsBefore = wordsOn(sample);
        for (const PageRow& row : edges) {
            for (const QString& words : row.parts + QStringList(row.words)) {
                if (words.isEmpty())
                    continue;
                RepeatedRow& repeated = rows[{words, row.height}];
                repeated.pages.insert(index);
                repeated.slides.insert(slide);
                repeated.size = row.size;
                repeated.isTitle |= row.isTitle;
            }
        }
    }

    habits.headHeights = firstRows.heightsOfHeads();
    habits.breaksWords = formats::breaksWords(text);
    for (const auto& [side, lines] : sides) {
        if (const auto edges = lines.edges())
            habits.edges[side] = *edges;
    }
    for (const auto& [font, widths] : fonts) {
        if (!font.isEmpty() && (areEqual(widths.all) || areEqual(widths.atEnds)))
            habits.programFonts[font] = std::ranges::max(widths.all | std::views::values);
    }
    int count = 0, typewritten = 0;
    for (const auto& [type, letters] : types) {
        count += letters;
        typewritten += habits.programFonts.contains(type.first) ? letters : 0;
    }
    if (typewritten > 0.93 * count) // which the text itself is, as in a manuscript
        habits.programFonts.clear();
    std::map<int, int> sizes;
    for (const auto& [type, letters] : types)
        sizes[type.second] += habits.programFonts.contains(type.first) ? 0 : letters;
    if (!sizes.empty())
        habits.bodySize =
            std::ranges::max_element(sizes, {}, &std::pair<const int, int>::second)->first / 10.;
    habits.bodyStep = stepWithin(samples, habits.bodySize);
    const int slideCount = samples.empty() ? 0 : samples.back().slide;
    const auto areSeveral = [](size_t part, int all) { return part >= (all > 4 ? 3 : 2); };
    for (const auto& [difference, found] : numberings) {
        // Items that come one after the other are numbered, too.
        const bool isWithinSlide = found.slides.size() == 1 && slideCount > 1;
        if (areSeveral(found.pages.size(), pageCount) && !isWithinSlide)
            habits.numbering.insert(difference);
    }
    for (const auto& [row, found] : rows) {
        // A chapter's head is on all of its pages, or on those of one side. Words of the text come up here
        // and there.
        const auto beside = std::ranges::count_if(samples, [&](const Sample& sample) {
            return sample.index >= *found.pages.begin() && sample.index <= *found.pages.rbegin();
        });
        const auto count = std::ssize(found.pages);
        const bool isOnMost = 2 * count > std::ssize(samples);
        if (areSeveral(found.slides.size(), slideCount) && 5 * count > 2 * beside
            && (isOnMost || (!found.isTitle && found.size < largestHead * habits.bodySize)))
            habits.heads.insert(row);
    }
    return habits;
}

TextEdges PdfHabits::edgesOn(int page) const
{
    const auto found = edges.constFind(page % 2);
    return found == edges.cend() ? TextEdges() : TextEdges{found->first, found->second};
}

TextEdges PdfHabits::likelyEdgesOn(int page) const
{
    return edgesOn(edges.contains(page % 2) ? page : page + 1);
}

bool PdfHabits::isNumbered(const PageRow& row, int page) const
{
    return row.size < (row.words.isEmpty() ? largestHead : largestOwnHead) * bodySize
           && std::ranges::any_of(row.numbers, [&](int number) { return numbering.contains(number - page); });
}

bool PdfHabits::isRepeated(const PageRow& row) const
{
    if (headHeights.contains(row.height) && isApart(row) && !row.isTitle
        && row.size < largestOwnHead * bodySize)
        return true;
    // The chapter may stand beside the title. A form's label has what is told of this page behind it.
    return std::ranges::any_of(row.parts + QStringList(row.words), [&](const QString& words) {
        return heads.contains(std::pair(words, row.height)) && (words == row.words || !words.endsWith(u':'));
    });
}

bool PdfHabits::isWhollyRepeated(const PageRow& row) const
{
    return heads.contains(std::pair(row.words, row.height));
}

} // namespace formats
