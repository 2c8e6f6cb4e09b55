/*
 * Finds the reader's place among the page labels and decides how a step is made. Navigation,
 * scrolling and new labels lead to `updatePlace()`, which publishes the place and reports that the
 * limits may have changed. `neighbour()` gives the target of a step by label, or nothing, and then
 * the reader view turns its own page.
 */
#include "features/reader/navigation/PageTurner.h"

#include "core/AnalyticsLogger.h"
#include "features/reader/model/ReaderViewModel.h"

namespace {

constexpr auto settlingTime = 1s;

/// Leaves out the headings inside a page, so that each step reaches another page or chapter.
QList<PageLabel> pageStarts(QList<PageLabel> labels)
{
    // Only adjacent repeats are dropped, and the first of them stays. Labels 5, 5, 6 in one
    // chapter become 5, 6, but a page 5 that runs on into the next chapter is kept twice, as the
    // spine index differs.
    const auto repeats = std::ranges::unique(labels, [](const PageLabel& first, const PageLabel& second) {
        return first.label == second.label
               && first.location.cfi().spineIndex() == second.location.cfi().spineIndex();
    });
    labels.erase(repeats.begin(), repeats.end());
    return labels;
}

} // namespace

PageTurner::PageTurner(ReaderViewModel& reader, QObject* parent) : QObject(parent), m_reader(reader)
{
    // The engine makes up numbers for a title without labels, but they are not the publisher's.
    if (reader.bookViewModel->hasPageLabels()) {
        // Without this subscription `pages` stays empty, so `neighbour()` finds nothing and each
        // step is a page turn.
        reader.pageLabelsCoordinator.pageLabels.subscribe(this, [this](const QList<PageLabel>& labels) {
            pages.set(pageStarts(labels));
            updatePlace();
        });
    }
    followReader();
}

void PageTurner::followReader()
{
    const BookReaderDelegate& events = m_reader.bookReaderDelegate;
    events.didNavigateSubject.subscribe(this, [this] { updatePlace(); });
    events.didScrollSubject.subscribe(this, [this] {
        if (!m_settling.isActive())
            updatePlace();
    });

    events.didStartLoadingPage.subscribe(this, [this] { m_pageIsAtBottom = false; });
    events.didScrollToEndSubject.subscribe(this, [this](const BookReaderDelegate::ContentEnd& end) {
        m_pageIsAtBottom = end.atEnd;
        limitsChanged.send();
    });

    const ContentSettings& settings = m_reader.settings;
    // `neighbour()` reads one or the other of these, depending on the kind of title, so a change
    // of either may change the limits.
    merge(settings.continuousScrollingIsOn, settings.isPaginated).subscribe(this, [this] {
        limitsChanged.send();
    });
}

void PageTurner::updatePlace()
{
    const LXBookLocation location = m_reader.navigation.navigationDestination();
    // While there is no location the last place stays published.
    if (!location.isEmpty()) {
        // Before the first label, -1 is raised to 0 and the first label is shown. In an empty list
        // `value()` gives a default entry, whose label is empty.
        const QString label = pages.value().value(std::max<qsizetype>(indexOfPage(location), 0)).label;
        place.set({label, m_reader.bookViewModel->book->chapterTitle(location)});
    }
    limitsChanged.send();
}

qsizetype PageTurner::indexOfPage(const LXBookLocation& location) const
{
    const QList<PageLabel>& all = pages.value();
    // The labels must be in order of location. With starts at 10, 20 and 30, location 20 gives 1,
    // 25 gives 1 as well, and 5 gives -1.
    return std::ranges::upper_bound(all, location, {}, &PageLabel::location) - all.begin() - 1;
}

std::optional<LXBookLocation> PageTurner::neighbour(int step) const
{
    const ContentSettings& settings = m_reader.settings;
    const bool scrolls = m_reader.navigationProtocol.isBookReflowable()
                             ? !settings.isPaginated.value()
                             : settings.continuousScrollingIsOn.value();
    const qsizetype index = indexOfPage(m_reader.navigation.navigationDestination());
    // A negative index also covers an empty list. At the bottom a step on is left to the reader
    // view, while a step back can still go by label.
    if (!scrolls || index < 0 || (step > 0 && m_pageIsAtBottom))
        return std::nullopt;
    // An index outside the list gives a default entry with an empty location, so the first and
    // last pages need no check of their own.
    const LXBookLocation start = pages.value().value(index + step).location;
    return start.isEmpty() ? std::nullopt : std::optional(start);
}

bool PageTurner::hasNextPage() const
{
    return neighbour(1) || m_reader.navigationProtocol.hasNextPage();
}

bool PageTurner::hasPreviousPage() const
{
    return neighbour(-1) || m_reader.navigationProtocol.hasPreviousPage();
}

void PageTurner::goToNextPage(bool forcePageTurn)
{
    if (const auto start = neighbour(1); start && !forcePageTurn)
        return jump(*start);
    // Only page turns of the reader view are logged, not steps by label.
    logEvent(AnalyticsEvent::jump_next, {{"lxbid", m_reader.bookViewModel->bookid}});
    m_reader.navigationProtocol.nextPage();
}

void PageTurner::goToPreviousPage()
{
    if (const auto start = neighbour(-1))
        return jump(*start);
    logEvent(AnalyticsEvent::jump_previous, {{"lxbid", m_reader.bookViewModel->bookid}});
    m_reader.navigationProtocol.previousPage();
}

void PageTurner::jump(const LXBookLocation& location)
{
    m_pageIsAtBottom = false;
    // The timer starts before the navigation, so that scrolling caused by it is already held off.
    // When it ends, the place is worked out once from where the reader has come to rest.
    m_settling.start(settlingTime, [this] { updatePlace(); });
    m_reader.navigation.navigate(location);
    // To the reader this is a page turn, which leaves no way back.
    m_reader.navigationProtocol.clearNavigationHistory();
}
