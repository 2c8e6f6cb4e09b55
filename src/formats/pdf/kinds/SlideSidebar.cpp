/*
 * Collects the lines of a presentation's slides and picks out those that come back at the same
 * place on more than half of them, within the left or else the right 30 % of the width. The slides
 * have to go through add() before lines() is asked, as its shares are of the slides seen so far.
 * markSidebar() then looks for that result among a slide's own lines, for which both sides build
 * their names with nameOf().
 */
#include "formats/pdf/kinds/SlideSidebar.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <set>

namespace formats {
namespace {

/// Fewer have to stand apart from the text.
constexpr qsizetype enoughLines = 3;

// The left edge is rounded, so that tiny shifts between slides rarely matter. The height is left
// out: an entry that moves down because a section above it shows more keeps its name.
std::pair<QString, int> nameOf(const PageLetters& page, const PageLine& line)
{
    return {textOf(page, line).toString().simplified(), qRound(line.box.left())};
}

} // namespace

void SidebarFinder::add(const PageLetters& page, const std::vector<PageLine>& lines, int slide)
{
    m_slideWidth = std::max(m_slideWidth, page.slideWidth);
    for (const PageLine& line : lines)
        m_lines.push_back({nameOf(page, line), line.box, line.size, slide});
}

SidebarLines SidebarFinder::lines() const
{
    const double widest = 0.3 * m_slideWidth;
    const SidebarLines onLeft = linesWithin(0, widest);
    return onLeft.isEmpty() ? linesWithin(m_slideWidth - widest, m_slideWidth) : onLeft;
}

SidebarLines SidebarFinder::linesWithin(double left, double right) const
{
    constexpr size_t leastSlides = 3;
    const auto isWithin = [=](const Line& line) {
        return line.box.left() > left && line.box.right() < right;
    };
    std::set<int> slides;
    std::map<std::pair<QString, int>, std::set<int>> slidesWith;
    for (const Line& line : m_lines) {
        slides.insert(line.slide);
        if (isWithin(line))
            slidesWith[line.name].insert(line.slide);
    }
    const auto isRepeated = [&](const Line& line) {
        const size_t count = isWithin(line) ? slidesWith[line.name].size() : 0;
        // Of 8 slides, 5 are enough, as 10 > 8, but 4 are not.
        return count >= leastSlides && 2 * count > slides.size();
    };
    SidebarLines found;
    std::set<int> heights;
    QRectF column;
    for (const Line& line : m_lines | std::views::filter(isRepeated)) {
        found.insert(line.name);
        heights.insert(qRound(line.box.top()));
        column |= line.box;
    }
    // Heads and feet have such lines too, but above and below the text.
    std::set<int> crossed;
    for (const Line& line : m_lines) {
        if (!isWithin(line) && line.box.left() < column.right() && line.box.right() > column.left())
            crossed.insert(line.slide);
    }
    // Entries in one row share a height, so three side by side count as one and make no column.
    const qsizetype count = std::min(qsizetype(heights.size()), found.size());
    // With 9 slides, other text may cross the column on 3 of them, but not on 4. Two entries tell
    // less and have to pass the stricter standsApart(); one is never enough.
    const bool isColumn =
        count >= enoughLines ? 3 * crossed.size() <= slides.size() : count > 1 && standsApart(found, column);
    return isColumn ? found : SidebarLines();
}

/// Whether no slide has anything else above or below `sidebar`, and most of the text is larger. Short words
/// that begin the paragraphs of each slide, as "Question" and "Answer", are not.
bool SidebarFinder::standsApart(const SidebarLines& sidebar, const QRectF& column) const
{
    double type = 0;
    for (const Line& line : m_lines) {
        if (sidebar.contains(line.name))
            type = std::max(type, line.size);
        else if (line.box.left() < column.right() && line.box.right() > column.left())
            return false;
    }
    const auto isOfText = [&](const Line& line) { return !sidebar.contains(line.name); };
    const auto isLargerText = [&](const Line& line) { return isOfText(line) && isLarger(line.size, type); };
    return 2 * std::ranges::count_if(m_lines, isLargerText) > std::ranges::count_if(m_lines, isOfText);
}

void markSidebar(const PageLetters& page, std::vector<PageLine>& lines, const SidebarLines& sidebar)
{
    QRectF column;
    double type = 0;
    qsizetype count = 0;
    for (const PageLine& line : lines) {
        if (!sidebar.isEmpty() && sidebar.contains(nameOf(page, line))) {
            column |= line.box;
            type = std::max(type, line.size);
            ++count;
        }
    }
    // Of a sidebar with 8 entries, 3 have to be on this slide; of one with 2, both.
    if (count == 0 || count < std::min(sidebar.size(), enoughLines))
        return;
    // This goes by place and size instead of the name, so that entries shown on this slide alone
    // are marked, too.
    for (PageLine& line : lines) {
        if (line.box.left() > column.left() - 1 && line.box.left() < column.right()
            && !isLarger(line.size, type))
            line.kind = PageLine::Kind::Running;
    }
}

} // namespace formats
