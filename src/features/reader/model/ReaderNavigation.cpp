/*
 * Keeps the slider and the page label in step with the view, and turns a dragged knob or a typed
 * page into a move. The loaded pages become `stops`; their arrival and the view's events make
 * `publishPosition` and `publishPageLabel` work out their values again. `navigate` notes its
 * destination, which stands in for the current location until the view reports the end of that
 * move or a later one. Dragging only previews a stop, and letting go navigates to it.
 */
#include "features/reader/model/ReaderNavigation.h"

#include "core/AnalyticsLogger.h"
#include "core/Log.h"
#include "features/reader/model/BookReaderDelegate.h"
#include "features/reader/model/PageLabel.h"
#include "platform/Text.h"
#include "praxion/PraxionError.h"
#include "praxion/ViewerBookViewController.h"
#include "state/BookViewModel.h"
#include <QCoreApplication>

namespace {

constexpr auto scrollPositionInterval = 1s;

/// Typed as a page, it lets support staff check that crashes are reported.
constexpr QLatin1String testCrashTrigger("**VUZEDOZ**");

[[noreturn]] void generateTestCrash()
{
    // The flag and the message must come before `qFatal`, which ends the process.
    setCrashContextBool(true, "IsTest");
    logMessage("generateTestCrash");
    qFatal("generateTestCrash");
}

/// The engine makes up pages for a title without labels, so that every title is covered evenly, but their
/// numbers cannot be gone to.
QList<ScrubberStop> stopsAtPages(const LXPageLabelCollection& pages, bool hasLabels)
{
    QList<ScrubberStop> stops;
    for (const LXPageLabelToken page : pages.tokens()) {
        // A page without a location is left out, since a stop must be a place to go to.
        if (const auto location = pages.getBookLocation(page))
            stops.append(
                {pages.getChapterTitle(page), hasLabels ? pages.getPageLabel(page) : QString(), *location});
    }
    return stops;
}

/// The labels, and the contents, may begin well into the title.
QList<ScrubberStop> fromTheBeginning(QList<ScrubberStop> stops, const Book& book)
{
    const LXBookLocation beginning(book.id(), formats::Cfi());
    // A first page in spine item 2 gets a stop before it, one in item 0 does not. An empty list
    // stays empty, which `goToPage` takes to mean that no pages are known.
    if (!stops.isEmpty() && stops.first().location.cfi().spineIndex() > 0)
        stops.prepend({book.chapterTitle(beginning), {}, beginning});
    for (ScrubberStop& stop : stops) {
        // With neither text, `spokenText` would have nothing to say for the stop.
        if (stop.chapterTitle.isEmpty() && stop.pageLabel.isEmpty())
            stop.chapterTitle = QCoreApplication::translate("ReaderNavigation", "Beginning of Book");
    }
    return stops;
}

/// The last label that is a number, unless that is the title's first.
std::optional<qint64> largestIntegerLabel(const QList<ScrubberStop>& pages)
{
    // For "i", "1", "2", "Index" the search starts at the end, passes over "Index" and gives 2.
    for (qsizetype index = pages.size() - 1; index > 0; --index) {
        if (const auto number = pageNumber(pages[index].pageLabel))
            return number;
    }
    return std::nullopt;
}

QString spokenText(const ScrubberStop& stop)
{
    return joinNonEmpty({stop.chapterTitle, stop.pageLabel}, ", ");
}

} // namespace

ReaderNavigation::ReaderNavigation(BookViewModel& book, ViewerBookViewController& reader,
                                   const BookReaderDelegate& events)
    : m_reader(reader), m_hasPageLabels(book.hasPageLabels())
{
    // The subscriptions come before the load, so that they are in place when `stops` is set.
    followLocation(events);
    events.deadLinkFollowed.subscribe(
        this, [this] { errorMessages.send(tr("What this link leads to is missing from the title.")); });
    loadPageLabels();
}

Job<> ReaderNavigation::loadPageLabels()
{
    try {
        if (const auto pages = co_await m_reader.book()->getPageLabels()) {
            const QList<ScrubberStop> loaded = stopsAtPages(*pages, m_hasPageLabels);
            // Taken from the pages as loaded: a stop added at the beginning would become the
            // first, and the title's real first page would no longer be passed over. It is also
            // set before `stops`, whose subscriber reads it for the page label.
            m_largestIntegerLabel = largestIntegerLabel(loaded);
            stops.set(ScrubberStops(fromTheBeginning(loaded, *m_reader.book())));
        }
    } catch (const PraxionError&) {
        // `stops` stays empty after a failure, so the slider has nowhere to go and `goToPage`
        // answers false without a message.
        qCWarning(Log::general) << "Unable to load page labels";
    }
}

