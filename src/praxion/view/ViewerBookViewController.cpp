/*
 * Opens a title and shows it in one view, leaving most of the work to parts that share a
 * ReaderContext. Opening comes first: the publication is opened, a renderer is picked for its
 * format, and only then is the controller built. Setters write to the shared settings, and a
 * subscription passes those on to the renderer, while moves go to the navigator and selections to
 * the interaction. Navigation starts once, soon after the first show, and the placeholder covers
 * the renderer until the navigator is about to report a move.
 */
#include "praxion/ViewerBookViewController.h"

#include "formats/Epub.h"
#include "formats/Pdf.h"
#include "formats/SharedDecoders.h"
#include "praxion/PraxionError.h"
#include "praxion/content/TitleContent.h"
#include "praxion/view/Navigator.h"
#include "praxion/view/PageInteraction.h"
#include "praxion/view/Placeholder.h"
#include "praxion/view/Printing.h"
#include "praxion/view/ReaderInput.h"
#include "praxion/view/epub/BookPage.h"
#include "praxion/view/epub/EpubRenderer.h"
#include "praxion/view/pdf/PdfRenderer.h"
#include "praxion/view/speech/SpeechController.h"
#include "praxion/view/speech/SpeechFollower.h"
#include "praxion/view/text/CaretReading.h"

#include <QPagedPaintDevice>
#include <QStackedLayout>

namespace {

using Fit = ReaderSettings::Fit;

// Sorts failures into BookOpenError kinds. The checks that need no file come first, and a
// PraxionError from the open itself is sorted afterwards. The book is taken by value so that it
// outlives the suspension.
Task<std::shared_ptr<formats::Publication>> openPublication(BookPtr book)
{
    if (book->contentKind() == LXContentKindEnum::Deprecated)
        throw BookOpenError(BookOpenError::Kind::RetiredFormat);
    const auto content = book->content();
    if (!content)
        throw BookOpenError(BookOpenError::Kind::NotDownloaded);
    try {
        co_return co_await content->open();
    } catch (const PraxionError& error) {
        // Looked at only once the open has failed, and before damage is considered, so a file that
        // has gone is reported as missing and not as corrupted.
        if (!QFile::exists(content->filePath()))
            throw BookOpenError(BookOpenError::Kind::FileMissing);
        // The cure for a damaged title is to download it again, which would only lose a side-loaded one.
        const auto kind = book->isSideLoaded() ? BookOpenError::Kind::Other : BookOpenError::Kind::Corrupted;
        throw BookOpenError(kind, error.message());
    }
}

// The try covers the whole body, so a FormatError from either renderer's constructor or from the
// awaited work leaves as a BookOpenError of kind Other.
Task<Renderer*> makeRenderer(BookPtr book, std::shared_ptr<formats::Publication> publication)
try {
    if (const auto epub = std::dynamic_pointer_cast<formats::Epub>(publication))
        co_return new EpubRenderer(epub, book->title());

    // The cast is unchecked: whatever is not an Epub has to be a Pdf by the time it gets here.
    const auto pdf = std::static_pointer_cast<const formats::Pdf>(publication);
    // The lambda holds its own pointer to the pdf, which keeps the document alive while the source
    // is built. The renderer is a widget and is made out here, not in the lambda.
    const auto source = co_await inBackground([pdf] { return std::make_shared<PdfSource>(pdf); });
    co_return new PdfRenderer(source, book->title());
} catch (const formats::FormatError& error) {
    throw BookOpenError(BookOpenError::Kind::Other, error.message());
}

} // namespace

// Members are built in the order they are declared and destroyed in reverse. The context comes
// first because the others are built from it, and the caret and the input come after the navigator
// and the interaction they are given. Moving a declaration can hand a part a reference to
// something not yet built.
struct ViewerBookViewController::Parts
{
    // The book is moved into the context before anything else is built, which is why
    // pointsOfInterest takes it from context.book.
    Parts(BookPtr book, Renderer* renderer, QWidget* view)
        : context{std::move(book), renderer}, interaction(context, view),
          caret(context, navigator, interaction, view), placeholder(new Placeholder(view))
    {
        pointsOfInterest.highlightAwaitingNote.subscribe(
            &interaction,
            [this](std::optional<LXHighlightToken> token) { interaction.setHighlightAwaitingNote(token); });
        QObject::connect(&speechFollower, &SpeechFollower::settled, &caret, &CaretReading::followVoice);
    }

