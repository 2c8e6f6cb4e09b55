/*
 * Turns the links of a navigation document into places in the text, and makes up contents or pages
 * where their list is empty. The Resolver's constructor first notes which ids each spine section
 * is asked for, then reads the chapters in parallel, every task writing to its own Section. That
 * order matters, since reading drops the ids that nobody has asked for. After that, resolve() just
 * combines the results: contents come from the list or from headings, pages from the list, from
 * page break marks or at last from an even split by size.
 */
#include "formats/epub/NavigationResolver.h"

#include "formats/Chapter.h"
#include "formats/Epub.h"

#include <QFileInfo>
#include <QSemaphore>
#include <QSet>
#include <QThreadPool>
#include <QtConcurrentMap>

#include <map>

namespace formats {
namespace {

using Link = NavigationDocument::Link;

// Bounds the pages that come from marks or from the even split. Pages that the title lists itself
// aren't cut here.
constexpr size_t mostPages = 100'000;

/// Pages at one place, as after a blank one, keep their order.
std::vector<PageTarget> inReadingOrder(const std::vector<PageTarget>& pages)
{
    // A multimap sorts by place and keeps equal keys in the order of insertion. The hint at the
    // end makes this cheap where the pages are in order already, and still puts an equal one
    // behind its equals.
    std::multimap<Cfi, QString> labels;
    for (const PageTarget& page : pages)
        labels.emplace_hint(labels.end(), page.location, page.label);
    std::vector<PageTarget> sorted;
    for (const auto& [location, label] : labels)
        sorted.push_back({label, location});
    return sorted;
}

/// Parsing takes many times a chapter's size, so the large ones of all titles take turns. Those that would
/// take all the room have a turn of their own, or a title made to be slow would hold up the others.
ChapterAnchors anchorsOf(const Epub& epub, int index)
{
    constexpr int megabytesAtOnce = 12;
    static QSemaphore room(megabytesAtOnce);
    static QSemaphore turn(1);
    // The shift rounds down to whole mebibytes, so a chapter of less than one takes a share of 0
    // and doesn't wait. One of 5.5 takes 5 of the 12 shares, and one of 12 or more goes through
    // `turn` instead, one at a time.
    const qint64 megabytes = epub.sizeOf(epub.package().spine[index].path) >> 20;
    const bool isHuge = megabytes >= megabytesAtOnce;
    QSemaphore& gate = isHuge ? turn : room;
    const int share = isHuge ? 1 : int(megabytes);
    gate.acquire(share);
    // Gives the share back after the anchors have been taken, and also when chapter() throws.
    // Without that, the shares would be lost for the rest of the program's run.
    const QSemaphoreReleaser releaser(gate, share);
    return epub.chapter(index).anchors();
}

class Resolver
{
public:
    Resolver(const Epub& epub, const NavigationDocument& lists)
        : m_epub(epub), m_lists(lists), m_sections(epub.sectionCount())
    {
        // Each parallel task gets nothing but its Section, so the section has to know its own
        // place in the spine.
        for (int index = 0; index < epub.sectionCount(); ++index)
            m_sections[index].index = index;
        noteWantedIds(lists.contents);
        noteWantedIds(lists.pages);
        QThreadPool readers; // the global pool is left to Qt, which needs it for drawing
        // Blocks until all sections are read, so resolve() needs no lock. The vector must not
        // change its size meanwhile, as the tasks hold references into it.
        QtConcurrent::blockingMap(&readers, m_sections, [this](Section& section) { read(section); });
    }

    Navigation resolve() const
    {
        Navigation navigation{m_lists.contents.empty() ? contentsFromHeadings() : listedContents(),
                              m_lists.pages.empty() ? markedPages() : listedPages()};
        // Asked before numbers are made up, so it's true for listed and for marked pages, and
        // false for counted ones. It's false too if the list has links but none of them leads
        // anywhere.
        navigation.hasOwnPageLabels = !navigation.pages.empty();
        if (!navigation.hasOwnPageLabels)
            navigation.pages = numberedPages();
        navigation.pages = inReadingOrder(navigation.pages);
        return navigation;
    }

private:
    struct Section
    {
        int index = 0;
        bool lendsTitle = false; ///< to a row of the contents that has none
        QSet<QString> wantedIds;
        ChapterAnchors anchors;
    };

    std::optional<int> sectionOf(const Link& link) const
    {
        return link.target ? m_epub.spineIndexOf(link.target->path) : std::nullopt;
    }

    void noteWantedIds(const std::vector<Link>& links)
    {
        for (const Link& link : links) {
            const auto index = sectionOf(link);
            if (index && !link.target->fragment.isEmpty())
                m_sections[*index].wantedIds << link.target->fragment;
            if (index && link.label.isEmpty())
                m_sections[*index].lendsTitle = true;
        }
    }

