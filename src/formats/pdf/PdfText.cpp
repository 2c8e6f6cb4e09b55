#include "formats/pdf/PdfText.h"

#include "formats/pdf/Wording.h"

#include <algorithm>
#include <limits>

namespace formats {
namespace {

bool isReadOn(const TextBlock& block)
{
    using Role = TextBlock::Role;
    return block.role != Role::Running && block.role != Role::Note && block.role != Role::Caption;
}

/// A part of a program begins at its own left edge.
std::vector<PageLine> withoutSharedIndent(std::vector<PageLine> lines)
{
    int least = std::numeric_limits<int>::max();
    for (const PageLine& line : lines)
        least = line.kind == PageLine::Kind::Program ? std::min(least, line.indent) : least;
    for (PageLine& line : lines)
        line.indent = std::max(line.indent - least, 0);
    return lines;
}

} // namespace

std::shared_ptr<const PageLayout> PdfText::layout(int page) const
{
    return m_layouts.get(page, [this, page] { return PageLayout(*m_file.letters(page), page, habits()); });
}

const PdfHabits& PdfText::habits() const
{
    const std::scoped_lock lock(m_measuring);
    if (!m_habits)
        m_habits = m_cache.load();
    if (!m_habits) {
        m_habits =
            PdfHabits::measure(m_file.summary().pageCount, [this](int page) { return m_file.letters(page); });
        m_cache.save(*m_habits);
    }
    return *m_habits;
}

SectionText PdfText::read(int page, const QString& language, const std::vector<TextBlock>& headings) const
{
    return readLines(*m_file.letters(page), page, layout(page)->lines(),
                     {.language = language,
                      .elsewhere = spellingsFor(page),
                      .headings = headings,
                      .spans = wordsOverPageEnds(page)});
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
    for (int page = range.start.spineIndex(); page <= last; ++page) {
        const std::vector<PageLine> lines = withoutSharedIndent(layout(page)->linesIn(range));
        const QString part =
            readLines(*m_file.letters(page), page, lines, {.elsewhere = spellingsFor(page)}).text();
        if (!part.isEmpty())
            text += (text.isEmpty() ? QString() : gapAfter(page - 1)) + part;
    }
    return text;
}

QString PdfText::spellingsFor(int page) const
{
    const auto breaksWord = [](const PageLine& line) { return line.hyphen >= 0; };
    if (std::ranges::none_of(layout(page)->lines(), breaksWord))
        return {};
    constexpr int reach = 5;
    const int last = std::min(page + reach, m_file.summary().pageCount - 1);
    QString pages;
    for (int near = std::max(page - reach, 0); near <= last; ++near)
        pages += m_file.letters(near)->text + u'\n';
    return pages;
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
                      hyphenBetween(before, after, spellingsFor(page)),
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
    const auto here = layout(page);
    const PageLine* last = here->lastOfText();
    return goesOnOverleaf(page) && last->kind != PageLine::Kind::Program ? " " : "\n";
}

} // namespace formats