void ReaderNavigation::followLocation(const BookReaderDelegate& events)
{
    events.didEndMove.subscribe(this, [this](const BookReaderDelegate::Move& move) {
        // Move ids grow, so the end of an older move leaves a newer destination alone: with moves
        // 5 and 6 under way, the end of 5 changes nothing and that of 6 clears it.
        if (move.navigation.id >= m_destinationMove)
            m_destination.reset();
        publishPosition();
    });
    // Scrolling can report far more often than the slider needs, so its position follows at
    // intervals; the end of a move is published at once.
    events.didScrollSubject.dropFirst().throttle(scrollPositionInterval).subscribe(this, [this] {
        publishPosition();
    });
    events.locationDidChange().subscribe(this, [this] { publishPageLabel(); });
    stops.subscribe(this, [this] {
        publishPosition();
        publishPageLabel();
    });
}

void ReaderNavigation::publishPosition()
{
    const ScrubberStops& all = stops.value();
    const int current = all.indexHolding(navigationDestination());
    scrubberValue.set(all.positionOf(current));
    // While the knob is dragged, `scrub` sets this text, and a move that ends meanwhile must not
    // replace it. An index outside the list gives an empty stop and so an empty text.
    if (!scrubbingToastText.value())
        scrubberAccessibilityValue.set(spokenText(all.all().value(current)));
}

void ReaderNavigation::publishPageLabel()
{
    if (!m_hasPageLabels || stops.value().count() == 0)
        return;
    CurrentPageLabel current{m_reader.book()->pageLabel(m_reader.currentLocation()), {}};
    // With 300 as the last number, page "12" is published with "300", but page "iv" without a last
    // page.
    if (m_largestIntegerLabel && pageNumber(current.label))
        current.lastPage = QString::number(*m_largestIntegerLabel);
    // A place without a label keeps the label published before it.
    if (!current.label.isEmpty() && current != currentPageLabelString.value())
        currentPageLabelString.set(current);
}

int ReaderNavigation::navigate(const LXBookLocation& location)
{
    qCDebug(Log::reader).noquote() << "ReaderViewModel:navigationDestination navigate to"
                                   << location.getCFI();

    // Set first, since a view may arrive before it answers. A move that it refuses has no id.
    m_destination = location;
    const int move = m_reader.navigate(location).id;
    if (move == 0)
        m_destination.reset();
    else
        m_destinationMove = move;
    // Runs for a refused move too, which puts the knob back to where the reader is.
    publishPosition();
    return move;
}

LXBookLocation ReaderNavigation::navigationDestination() const
{
    return m_destination.value_or(m_reader.currentLocation());
}

bool ReaderNavigation::goToPage(const QString& label)
{
    if (!m_hasPageLabels || label.isEmpty())
        return false;
    if (label == testCrashTrigger)
        generateTestCrash();

    const QList<ScrubberStop>& pages = stops.value().all();
    // One label per stop, blanks included, so that an index found in `labels` is valid in `pages`.
    QStringList labels;
    for (const ScrubberStop& page : pages)
        labels << page.pageLabel;
    if (const qsizetype index = indexOfPage(labels, label); index >= 0) {
        navigate(pages[index].location);
        return true;
    }
    // Without pages, nothing can be said about whether the label exists, so no error is sent.
    if (!pages.isEmpty())
        errorMessages.send(tr("Page %1 doesn't exist in this title, please try another page.").arg(label));
    return false;
}

void ReaderNavigation::scrub(float position)
{
    if (const auto stop = stops.value().at(position)) {
        scrubbingToastText.set(stop);
        scrubberAccessibilityValue.set(spokenText(*stop));
    }
}

void ReaderNavigation::releaseScrubber(float position)
{
    // Cleared before anything can return, and before `navigate`, whose `publishPosition` leaves
    // the spoken text alone while a stop is still shown here.
    scrubbingToastText.set(std::nullopt);
    const auto stop = stops.value().at(position);
    if (!stop)
        return;
    if (m_hasPageLabels)
        logEvent(AnalyticsEvent::scrubber_change);
    navigate(stop->location);
}