    const ReaderSettings& settings() const { return context.settings.value(); }
    // Setters pass a lambda that alters the settings in place, so a rule that ties two settings
    // together can be kept within one change.
    void change(const std::function<void(ReaderSettings&)>& how) { edit(context.settings, how); }
    void reportPageGeometry();

    ReaderContext context;
    Navigator navigator{context};
    PageInteraction interaction;
    CaretReading caret;
    ReaderInput input{context, navigator, interaction, caret};
    LXContentPointOfInterestSet pointsOfInterest{context.renderer, context.book->observeHighlights()};
    LXBookContentControls contentControls{context.settings, context.renderer->traits().asksForPages};
    LXAppearance appearance{context.settings};
    // The callback reads the interaction and the caret when it is called. Declared after both, the
    // follower is destroyed before either.
    SpeechFollower speechFollower{context, navigator,
                                  [this] { return interaction.isUnderWay() || caret.hasSelection(); }};
    // Belongs to the view as a child widget, not to this struct.
    Placeholder* placeholder;
    bool hasBeenShown = false;
    // Zero, so that the first real scale counts as a change.
    double reportedScale = 0;
    // Without a value until the first report, so even an empty page size is told to the delegate
    // once.
    std::optional<QSizeF> reportedPageSize;
};

// Runs on every viewport change but tells the delegate only what differs from the last report:
// std::exchange stores the new value and gives back the old one to compare.
void ViewerBookViewController::Parts::reportPageGeometry()
{
    const Viewport viewport = context.renderer->viewport();
    if (std::exchange(reportedPageSize, viewport.pageSize) != viewport.pageSize)
        context.delegate().currentPageSizeUpdated(!viewport.pageSize.isEmpty(), viewport.pageSize);
    if (context.renderer->traits().isReflowable || viewport.pageSize.isEmpty())
        return;

    const double scale = context.renderer->scale();
    // Negative in a direction where the page overflows the view. A 600 by 900 page at scale 0.8
    // takes 480 by 720, so a 1000 by 800 view has 520 by 80 to spare and the size is valid; at
    // scale 1 the height is short by 100 and it is not.
    const QSizeF spare = context.renderer->size() - viewport.pageSize * scale;
    if (std::exchange(reportedScale, scale) != scale)
        context.delegate().fixedLayoutScaleDidChange(scale, spare.isValid());
}

Task<std::unique_ptr<ViewerBookViewController>> ViewerBookViewController::create(BookPtr book,
                                                                                 Book::Opening opening)
{
    // First, and not alongside: the web engine edits the environment as it starts, which libzip reads.
    if (book->contentKind() == LXContentKindEnum::Epub && book->isDownloaded())
        warmUp();
    const auto publication = co_await openPublication(book);
    Renderer* renderer = co_await makeRenderer(book, publication);
    // Reached only when the publication and its renderer were both made, so a title that fails to
    // open is not marked as opened.
    book->markOpened(opening);
    co_return std::unique_ptr<ViewerBookViewController>(new ViewerBookViewController(book, renderer));
}

// Starts what an Epub will need before the title itself is opened. A spare page that is already
// waiting is kept as it is.
void ViewerBookViewController::warmUp()
{
    BookPage::keepSpare();
    formats::startSharedDecoders();
}

ViewerBookViewController::ViewerBookViewController(BookPtr book, Renderer* renderer)
    : m_parts(std::make_unique<Parts>(std::move(book), renderer, this))
{
    // The renderer is in sight beneath the placeholder, since a hidden web view draws nothing.
    auto* layers = new QStackedLayout(this);
    layers->setStackingMode(QStackedLayout::StackAll);
    // The first widget added becomes the current one, which is kept on top. Adding the renderer
    // first would put it over the placeholder.
    layers->addWidget(m_parts->placeholder);
    layers->addWidget(renderer);

    // The one route by which the setters below reach the renderer: they change the settings and
    // leave the rest to this.
    m_parts->context.settings.subscribe(
        this, [renderer](const ReaderSettings& settings) { renderer->apply(settings); });
    // Slots run in the order they were connected, so the delegate hears of a new page size or
    // scale before sightChanged goes out.
    connect(renderer, &Renderer::viewportChanged, this, [this] { m_parts->reportPageGeometry(); });
    connect(renderer, &Renderer::viewportChanged, this, &ViewerBookViewController::sightChanged);
    connect(&m_parts->navigator, &Navigator::aboutToReportMove, this, [this] {
        m_parts->placeholder->hide();
        m_parts->interaction.dismissMenu();
    });
}

