#include "formats/PdfSurvey.h"

#include "formats/PdfFile.h"
#include "formats/pdf/PdfText.h"

#include <QRegularExpression>

namespace formats {
namespace {

std::vector<PdfOutlineEntry> outlineOf(PdfFile& file, const std::vector<QString>& pageLabels)
{
    std::vector<PdfOutlineEntry> entries;
    for (const PdfOutlineEntry& entry : file.outline()) {
        const int deepest = entries.empty() ? 0 : entries.back().depth + 1;
        const bool isInDocument = entry.page >= 0 && entry.page < file.summary().pageCount;
        entries.push_back({entry.title.simplified(), std::clamp(entry.depth, 0, deepest),
                           isInDocument ? entry.page : -1, entry.target});
        if (isInDocument && entries.back().title.isEmpty())
            entries.back().standIn = PdfFile::tr("Page %1").arg(pageLabels[entry.page]);
    }
    return entries;
}

/// Finds the heading that the contents name `title`, as its first capture. They may leave out its number, and
/// have other quotes and blanks. Nothing else stands on its lines, unless the text runs on after it.
QRegularExpression headingPattern(const QString& title, bool isRunIn)
{
    static const QRegularExpression betweenWords("\\W+", QRegularExpression::UseUnicodePropertiesOption);
    const QString words = title.split(betweenWords, Qt::SkipEmptyParts).join("\\W+");
    // Above a title with a number of its own, one is something else's, such as the page of an entry.
    const bool hasNumber = !words.isEmpty() && words.front().isDigit();
    const QString gap = hasNumber ? R"([^\w\n])" : R"(\W)";
    const QString number = R"((?:\w{0,12}[^\w\n]{0,3}\d[\d.]{0,9})" + gap + "{1,9})?";
    const QString rest = isRunIn ? R"(\b)" : R"([^\w\n]*$)";
    return QRegularExpression(words.isEmpty() ? "(?!)" : "^[^\\w\\n]*(" + number + words + ')' + rest,
                              betweenWords.patternOptions() | QRegularExpression::MultilineOption
                                  | QRegularExpression::CaseInsensitiveOption);
}

/// Where the heading that `title` names may stand on a page, from `start` on.
std::vector<TextExtent> headingsIn(const QString& page, const QString& title, int start, bool isRunIn = false)
{
    std::vector<TextExtent> found;
    for (const auto& match : headingPattern(title, isRunIn).globalMatch(page)) {
        if (match.capturedStart(1) >= start)
            found.push_back({int(match.capturedStart(1)), int(match.capturedEnd(1))});
    }
    return found;
}

/// The one of `places` that `entry` leads to: contents printed on the same page name its heading too.
int nearestPlace(const std::vector<TextExtent>& places, const PdfOutlineEntry& entry, const PageLetters& page)
{
    if (places.size() == 1 || entry.target.isNull() || page.letters.empty())
        return places.front().start;
    const auto distanceTo = [&](const TextExtent& place) {
        return (page.letters[place.start].box.topLeft() - entry.target).manhattanLength();
    };
    return std::ranges::min(places, {}, distanceTo).start;
}

/// Where the heading stands that `entry` names, from `start` on; or else `start`.
int headingOf(const PdfOutlineEntry& entry, const PageLetters& page, int start)
{
    // Running text that begins with the same words only counts if no line is all heading.
    std::vector<TextExtent> places = headingsIn(page.text, entry.title, start);
    if (places.empty())
        places = headingsIn(page.text, entry.title, start, true);
    return places.empty() ? start : nearestPlace(places, entry, page);
}

/// Takes the first line of the text where `entry` leads to, if there is one.
void nameByLine(PdfOutlineEntry& entry, const PageLetters& page, const PageLayout& layout, int start)
{
    constexpr double slack = 1; // some lead to the foot of a line
    const auto isMeant = [&](const PageLine& line) {
        const bool isBelow = line.foot + slack > entry.target.y() && line.box.right() > entry.target.x();
        return line.isText() && (entry.target.isNull() || isBelow);
    };
    const auto line = std::ranges::find_if(layout.lines(), isMeant);
    entry.offset = start;
    if (line == layout.lines().end())
        return;
    entry.offset = std::max(start, line->parts.front().start);
    entry.standIn = readLines(page, layout.page(), {*line}, {}).text().simplified();
}

/// Puts each entry where its heading stands, so that what lies above belongs to the one before. The title
/// can't be opened meanwhile, and each page takes milliseconds: in the longest manuals, one that is alone on
/// its page stays at the top.
void placeWithinPages(PdfFile& file, const PdfText& text, std::vector<PdfOutlineEntry>& entries)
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
        if (entry.title.isEmpty())
            nameByLine(entry, *page, *text.layout(entry.page), from);
        else
            entry.offset = headingOf(entry, *page, from);
        if (index == 0 || (isFirst && entry.offset <= longestPageHead))
            entry.offset = 0;
    }
}

} // namespace

std::vector<TextBlock> PdfSurvey::headingsOn(int page, const QString& characters) const
{
    std::vector<TextBlock> headings;
    for (const PdfOutlineEntry& entry : outline) {
        if (entry.page != page)
            continue;
        const std::vector<TextExtent> places = headingsIn(characters, entry.title, entry.offset);
        const auto free = std::ranges::find_if(places, [&](const TextExtent& place) {
            return std::ranges::none_of(headings, [&](const TextBlock& other) {
                return other.start < place.end && place.start < other.end;
            });
        });
        if (free != places.end())
            headings.push_back({*free, TextBlock::Role::Heading, entry.depth + 1});
    }
    return headings;
}

PdfSurvey PdfSurvey::take(PdfFile& file, const PdfText& text)
{
    PdfSurvey survey{.pageLabels = file.pageLabels()};
    survey.outline = outlineOf(file, survey.pageLabels);
    placeWithinPages(file, text, survey.outline);
    survey.pageSizes = file.pageSizes(file.summary().pageCount);
    return survey;
}

} // namespace formats
