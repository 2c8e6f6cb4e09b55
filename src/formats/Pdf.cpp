#include "formats/Pdf.h"

#include "formats/pdf/Headings.h"
#include "formats/pdf/Hyphens.h"
#include "formats/pdf/PdfCache.h"

#include <limits>

namespace formats {
namespace {

/// Many programs put in the name of the file that they printed, or of an empty page.
QString titleIn(const PdfSummary& summary)
{
    static const QRegularExpression standIn(
        R"(^(Microsoft \w+ - .*|.*\.(dvi|e?ps|pdf|tex|docx?|rtf|odt|pptx?|xlsx?|indd|qxd)|\W*(untitled|title)\W*\d*)"
        R"(|(document|slide|presentation) ?\d+|PowerPoint Presentation)$)",
        QRegularExpression::CaseInsensitiveOption);
    const QString title = summary.title.simplified();
    return title.contains(standIn) ? QString() : title;
}

Metadata metadataOf(const PdfSummary& summary)
{
    Metadata metadata{.title = titleIn(summary),
                      .authors = {summary.author.simplified()},
                      .date = summary.date,
                      .description = summary.subject.simplified()};
    metadata.authors.removeAll(QString());
    return metadata;
}

bool isReadOn(const TextBlock& block)
{
    return block.role != TextBlock::Role::Running && block.role != TextBlock::Role::Note;
}

/// With which the page goes on from the one before; null if it has no text.
const TextBlock* firstOfText(const SectionText& page)
{
    const auto found = std::ranges::find_if(page.blocks(), isReadOn);
    return found == page.blocks().end() ? nullptr : &*found;
}

const TextBlock* lastOfText(const SectionText& page)
{
    const auto found = std::ranges::find_if(page.blocks().rbegin(), page.blocks().rend(), isReadOn);
    return found == page.blocks().rend() ? nullptr : &*found;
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

Pdf::Pdf(const QString& filePath, QString cachePath)
    : m_file(filePath), m_metadata(metadataOf(m_file.summary())), m_filePath(filePath),
      m_cachePath(std::move(cachePath))
{}

Pdf::Pdf(const QByteArray& data) : m_file(data), m_metadata(metadataOf(m_file.summary())) {}

const PdfSurvey& Pdf::survey() const
{
    const std::scoped_lock lock(m_surveying);
    const PdfCache<PdfSurvey> cache(m_cachePath, m_filePath, PdfSurvey::version);
    if (!m_survey)
        m_survey = cache.load();
    if (!m_survey || std::ssize(m_survey->pageSizes) != sectionCount()) {
        m_survey = PdfSurvey::take(m_file);
        cache.save(*m_survey);
    }
    return *m_survey;
}

QImage Pdf::readCover(QSize bounds) const
{
    constexpr QSize largestCover{2048, 2048};
    const QSizeF size =
        m_file.pageSizes(1).front().scaled(bounds.boundedTo(largestCover), Qt::KeepAspectRatio);
    return m_file.draw(0, size.toSize());
}

Navigation Pdf::readNavigation() const
{
    Navigation navigation{.hasOwnPageLabels = true};
    for (const PdfOutlineEntry& entry : survey().outline) {
        const auto place =
            entry.page < 0 ? std::nullopt : std::optional(Cfi::inPdf(entry.page, entry.offset));
        navigation.contents.push_back({entry.title, entry.depth, place});
    }
    for (const QString& label : survey().pageLabels)
        navigation.pages.push_back({label, Cfi::inPdf(int(navigation.pages.size()))});
    return navigation;
}

/// A paragraph that goes on overleaf is found whole, on the page where it begins.
SectionContent Pdf::readSection(int index) const
{
    SectionContent content;
    if (index < 0 || index >= sectionCount())
        return content;
    const SectionText text = read(index);
    const bool comesFromBefore = goesOnOverleaf(index - 1);
    const TextBlock *first = firstOfText(text), *last = lastOfText(text);
    for (const TextBlock& block : text.blocks()) {
        if (&block == first && comesFromBefore)
            continue;
        content.passages.push_back(text.passageOf(block));
        if (&block == last)
            appendOverleaf(content.passages.back(), index);
    }
    return content;
}

void Pdf::appendOverleaf(Passage& passage, int page) const
{
    for (bool isAll = true; isAll && goesOnOverleaf(page); ++page) {
        const SectionText next = read(page + 1);
        const TextBlock* first = firstOfText(next);
        passage.append(next.passageOf(*first), gapAfter(page));
        isAll = first == lastOfText(next);
    }
}

SectionText Pdf::readText(int index) const
{
    const bool exists = index >= 0 && index < sectionCount();
    return exists ? read(index, headingsOn(index, m_file.letters(index)->text)) : SectionText(index);
}

SectionText Pdf::read(int index, const std::vector<TextBlock>& headings) const
{
    const auto letters = m_file.letters(index);
    return readLines(*letters, index, layout(index)->lines(),
                     {.language = m_metadata.language,
                      .elsewhere = spellingsFor(letters->text, index),
                      .headings = headings,
                      .spans = wordsOverPageEnds(index)});
}

QString Pdf::textIn(const CfiRange& range) const
{
    QString text;
    const int last = std::min(range.end.spineIndex(), sectionCount() - 1);
    for (int page = range.start.spineIndex(); page <= last; ++page) {
        const auto letters = m_file.letters(page);
        const std::vector<PageLine> lines = layout(page)->linesIn(range);
        const QString part = readLines(*letters, page, withoutSharedIndent(lines),
                                       {.elsewhere = spellingsFor(letters->text, page)})
                                 .text();
        if (part.isEmpty())
            continue;
        if (!text.isEmpty())
            text += gapAfter(page - 1);
        text += part;
    }
    return text;
}

QString Pdf::gapAfter(int page) const
{
    if (const auto word = brokenWordAfter(page))
        return word->spelledRest.chopped(word->rest.length());
    const auto here = layout(page);
    const PageLine* last = here->lastOfText();
    return goesOnOverleaf(page) && last->kind != PageLine::Kind::Program ? " " : "\n";
}

std::shared_ptr<const PageLayout> Pdf::layout(int index) const
{
    {
        const std::scoped_lock lock(m_layoutsMutex);
        if (const auto* known = m_layouts[index])
            return *known;
    }
    const auto layout = std::make_shared<const PageLayout>(*m_file.letters(index), index, habits());
    const std::scoped_lock lock(m_layoutsMutex);
    m_layouts.insert(index, new std::shared_ptr(layout));
    return layout;
}

const PdfHabits& Pdf::habits() const
{
    const std::scoped_lock lock(m_measuring);
    const PdfCache<PdfHabits> cache(m_cachePath.isEmpty() ? QString() : m_cachePath + habitsSuffix,
                                    m_filePath, PdfHabits::version);
    if (!m_habits)
        m_habits = cache.load();
    if (!m_habits) {
        m_habits = PdfHabits::measure(sectionCount(), [this](int page) { return m_file.letters(page); });
        cache.save(*m_habits);
    }
    return *m_habits;
}

/// The next page may also begin with something else, such as a caption.
std::optional<Pdf::BrokenWord> Pdf::brokenWordAfter(int page) const
{
    if (page < 0 || page + 1 >= sectionCount())
        return std::nullopt;
    const auto here = layout(page), there = layout(page + 1);
    const PageLine *last = here->lastOfText(), *first = there->firstOfText();
    if (!last || last->hyphen < 0 || !first)
        return std::nullopt;
    const QString text = m_file.letters(page)->text;
    const int start = first->parts.front().start;
    const QString before = wordBefore(text, last->hyphen),
                  after = wordAfter(m_file.letters(page + 1)->text, start);
    if (before.isEmpty() || after.isEmpty() || !after.front().isLower())
        return std::nullopt;
    return BrokenWord{{last->hyphen - int(before.size()), last->hyphen},
                      {start, start + int(after.size())},
                      hyphenBetween(before, after, spellingsFor(text, page)) + after};
}

std::vector<TextSpan> Pdf::wordsOverPageEnds(int index) const
{
    std::vector<TextSpan> words;
    if (const auto word = brokenWordAfter(index - 1))
        words.push_back({word->rest, TextSpan::Kind::BrokenEnd});
    if (const auto word = brokenWordAfter(index))
        words.push_back({word->start, TextSpan::Kind::BrokenStart, word->spelledRest});
    return words;
}

bool Pdf::goesOnOverleaf(int index) const
{
    if (index < 0 || index + 1 >= sectionCount())
        return false;
    const auto next = layout(index + 1);
    const PageLine* first = next->firstOfText();
    return first && !first->beginsBlock && layout(index)->endsWithinBlock();
}

QString Pdf::spellingsFor(QStringView text, int index) const
{
    if (!text.contains(brokenWord))
        return {};
    constexpr int reach = 5;
    const int last = std::min(index + reach, sectionCount() - 1);
    QString pages;
    for (int page = std::max(index - reach, 0); page <= last; ++page)
        pages += m_file.letters(page)->text + u'\n';
    return pages;
}

/// Only the contents know of any.
std::vector<TextBlock> Pdf::headingsOn(int index, const QString& characters) const
{
    std::vector<TextBlock> headings;
    for (const PdfOutlineEntry& entry : survey().outline) {
        if (entry.page != index)
            continue;
        for (const auto& match : headingPattern(entry.title).globalMatch(characters)) {
            const TextExtent lines{int(match.capturedStart(1)), int(match.capturedEnd(1))};
            const bool isTaken = std::ranges::any_of(headings, [&](const TextBlock& each) {
                return each.start < lines.end && lines.start < each.end;
            });
            if (lines.start >= entry.offset && !isTaken) {
                headings.push_back({lines, TextBlock::Role::Heading, entry.depth + 1});
                headings.back().language = m_metadata.language;
                break;
            }
        }
    }
    return headings;
}

} // namespace formats