// The renderer is a child widget and so outlives m_parts. A viewportChanged in between would run a
// lambda that reads m_parts, hence the disconnection first.
ViewerBookViewController::~ViewerBookViewController()
{
    // The parts that listen to it go before the children do.
    m_parts->context.renderer->disconnect(this);
}

void ViewerBookViewController::showEvent(QShowEvent*)
{
    // A view can be hidden and shown many times, but the appearance is customised and navigation
    // started only on the first show.
    if (std::exchange(m_parts->hasBeenShown, true))
        return;
    refreshPlaceholder();
    // Whoever has just put the view into a window may not have finished wiring it.
    callSoon(this, [this] {
        // Ahead of the start, so that the delegate's changes are in the settings before navigation
        // begins.
        m_parts->context.delegate().customizeAppearance(m_parts->appearance);
        m_parts->navigator.start();
    });
}

// Runs at every hiding, not just the last, so the place is saved whenever the view goes out of
// sight.
void ViewerBookViewController::hideEvent(QHideEvent*)
{
    m_parts->navigator.saveLocation();
    m_parts->interaction.dismissMenu();
}

const BookPtr& ViewerBookViewController::book() const
{
    return m_parts->context.book;
}

// The delegate is asked to customise the appearance only once, soon after the first show, so one
// set later misses that call.
void ViewerBookViewController::setBookReaderDelegate(LXBookReaderDelegate* delegate)
{
    m_parts->context.chosenDelegate = delegate;
}

// The navigator stops first because refreshPlaceholder asks whether it has stopped, and then
// leaves out the waiting image. The renderer is hidden as well, so no page is left beneath the
// placeholder.
void ViewerBookViewController::bookHasExpired()
{
    m_parts->navigator.stop();
    m_parts->speechFollower.close();
    m_parts->caret.stop();
    clearTextSelection();
    m_parts->context.renderer->hide();
    refreshPlaceholder();
    m_parts->placeholder->show();
}

LXNavigation ViewerBookViewController::navigate(const LXBookLocation& location)
{
    return m_parts->navigator.go(location, LXNavigation::Cause::Jump);
}

void ViewerBookViewController::hold(const LXBookLocation& location)
{
    m_parts->navigator.go(location, LXNavigation::Cause::Hold);
}

LXBookLocation ViewerBookViewController::currentLocation() const
{
    return m_parts->navigator.location();
}

LXBookLocation ViewerBookViewController::destination() const
{
    return m_parts->navigator.destination();
}

Job<LXBookLocation> ViewerBookViewController::citedLocation()
{
    const auto subject = co_await m_parts->interaction.subjectInSight();
    // The destination is read after the wait, so it is where the reader is heading now and not
    // when the call was made.
    co_return subject.value_or(destination());
}

// The range is half open: a location at its start is in sight, while one exactly at its end
// belongs to what follows. An empty location is never in sight.
bool ViewerBookViewController::isInSight(const LXBookLocation& location) const
{
    const formats::CfiRange text = m_parts->context.renderer->viewport().inSight;
    return !location.isEmpty() && text.start <= location.cfi() && location.cfi() < text.end;
}

void ViewerBookViewController::beginScrolling()
{
    m_parts->navigator.keepsPlaceOnScroll = false;
}

void ViewerBookViewController::nextPage()
{
    m_parts->navigator.turnPage(Direction::Forward);
}

void ViewerBookViewController::previousPage()
{
    m_parts->navigator.turnPage(Direction::Back);
}

bool ViewerBookViewController::hasNextPage() const
{
    return m_parts->navigator.hasPage(Direction::Forward);
}

bool ViewerBookViewController::hasPreviousPage() const
{
    return m_parts->navigator.hasPage(Direction::Back);
}

QList<LXBookLocation> ViewerBookViewController::backNavigationList() const
{
    return m_parts->navigator.backList();
}

QList<LXBookLocation> ViewerBookViewController::forwardNavigationList() const
{
    return m_parts->navigator.forwardList();
}

bool ViewerBookViewController::canGoBack() const
{
    return !backNavigationList().isEmpty();
}

void ViewerBookViewController::back()
{
    // The first entry of the back list is the one to return to. The check matters because
    // constFirst must not be called on an empty list.
    if (canGoBack())
        m_parts->navigator.go(backNavigationList().constFirst(), LXNavigation::Cause::History);
}

