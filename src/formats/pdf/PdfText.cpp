/*
 * Turns the laid-out lines of a PDF's pages into running text, joining what a page end cuts in
 * two. Layouts come from a cache and rest on habits measured over the whole file, which in turn
 * rest on letters alone. From a page's last line of text and the first of the next, the code works
 * out whether a block goes on, whether a word is broken and how far a program's indent shifts.
 * Reading single pages, finding passages and copying a range all build on these answers, so that
 * each joins pages in the same way.
 */
#include "formats/pdf/PdfText.h"

#include "formats/pdf/LineBreaks.h"
#include "formats/pdf/Wording.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <ranges>

namespace formats {
namespace {

using Kind = PageLine::Kind;

// Tells the blocks that may go on overleaf from those that merely stand between, so that a note at
// the foot of a page doesn't hide the paragraph above it from passages().
bool isReadOn(const TextBlock& block)
{
    using Role = TextBlock::Role;
    return block.role != Role::Running && block.role != Role::Note && block.role != Role::Caption;
}

/// A part of a program begins at its own left edge.
void removeSharedIndents(std::vector<std::vector<PageLine>>& pages)
{
    // Points into `pages`, whose vectors must not grow or shrink while this is in use.
    std::vector<PageLine*> program;
    const auto endProgram = [&] {
        int least = std::numeric_limits<int>::max();
        for (const PageLine* line : program)
            least = std::min(least, line->indent);
        // Indents of 4, 6 and 4 become 0, 2 and 0. With no lines gathered, both loops do nothing.
        for (PageLine* line : program)
            line->indent -= least;
        program.clear();
    };
    // The pages are walked as one sequence, so a program that crosses a page end loses the same
    // indent on both sides.
    for (PageLine& line : pages | std::views::join) {
        if (line.hasIndent())
            program.push_back(&line);
        else if (line.kind == Kind::Text && !line.isRest)
            endProgram();
    }
    endProgram();
}

} // namespace

std::shared_ptr<const PageLayout> PdfText::layout(int page) const
{
    // The page before is laid out afresh and without a callback, which ends the recursion after
    // one step. For the first page, `before` is -1 and the answer is false.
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
        // Only letters may be read here: layout() itself needs the habits.
        return PdfHabits::measure(m_file.summary().pageCount,
                                  [this](int page) { return m_file.letters(page); });
    });
}

SectionText PdfText::read(int page, const QString& language, const std::vector<TextBlock>& headings) const
{
    // This must come first, as contextFor() may return an empty context; the fields below are set
    // in either case.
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
    // The base of the reverse iterator is one past the last block that is read on. If there is
    // none, it equals begin(), which std::next() below never yields.
    const auto end = std::ranges::find_if(blocks.rbegin(), blocks.rend(), isReadOn).base();
    for (auto block = blocks.begin(); block != blocks.end(); ++block) {
        // The page before has already appended this block to its own last passage. Both sides ask
        // isFoundBefore(), so a paragraph is neither found twice nor lost.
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
    // The page is advanced in the inner loop, once for each page that linesFrom() returns. That is
    // at least one here, so the outer loop ends.
    for (int page = range.start.spineIndex(); page <= last;) {
        for (const std::vector<PageLine>& lines : linesFrom(page, range)) {
            PageContext context = contextFor(page);
            context.partsStanzas = true;
            const QString part = readLines(*m_file.letters(page), page, lines, context).text();
            // A page that yields no text adds no gap either.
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
            // From a new block on, indents no longer depend on the program carried over.
            if (line.isText() && line.beginsBlock)
                indent = 0;
            line.indent += indent;
        }
    }
    // Comes after the offsets are added, since they can make indents negative; taking off the
    // least brings them back to 0 or more.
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
    // Where the page's indent 0 lies: a line at 100 points with 4 blanks of 6 points gives 76.
    const auto edgeOf = [](const PageLine& line) { return line.box.left() - line.indent * line.blankWidth; };
    const double shift = habits().edgesOn(page + 1).left - habits().edgesOn(page).left;
    // Unknown edges are infinite, so their difference is infinite or not a number; it then counts
    // as no shift.
    const double way = edgeOf(*next) - edgeOf(*last) - (std::isfinite(shift) ? shift : 0);
    const double blanks = way / last->blankWidth;
    // Otherwise one of them has something else at its edge.
    constexpr double slack = 0.15, most = 8;
    // With blanks of 6 points, a way of 24.5 is 4.08 blanks and gives 4, while 27 is 4.5 and gives
    // 0. Unlike nullopt, 0 still lets the program go on.
    const bool isIndent = std::abs(blanks - std::round(blanks)) < slack && std::abs(blanks) < most + slack;
    return isIndent ? int(std::lround(blanks)) : 0;
}

PageContext PdfText::contextFor(int page) const
{
    const auto letters = m_file.letters(page);
    const auto breaksWord = [&](const PageLine& line) {
        return line.hyphen >= 0 || isKorean(letters->text[line.parts.back().end - 1]);
    };
    // Gathering the text around is spared where no line ends in a hyphen or a Korean letter.
    if (std::ranges::none_of(layout(page)->lines(), breaksWord))
        return {};
    // The pages around show how the title spells its words.
    constexpr int reach = 5;
    const int last = std::min(page + reach, m_file.summary().pageCount - 1);
    QString pages;
    // Page 10 takes in pages 5 to 15, page 2 only 0 to 7. The line feed keeps the last word of one
    // page from running into the first of the next.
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
    // Callers pass `page - 1` and `page - 2` unchecked and rely on false for what lies before the
    // first page or at the last.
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
    // If a paragraph fills pages 4 to 6, page 5 is found with page 4, but page 6 by itself,
    // because no block begins on page 5.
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
    // A capital or a digit after the hyphen is not taken for the rest of a word.
    if (before.isEmpty() || after.isEmpty() || !after.front().isLower())
        return std::nullopt;
    // The hyphen lies outside both extents: with "exam" before a hyphen at 120, the start is 116
    // to 120, and "ple" at 0 gives a rest of 0 to 3.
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
    // The start carries the remainder of the word, as "ple" for "exam", because that isn't in this
    // page's text.
    if (const auto word = brokenWordAfter(page))
        words.push_back({word->start, TextSpan::Kind::BrokenStart, word->hyphen + word->end});
    return words;
}

QString PdfText::gapAfter(int page) const
{
    // Asked first, as a broken word takes no blank: the gap is its own hyphen or nothing.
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
