#include "formats/PdfSurvey.h"

#include "formats/PdfFile.h"
#include "formats/pdf/Wording.h"

namespace formats {
namespace {

std::vector<PdfOutlineEntry> outlineOf(PdfFile& file)
{
    std::vector<PdfOutlineEntry> entries;
    for (const PdfOutlineEntry& entry : file.outline()) {
        const int deepest = entries.empty() ? 0 : entries.back().depth + 1;
        const bool isInDocument = entry.page >= 0 && entry.page < file.summary().pageCount;
        entries.push_back({entry.title.simplified(), std::clamp(entry.depth, 0, deepest),
                           isInDocument ? entry.page : -1, entry.target});
    }
    return entries;
}

/// Where the heading may stand that `title` names: at most so many places, the first ones. Running text that
/// begins with the same words only counts if no line is all heading.
std::vector<int> headingsIn(const QString& page, const QString& title, int from, size_t most)
{
    std::vector<int> found;
    for (const bool isRunIn : {false, true}) {
        for (auto matches = headingPattern(title, isRunIn).globalMatch(page, from);
             matches.hasNext() && found.size() < most;)
            found.push_back(int(matches.next().capturedStart(1)));
        if (!found.empty())
            break;
    }
    return found;
}

/// The one of `places` that `entry` leads to: contents printed on the same page name its heading too.
int nearestPlace(const std::vector<int>& places, const PdfOutlineEntry& entry, const PageLetters& page)
{
    if (places.size() == 1 || entry.target.isNull() || page.letters.empty())
        return places.front();
    return std::ranges::min(places, {}, [&](int place) {
        return (page.letters[place].box.topLeft() - entry.target).manhattanLength();
    });
}

/// Puts each entry where its heading stands, so that what lies above belongs to the one before. The title
/// can't be opened meanwhile, and each page takes milliseconds: in the longest manuals, one that is alone on
/// its page stays at the top.
void placeWithinPages(PdfFile& file, std::vector<PdfOutlineEntry>& entries)
{
    constexpr size_t mostPagesRead = 400;
    constexpr int longestPageHead = 150; // a heading right below the running head has all of the page
    const QDeadlineTimer deadline(Decoder::timeLimit.load());
    const auto pageOf = [&](size_t index) { return index < entries.size() ? entries[index].page : -1; };
    std::set<int> pages;
    for (const PdfOutlineEntry& entry : entries)
        pages.insert(entry.page);

    std::shared_ptr<const PageLetters> page;
    for (size_t index = 0; index < entries.size() && !deadline.hasExpired(); ++index) {
        PdfOutlineEntry& entry = entries[index];
        const bool isFirst = pageOf(index - 1) != entry.page;
        const bool isAlone = isFirst && pageOf(index + 1) != entry.page;
        if (entry.page < 0 || (isAlone && pages.size() > mostPagesRead))
            continue;
        if (isFirst)
            page = file.letters(entry.page);
        const int from = isFirst ? 0 : entries[index - 1].offset;
        const std::vector<int> places = headingsIn(page->text, entry.title, from, isFirst ? 1 : 20);
        entry.offset = places.empty() ? from : nearestPlace(places, entry, *page);
        if (index == 0 || (isFirst && entry.offset <= longestPageHead))
            entry.offset = 0;
    }
}

} // namespace

PdfSurvey PdfSurvey::take(PdfFile& file)
{
    PdfSurvey survey{.outline = outlineOf(file)};
    placeWithinPages(file, survey.outline);
    survey.pageLabels = file.pageLabels();
    survey.pageSizes = file.pageSizes(file.summary().pageCount);
    return survey;
}

} // namespace formats