void ViewerBookViewController::clearNavigationHistory()
{
    m_parts->navigator.clearHistory();
}

void ViewerBookViewController::setClearsNavigationHistoryOnPageTurn(bool clears)
{
    m_parts->navigator.clearsHistoryOnPageTurn = clears;
}

void ViewerBookViewController::setClearsNavigationHistoryOnScroll(bool clears)
{
    m_parts->navigator.clearsHistoryOnScroll = clears;
}

bool ViewerBookViewController::isBookReflowable() const
{
    return m_parts->context.renderer->traits().isReflowable;
}

// Null for a fixed layout, so callers must check. Otherwise it points into m_parts and lasts as
// long as this controller.
LXBookContentControls* ViewerBookViewController::contentControls() const
{
    return isBookReflowable() ? &m_parts->contentControls : nullptr;
}

int ViewerBookViewController::textSize() const
{
    return m_parts->settings().textSize;
}

void ViewerBookViewController::setTextSize(int size)
{
    m_parts->change([&](ReaderSettings& settings) {
        settings.textSize = std::clamp(size, minTextSize(), maxTextSize());
    });
}

int ViewerBookViewController::minTextSize() const
{
    return ReaderSettings::minTextSize;
}

int ViewerBookViewController::maxTextSize() const
{
    return ReaderSettings::maxTextSize;
}

// Takes a fraction, not a percentage: 0.5 is kept, while 50 is cut to 1 and -0.2 is raised to 0.
void ViewerBookViewController::setOverscrollPercentage(double fraction)
{
    m_parts->change([&](ReaderSettings& settings) { settings.overscroll = std::clamp(fraction, 0.0, 1.0); });
}

// Comes from the renderer, whereas setScale writes to the settings, so this tells the scale in use
// and not the one asked for.
double ViewerBookViewController::scale() const
{
    return m_parts->context.renderer->scale();
}

void ViewerBookViewController::setScale(double scale)
{
    m_parts->change([&](ReaderSettings& settings) { settings.setScale(scale); });
}

double ViewerBookViewController::minScale() const
{
    return ReaderSettings::minScale;
}

double ViewerBookViewController::maxScale() const
{
    return ReaderSettings::maxScale;
}

// The fit stays in the settings even for a title that cannot be scaled, so canScale is asked as
// well.
bool ViewerBookViewController::isFitToWidth() const
{
    return canScale() && m_parts->settings().fit == Fit::Width;
}

bool ViewerBookViewController::isFitToHeight() const
{
    return canScale() && m_parts->settings().fit == Fit::Height;
}

void ViewerBookViewController::fitToWidth()
{
    m_parts->change([&](ReaderSettings& settings) { settings.fit = Fit::Width; });
}

void ViewerBookViewController::fitToHeight()
{
    m_parts->change([&](ReaderSettings& settings) { settings.fit = Fit::Height; });
}

bool ViewerBookViewController::canSetFacingPages() const
{
    return m_parts->context.renderer->traits().canFacePages;
}

bool ViewerBookViewController::preferFacingPages() const
{
    return m_parts->settings().facingPages;
}

void ViewerBookViewController::setPreferFacingPages(bool facing)
{
    m_parts->change([&](ReaderSettings& settings) {
        settings.facingPages = facing && canSetFacingPages();
        // Facing pages and continuous scroll exclude each other, and the one just turned on wins.
        // With scrolling on, asking for facing pages turns it off; if the title cannot face pages,
        // or facing is false, scrolling stays as it was.
        settings.continuousScroll &= !settings.facingPages;
    });
}

bool ViewerBookViewController::canSetContinuousScroll() const
{
    return m_parts->context.renderer->traits().canScrollContinuously;
}

bool ViewerBookViewController::continuousScroll() const
{
    return m_parts->settings().continuousScroll;
}

void ViewerBookViewController::setContinuousScroll(bool continuous)
{
    m_parts->change([&](ReaderSettings& settings) {
        settings.continuousScroll = continuous && canSetContinuousScroll();
        // The same rule from the other side: facing pages give way only if scrolling has really
        // been turned on.
        settings.facingPages &= !settings.continuousScroll;
    });
}

QString ViewerBookViewController::getSelectionText() const
{
    return m_parts->interaction.selectionText();
}

void ViewerBookViewController::clearTextSelection()
{
    m_parts->interaction.clearSelection();
}

