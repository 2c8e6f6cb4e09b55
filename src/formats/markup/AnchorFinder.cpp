/*
 * Finds where a chapter's ids, page breaks and evenly sized pages lie, along with its heading.
 * While the walker goes through the tree, enter() puts ids and labels on a waiting list, and
 * reachContent() gives them a place as soon as a text or a picture appears. The same method weighs
 * what is shown and begins a new even page when one is full. find() places whatever still waits at
 * the end.
 */
#include "formats/markup/AnchorFinder.h"

#include "formats/markup/TexFormulas.h"

#include <cstring>

namespace formats {
namespace {

/// Counted in UTF-8, so a page of ideographs holds fewer characters, as it does in print.
constexpr qsizetype bytesPerPage = 2000;
// A fifth of a page, so five pictures in a row fill one.
constexpr qsizetype bytesPerPicture = 400;
constexpr size_t mostAnchors = 100'000;

} // namespace

QString AnchorFinder::pageLabelOf(xml::Node pageBreak)
{
    for (const char* name : {"aria-label", "title"}) {
        if (const QString label = xml::attribute(pageBreak, name).simplified(); !label.isEmpty())
            return label;
    }
    // A page break may also be wrapped around real content, whose whole text would be no label.
    return isBareMark(pageBreak) ? xml::text(pageBreak) : QString();
}

ChapterAnchors AnchorFinder::find(xml::Node root, int spineIndex)
{
    AnchorFinder finder(spineIndex);
    // The first even page is the chapter's start, and Navigation's count of pages skips it for
    // that reason.
    finder.m_anchors.evenPages.emplace_back(spineIndex);
    finder.walk(root);
    // Anchors behind the last content have nothing to wait for, so they go where the first of them
    // stood, or to the start of a chapter that shows nothing.
    finder.placeWaitingAnchors(finder.m_hasContent ? finder.m_firstWaiting : Cfi(spineIndex));
    if (finder.m_anchors.heading.isEmpty())
        finder.m_anchors.heading = xml::text(xml::descendant(root, "title"));
    return std::move(finder.m_anchors);
}

void AnchorFinder::enter(xml::Node element)
{
    const std::string_view name = element.name();
    // The place is noted only when the lists go from empty to filled, so m_firstWaiting stays with
    // the first of several anchors in a row.
    const bool wasWaiting = !m_waitingIds.isEmpty() || !m_waitingLabels.isEmpty();
    addIdsOf(element);
    // Nothing else looks inside, where many old books have the anchors of their index.
    if (isMarginNumber(element)) {
        for (const xml::Node anchor : xml::descendants(element, "a"))
            addIdsOf(anchor);
    }
    if (isPageBreak(element))
        m_waitingLabels << pageLabelOf(element);
    if (!wasWaiting && (!m_waitingIds.isEmpty() || !m_waitingLabels.isEmpty()))
        m_firstWaiting = here();

    if (isHeading(name) && !std::exchange(m_hasHeading, true))
        m_anchors.heading = xml::text(element);
    if (xml::isOneOf(name, {"img", "image", "svg", "video", "audio", "object", "iframe"}))
        reachContent(bytesPerPicture);
}

void AnchorFinder::addIdsOf(xml::Node element)
{
    if (const auto id = element.attribute("id"))
        m_waitingIds << QString::fromUtf8(id.value());
    if (const auto oldStyleId = element.attribute("name");
        oldStyleId && std::string_view(element.name()) == "a")
        m_waitingIds << QString::fromUtf8(oldStyleId.value());
}

void AnchorFinder::leave(xml::Node)
{
    // The steps still include the element being left, so one less is the count of its open
    // ancestors.
    m_stepsWithContent = std::min(m_stepsWithContent, steps().size() - 1);
}

void AnchorFinder::visitText(const char* utf8)
{
    const char* visible = utf8 + std::strspn(utf8, " \t\n");
    const qsizetype length = TexFormulas::lengthShown(visible);
    if (length == 0)
        return;
    reachContent(length);
    // The last step is the text's own and no open element. If it were counted, an anchor at the
    // start of an element right behind this text would be placed inside that element and not at
    // it.
    m_stepsWithContent = steps().size() - 1;
    if (length > 2 * bytesPerPage)
        splitIntoPages(QString::fromUtf8(utf8));
}

void AnchorFinder::reachContent(qsizetype weight)
{
    const bool isPageFull = m_bytesOnPage >= bytesPerPage;
    if (isPageFull || !m_waitingIds.isEmpty() || !m_waitingLabels.isEmpty()) {
        // Cuts the path behind the outermost element that has shown nothing yet. With the path 2,
        // 4, 1, where only element 2 has shown something, the place is 2, 4. The very first
        // content gets an empty path, the chapter's start.
        const Cfi location(spineIndex(),
                           m_hasContent ? steps().mid(0, m_stepsWithContent + 1) : QList<int>());
        placeWaitingAnchors(location);
        if (isPageFull) {
            m_anchors.evenPages.push_back(location);
            m_bytesOnPage = 0;
        }
    }
    m_bytesOnPage += weight;
    m_stepsWithContent = steps().size();
    m_hasContent = true;
}

void AnchorFinder::placeWaitingAnchors(const Cfi& location)
{
    for (const QString& id : std::exchange(m_waitingIds, {})) {
        // Where an id occurs twice, the first one counts.
        if (size_t(m_anchors.ids.size()) < mostAnchors && !m_anchors.ids.contains(id))
            m_anchors.ids.insert(id, location);
    }
    for (const QString& label : std::exchange(m_waitingLabels, {})) {
        if (m_anchors.pageBreaks.size() < mostAnchors && !label.isEmpty())
            m_anchors.pageBreaks.push_back({label, location});
    }
}

void AnchorFinder::splitIntoPages(const QString& text)
{
    // Goes on from each 2000th character to the next space and begins the page behind it: a space
    // at 2006 gives a page at 2007, and the search resumes at 4006. It stops where 1000 characters
    // or fewer would be left after the space, or where no space follows.
    for (qsizetype at = bytesPerPage;
         (at = text.indexOf(u' ', at)) > 0 && at + bytesPerPage / 2 < text.size(); at += bytesPerPage)
        m_anchors.evenPages.push_back(here().advancedBy(int(at) + 1));
}

} // namespace formats