    void read(Section& section) const
    try {
        // A chapter is parsed only if a link needs one of its ids or its title, or if contents or
        // pages must be made up, which takes the headings, page breaks and even pages of all
        // chapters.
        if (section.wantedIds.isEmpty() && !section.lendsTitle && !m_lists.contents.empty()
            && !m_lists.pages.empty())
            return;
        section.anchors = anchorsOf(m_epub, section.index);
        // A chapter may have very many ids, and these stay in memory for all sections at once, so
        // those without a link go. squeeze() then frees the room that the removed ones leave in
        // the table.
        section.anchors.ids.removeIf([&](const auto& id) { return !section.wantedIds.contains(id.key()); });
        section.anchors.ids.squeeze();
    } catch (const FormatError&) {
        // Links into an unreadable chapter lead to its start, where the reader is told what is wrong.
    }

    std::optional<Cfi> follow(const Link& link) const
    {
        if (link.target && link.target->fragment.startsWith(u"epubcfi("))
            return m_epub.locate(link.target->path, link.target->fragment);
        const auto index = sectionOf(link);
        if (!index)
            return {};
        // An empty fragment or an id that the chapter doesn't have leads to the start of the
        // chapter.
        return m_sections[*index].anchors.ids.value(link.target->fragment, Cfi(*index));
    }

    QString titleOf(const Section& section) const
    {
        const QString& heading = section.anchors.heading;
        // The name up to its first dot, so "text/ch01.xhtml" without a heading becomes "ch01".
        return heading.isEmpty() ? QFileInfo(m_epub.package().spine[section.index].path).baseName() : heading;
    }

    std::vector<ContentsEntry> listedContents() const
    {
        std::vector<ContentsEntry> entries;
        for (const Link& link : m_lists.contents) {
            const bool isCover = link.label.compare(u"cover", Qt::CaseInsensitive) == 0
                                 || (link.target && link.target->path == m_epub.package().coverPagePath
                                     && link.target->fragment.isEmpty());
            const auto section = link.label.isEmpty() ? sectionOf(link) : std::nullopt;
            // A label of the list's own is kept, and just an empty one is replaced by the
            // chapter's title. A cover counts as such only as the very first entry.
            entries.push_back({section ? titleOf(m_sections[*section]) : link.label, link.depth, follow(link),
                               isCover && entries.empty()});
        }
        // A heading without a link leads where its first child does.
        for (size_t child = entries.size() - 1; child > 0; --child) {
            if (ContentsEntry& parent = entries[child - 1];
                !parent.location && parent.depth < entries[child].depth)
                parent.location = entries[child].location;
        }
        return entries;
    }

    std::vector<ContentsEntry> contentsFromHeadings() const
    {
        std::vector<ContentsEntry> entries;
        for (const Section& section : m_sections) {
            if (m_epub.package().spine[section.index].isLinear)
                entries.push_back({titleOf(section), 0, Cfi(section.index)});
        }
        return entries;
    }

    std::vector<PageTarget> listedPages() const
    {
        std::vector<PageTarget> pages;
        for (const Link& link : m_lists.pages) {
            if (const auto location = follow(link))
                pages.push_back({link.label, *location});
        }
        return pages;
    }

    std::vector<PageTarget> markedPages() const
    {
        std::vector<PageTarget> pages;
        for (const Section& section : m_sections) {
            for (const auto& [label, location] : section.anchors.pageBreaks) {
                if (pages.size() < mostPages)
                    pages.push_back({label, location});
            }
        }
        return pages;
    }

    std::vector<PageTarget> numberedPages() const
    {
        std::vector<PageTarget> pages;
        const auto add = [&](const Cfi& location) {
            pages.push_back({QString::number(pages.size() + 1), location});
        };
        for (const Section& section : m_sections) {
            add(Cfi(section.index));
            if (m_epub.package().spine[section.index].layout == Layout::Fixed)
                continue;
            // Starts at 1 because the first even page is the chapter's start, which has just been
            // added. A section with three even pages thus gives three pages, and one that couldn't
            // be read still gives one.
            for (size_t page = 1; page < section.anchors.evenPages.size() && pages.size() < mostPages; ++page)
                add(section.anchors.evenPages[page]);
        }
        return pages;
    }

    const Epub& m_epub;
    const NavigationDocument& m_lists;
    std::vector<Section> m_sections;
};

} // namespace

Navigation resolveNavigation(const Epub& epub, const NavigationDocument& lists)
{
    return Resolver(epub, lists).resolve();
}

} // namespace formats