void ViewerBookViewController::highlightSelectedText(const QString& context, bool awaitsNote)
{
    m_parts->interaction.highlightSelection(context, awaitsNote);
}

void ViewerBookViewController::copySelectedText()
{
    m_parts->interaction.copySelection();
}

// The text comes from the book's stored highlights and not from the page, so the highlight need
// not be in sight.
void ViewerBookViewController::copyHighlightText(LXHighlightToken token)
{
    m_parts->interaction.copy(book()->highlights().getSelectionText(token));
}

bool ViewerBookViewController::fastHighlightMode() const
{
    return m_parts->interaction.highlightsAtOnce;
}

void ViewerBookViewController::setFastHighlightMode(bool isOn)
{
    m_parts->interaction.highlightsAtOnce = isOn;
}

// Marks the destination rather than the current location, and gives false when there is none yet.
bool ViewerBookViewController::makeUserBookmark()
{
    return !destination().isEmpty() && book()->addUserBookmark(destination());
}

void ViewerBookViewController::search(const QString& terms)
{
    m_parts->context.renderer->setSearchTerms(terms.trimmed());
}

void ViewerBookViewController::setImageOptionsLabel(const QString& label)
{
    m_parts->change([&](ReaderSettings& settings) { settings.imageOptionsLabel = label; });
}

LXAppearance& ViewerBookViewController::appearance() const
{
    return m_parts->appearance;
}

// The image stands for a page still to come, so it is left out once the navigator has stopped; the
// background colour is used either way.
void ViewerBookViewController::refreshPlaceholder()
{
    LXBookReaderDelegate& delegate = m_parts->context.delegate();
    const bool isWaiting = !m_parts->navigator.isStopped();
    m_parts->placeholder->setLook(isWaiting ? delegate.placeholderImage(book()->contentKind()) : QPixmap(),
                                  delegate.placeholderBackgroundColor());
}

void ViewerBookViewController::setScrollBarVisibility(bool hideVertical, bool hideHorizontal)
{
    // Both bars are set in one change, so the settings are edited once.
    m_parts->change([&](ReaderSettings& settings) {
        settings.hidesVerticalBar = hideVertical;
        settings.hidesHorizontalBar = hideHorizontal;
    });
}

void ViewerBookViewController::setSwipeOrientationVertical(bool isVertical)
{
    m_parts->change([&](ReaderSettings& settings) { settings.swipesVertically = isVertical; });
}

LXContentPointOfInterestSet& ViewerBookViewController::contentPointOfInterestSet() const
{
    return m_parts->pointsOfInterest;
}

void ViewerBookViewController::setContentPointOfInterestRenderingStyle(
    LXContentPointOfInterestSet::RenderingStyle style)
{
    m_parts->change([&](ReaderSettings& settings) {
        settings.showsNoteIcons = style == LXContentPointOfInterestSet::RenderingStyle::PageAndMargin;
    });
}

std::unique_ptr<LXBookSpeechController> ViewerBookViewController::createSpeechController()
{
    // Every controller made here is given the same follower, which lives in m_parts and goes with
    // this view.
    return std::make_unique<SpeechController>(book(), &m_parts->speechFollower);
}

Task<int> ViewerBookViewController::print(LXPageLabelToken first, LXPageLabelToken last,
                                          std::shared_ptr<QPagedPaintDevice> device)
{
    // The paper layout is read from the device now, before any page is prepared, and the shared
    // pointer is handed on to the painting.
    return paintPages(printSources(first, last, device->pageLayout()).toTask(), device);
}

Job<QList<PrintSource>> ViewerBookViewController::printSources(LXPageLabelToken first, LXPageLabelToken last,
                                                               QPageLayout paper)
{
    const auto labels = co_await book()->getPageLabels();
    const auto start = labels ? labels->getBookLocation(first) : std::nullopt;
    // Tested after the wait, so a book that expired meanwhile is refused too. Without labels start
    // is empty, which ends the test before labels is used. The lines below rely on failToPrint not
    // returning.
    if (m_parts->navigator.isStopped() || !start || last < first || !labels->getBookLocation(last))
        failToPrint();
    // The end is where the page after the last one starts. Printing labels 3 to 5 ends at the
    // start of 6; if 5 is the final label there is no next one, and end is left without a value.
    const auto next = labels->getBookLocation({last.id + 1});
    const auto end = next ? std::optional(next->cfi()) : std::nullopt;
    co_return co_await m_parts->context.renderer->printSources(start->cfi(), end, paper);
}
