#include "praxion/view/text/CaretReading.h"

#include "platform/Announcements.h"
#include "platform/JobPart.h"
#include "platform/ScreenReader.h"
#include "praxion/PraxionError.h"
#include "praxion/content/TitleContent.h"
#include "praxion/view/Navigator.h"
#include "praxion/view/PageInteraction.h"
#include "praxion/view/text/TextLayer.h"

#include <QAccessible>
#include <QApplication>
#include <QClipboard>
#include <QInputMethodQueryEvent>
#include <QKeyEvent>

using formats::Cfi;

namespace {

using Kind = Transcript::Landmark::Kind;
using Reach = CaretMove::Reach;

/// The last lines stay in sight, as when the page itself has the keyboard.
constexpr double shareOfScreen = 0.875;
/// Once it has read the line that it is introduced to, a screen reader asks whether that is selected.
constexpr auto introductionWait = 200ms;
/// One that is so late won't read it at all.
constexpr auto longestIntroduction = 3s;

bool isHeard()
{
    return ScreenReader::shared().isRunning.value();
}

bool isMenuKey(const QKeyEvent& key)
{
    return key.key() == Qt::Key_Menu || key.keyCombination() == (Qt::SHIFT | Qt::Key_F10);
}

QString whyNoFurther(const CaretMove& move)
{
    const bool isForward = move.isForward();
    if (move.reach != Reach::Landmark)
        return isForward ? CaretReading::tr("End of the book") : CaretReading::tr("Beginning of the book");
    switch (move.landmark) {
    case Kind::Heading:
        return isForward ? CaretReading::tr("No next heading") : CaretReading::tr("No previous heading");
    case Kind::Link:
        return isForward ? CaretReading::tr("No next link") : CaretReading::tr("No previous link");
    case Kind::Table:
        return isForward ? CaretReading::tr("No next table") : CaretReading::tr("No previous table");
    case Kind::Picture:
        return isForward ? CaretReading::tr("No next picture") : CaretReading::tr("No previous picture");
    }
    Q_UNREACHABLE();
}

} // namespace

CaretReading::CaretReading(ReaderContext& context, Navigator& navigator, PageInteraction& interaction,
                           QWidget* view)
    : m_context(context), m_navigator(navigator), m_interaction(interaction), m_view(view),
      m_layer(new TextLayer(view))
{
    m_layer->introduce(context.book->title());
    m_layer->nameOfPlace = [this] { return nameOfPlace(); };
    m_layer->highlights = [&interaction] { return interaction.highlights(); };
    m_layer->showNextSection = [this] { return readOn(); };
    m_layer->installEventFilter(this);
    m_layer->hide();
    view->installEventFilter(this);
    view->setFocusProxy(context.renderer);

    connect(m_layer, &TextLayer::moved, this, &CaretReading::showMove);
    connect(m_layer, &TextLayer::lineRead, this, [this] { m_isReadByLine = true; });
    connect(&navigator, &Navigator::moved, this, &CaretReading::followMove);
    connect(&interaction, &PageInteraction::selectedOtherwise, this, &CaretReading::followPointer);
    connect(context.renderer, &Renderer::scrolled, this, [this](const Cfi& place) {
        if (m_isOn && !m_navigator.keepsPlaceOnScroll && !m_layer->hasSelection()) {
            m_loading = m_isScreenUntold ? tellScreen(place) : followScroll(place);
        }
    });
    connect(context.renderer, &Renderer::aboutToScroll, this, [this] { m_clicked.reset(); });
    connect(context.renderer, &Renderer::viewportChanged, this, [this] { m_locating = locateCaret(); });
    connect(context.renderer, &Renderer::tapped, this, [this] {
        if (m_isOn)
            m_layer->setFocus(Qt::MouseFocusReason);
    });
    connect(context.renderer, &Renderer::foldedChanged, this, [this] {
        m_isTextOutdated = transcript().size() > 0;
        if (m_isTextOutdated && !m_navigator.isJumping())
            m_loading = rereadText();
    });
    connect(context.renderer, &Renderer::textClicked, this, &CaretReading::followClick);
    ScreenReader::shared().isRunning.subscribe(this, [this](bool isRunning) { setOn(isRunning); });
}

CaretReading::~CaretReading()
{
    m_layer->removeEventFilter(this);
}

void CaretReading::stop()
{
    setOn(false);
    m_isStopped = true;
}

const Transcript& CaretReading::transcript() const
{
    return m_layer->transcript();
}

Cfi CaretReading::caretPlace() const
{
    return transcript().placeAt(m_layer->caret());
}

formats::CaretPlace CaretReading::caret() const
{
    return transcript().caretAt(m_layer->caret());
}

// Switching

void CaretReading::setOn(bool isOn)
{
    if (m_isStopped || std::exchange(m_isOn, isOn) == isOn)
        return;
    const bool hadFocus = m_view->isAncestorOf(m_view->window()->focusWidget());
    m_view->setFocusProxy(isOn ? static_cast<QWidget*>(m_layer) : m_context.renderer);
    edit(m_context.settings, [isOn](ReaderSettings& settings) { settings.isReadByCaret = isOn; });
    keepTabOffThePage();
    if (isOn)
        m_layer->show();
    if (hadFocus)
        m_view->setFocus();
    m_navigator.keepsPlaceOnScroll = isOn && isHeard() && !m_layer->hasFocus();

    if (!isOn) {
        for (const auto* job : {&m_loading, &m_moving, &m_reporting, &m_returning, &m_locating})
            job->cancel();
        m_layer->hide();
        m_layer->setTranscript(std::make_shared<Transcript>(), 0);
        m_context.renderer->setCaret({});
        m_interaction.selectByKeyboard(std::nullopt);
    } else if (!m_navigator.location().isEmpty()) {
        m_loading = begin();
    }
}

/// The keys go on with what the pointer has selected, or from where it has clicked.
Job<> CaretReading::begin()
{
    const bool isInSight = (co_await m_interaction.subjectInSight()).has_value();
    const auto selection = isInSight ? m_interaction.selectionAsMade() : std::nullopt;
    if (const auto clicked = std::exchange(m_clicked, std::nullopt); clicked && !selection) {
        co_await JobPart{goToClick(*clicked)}.job;
        co_return;
    }
    const Cfi start = selection ? selection->start : m_navigator.location().cfi();
    co_await JobPart{goTo(start, true)}.job;
    if (selection) {
        const auto [anchor, caret] = endsOf(*selection);
        m_layer->select(anchor, caret);
    }
}

/// Of a selection as it was made: where it began, and its other end.
std::pair<int, int> CaretReading::endsOf(const formats::CfiRange& selection) const
{
    const bool isBackward = selection.end < selection.start;
    const auto [start, end] =
        transcript().extentOf(isBackward ? formats::CfiRange{selection.end, selection.start} : selection);
    return isBackward ? std::pair(end, start) : std::pair(start, end);
}

/// The page would be a second stop for Tab, and a silent one.
void CaretReading::keepTabOffThePage()
{
    for (QWidget* widget : std::exchange(m_leftOutOfTabOrder, {})) {
        if (widget)
            widget->setFocusPolicy(Qt::FocusPolicy(widget->focusPolicy() | Qt::TabFocus));
    }
    if (!m_isOn)
        return;
    for (QWidget* widget : m_context.renderer->findChildren<QWidget*>()) {
        if (widget->focusPolicy() & Qt::TabFocus) {
            widget->setFocusPolicy(Qt::FocusPolicy(widget->focusPolicy() & ~Qt::TabFocus));
            m_leftOutOfTabOrder << widget;
        }
    }
}

// From the page to the caret

void CaretReading::followMove(const LXNavigation& move)
{
    m_clicked.reset();
    if (!m_isOn)
        return;
    keepTabOffThePage(); // a web view makes its widgets late
    if (move == m_ownMove && !m_layer->awaitsIntroduction()) {
        announceNotice();
        return showMove();
    }
    m_loading.cancel();
    m_moving.cancel();
    // A screen reader should not talk over the voice that is reading aloud.
    m_loading = goTo(m_navigator.location().cfi(), move.cause != LXNavigation::Cause::Speech);
}

/// A note that opens in the margin moves the page a little. The keys then go on from where they were.
Job<> CaretReading::followScroll(Cfi place)
{
    const auto line = transcript().rangeOf(transcript().unitAt(m_layer->caret(), Transcript::Unit::Line));
    if (!m_layer->hasFocus() && (co_await m_context.renderer->describe(line)).rect.intersects(m_view->rect()))
        co_return;
    co_await JobPart{goTo(place, false)}.job;
}

Job<> CaretReading::goTo(Cfi place, bool introduces)
{
    if (m_layer->holds(place.spineIndex()) && !introduces && !m_isTextOutdated) {
        const int offset = transcript().offsetOf(place);
        m_layer->adoptSelection(offset, offset);
    } else {
        const TranscriptPtr text = co_await transcriptOf(place.spineIndex());
        m_layer->setTranscript(text, text->offsetOf(place));
        m_interaction.selectByKeyboard(std::nullopt);
        if (introduces && !m_layer->hasFocus() && m_view->isVisible())
            announceForAccessibility(nameOfPlace(m_namedChapter));
        if (introduces) {
            introduce();
            announceNotice();
        }
    }
    drawCaret();
}

/// An answer has been opened or closed, perhaps by Enter.
Job<> CaretReading::rereadText()
{
    const Cfi place = caretPlace();
    const TranscriptPtr text = co_await transcriptOf(place.spineIndex());
    if (text->text() == transcript().text())
        co_return;
    m_layer->setTranscript(text, text->offsetOf(place));
    introduce();
    drawCaret();
}

Job<CaretReading::TranscriptPtr> CaretReading::transcriptOf(int section)
{
    if (m_layer->holds(section) && !std::exchange(m_isTextOutdated, false))
        co_return m_layer->sharedTranscript();
    auto text = std::make_shared<const formats::SectionText>(section);
    try {
        if (const auto content = m_context.book->content())
            text = co_await content->readText(section);
    } catch (const PraxionError&) {
        // The page says what is wrong with the file.
    }
    const QList<PageLink> links = co_await m_context.renderer->linksOn(section);
    co_return co_await inBackground([text, links, folded = m_context.renderer->folded()] {
        auto shown = std::make_shared<formats::SectionText>(*text);
        shown->fold(folded);
        return std::make_shared<const Transcript>(shown, links);
    });
}

void CaretReading::followPointer(const std::optional<formats::CfiRange>& selection)
{
    if (!m_isOn)
        return;
    m_reporting.cancel();
    if (selection && m_layer->holds(selection->start.spineIndex())) {
        const auto [anchor, caret] = endsOf(*selection);
        m_layer->adoptSelection(anchor, caret);
    } else {
        giveUpSelection();
    }
    m_context.renderer->setCaret({.place = m_layer->hasFocus() ? std::optional(caret()) : std::nullopt});
}

/// Who listens stays on the line that they selected last. There the menu of a new highlight is found, and
/// Down leads to the next line.
void CaretReading::giveUpSelection()
{
    const Transcript::Extent selection = m_layer->selection();
    int caret = m_layer->caret();
    if (isHeard() && selection.length() > 0 && caret == selection.end)
        caret = std::max(selection.start, transcript().unitAt(caret - 1, Transcript::Unit::Line).start);
    m_layer->adoptSelection(caret, caret);
}

void CaretReading::followClick(const formats::CaretPlace& caret)
{
    if (m_isOn)
        m_loading = goToClick(caret);
    else
        m_clicked = caret;
}

Job<> CaretReading::goToClick(formats::CaretPlace caret)
{
    if (!m_layer->holds(caret.place.spineIndex()))
        co_await JobPart{goTo(caret.place, true)}.job;
    const int offset = transcript().offsetOf(caret);
    m_layer->select(offset, offset);
}

bool CaretReading::hasSelection() const
{
    return m_layer->hasSelection();
}

void CaretReading::followVoice(const Cfi& place)
{
    if (m_isOn && !m_layer->hasSelection())
        m_loading = goTo(place, false);
}

void CaretReading::introduce()
{
    m_layer->introduce(nameOfPlace(m_namedChapter));
    if (m_layer->hasFocus())
        m_namedChapter = m_context.book->chapterTitle(m_context.location(caretPlace()));
}

void CaretReading::announceNotice()
{
    const int section = transcript().section();
    const QString notice = m_context.renderer->noticeOn(section);
    if (notice.isEmpty() || m_sectionsWithNoticeTold.contains(section))
        return;
    m_sectionsWithNoticeTold.insert(section);
    announceForAccessibility(notice);
}

QString CaretReading::nameOfPlace(const QString& namedChapter) const
{
    const LXBookLocation location = m_context.location(caretPlace());
    QStringList parts;
    // The numbers that are made up for a title without labels are shown nowhere, and cannot be gone to.
    if (const QString label = m_context.book->pageLabel(location);
        !label.isEmpty() && m_context.book->containsPageLabels())
        parts << tr("Page %1").arg(label);
    // Pages tell where one is within a chapter that has been named. Without them, it has to be named again.
    if (const QString chapter = m_context.book->chapterTitle(location);
        chapter != namedChapter || parts.isEmpty())
        parts << chapter;
    parts.removeAll(QString());
    return parts.isEmpty() ? m_context.book->title() : parts.join(u", ");
}

// From the caret to the page

void CaretReading::showMove()
{
    drawCaret();
    m_context.renderer->reveal(caretPlace());
    m_navigator.followReader(caretPlace());
    m_reporting = reportSelection();
}

void CaretReading::drawCaret()
{
    const bool isSeen = m_layer->hasFocus() && transcript().size() > 0;
    m_context.renderer->setCaret(
        {.place = isSeen ? std::optional(caret()) : std::nullopt, .selection = m_layer->selectedRange()});
    m_locating = locateCaret();
}

/// A press on the page takes the caret along, and what the pointer is on stays under it.
Job<> CaretReading::returnToCaret(Qt::FocusReason reason)
{
    if (isHeard() && transcript().size() > 0 && reason != Qt::MouseFocusReason) {
        if (!m_navigator.isJumping()) // the caret will follow
            m_context.renderer->reveal(caretPlace());
        // Until it answers, it may still tell of what it scrolled to in passing.
        co_await m_context.renderer->describe({caretPlace(), caretPlace()});
    }
    m_navigator.keepsPlaceOnScroll = false;
}

Job<> CaretReading::locateCaret()
{
    if (!QAccessible::isActive() || !m_layer->hasFocus() || transcript().size() == 0)
        co_return;
    const auto character = transcript().unitAt(m_layer->caret(), Transcript::Unit::Character);
    formats::CfiRange range = transcript().rangeOf(character);
    if (range.start == range.end) // a cue, which stands before what it introduces
        range.end = range.start.advancedBy(1);
    m_layer->setCaretRect((co_await m_context.renderer->describe(range)).rect);
}

/// The page is asked, so that the words are those that the pointer would have selected.
Job<> CaretReading::reportSelection()
{
    TextSelection selection;
    if (const auto range = m_layer->selectedRange())
        selection = co_await m_context.renderer->describe(*range);
    m_interaction.selectByKeyboard(selection.text.isEmpty() ? std::nullopt : std::optional(selection));
}

// Keys

bool CaretReading::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == m_view) {
        if (event->type() == QEvent::Resize)
            m_layer->resize(m_view->size());
        return false;
    }
    switch (event->type()) {
    case QEvent::FocusIn:
        // As after a sheet that led elsewhere. Or the caret may have gone on to another page since the layer
        // was named.
        if (isHeard() && m_navigator.isJumping())
            m_layer->awaitIntroduction();
        else if (m_layer->awaitsIntroduction()
                 || (transcript().size() > 0 && nameOfPlace(m_namedChapter) != m_layer->name()))
            introduce();
        m_returning = returnToCaret(static_cast<QFocusEvent*>(event)->reason());
        if (m_isOn)
            drawCaret();
        return false;
    case QEvent::FocusOut:
        // The page also scrolls as Tab goes through the margin. Who listens comes back to the line they left.
        m_returning.cancel();
        m_navigator.keepsPlaceOnScroll = isHeard();
        if (m_isOn)
            drawCaret();
        return false;
    case QEvent::ShortcutOverride: {
        const auto* key = static_cast<QKeyEvent*>(event);
        if (key->matches(QKeySequence::Copy) || key->matches(QKeySequence::SelectAll) || isMenuKey(*key))
            event->accept();
        return false;
    }
    case QEvent::InputMethodQuery:
        return m_interaction.answer(*static_cast<QInputMethodQueryEvent*>(event));
    case QEvent::KeyPress:
        return takeKey(*static_cast<QKeyEvent*>(event));
    default:
        return false;
    }
}

bool CaretReading::takeKey(const QKeyEvent& key)
{
    if (key.keyCombination() == Qt::Key_F7 && !m_isStopped) {
        setOn(!m_isOn);
        announceForAccessibility(m_isOn ? tr("Caret reading on") : tr("Caret reading off"));
        return true;
    }
    if (!m_isOn)
        return isMenuKey(key) && m_interaction.offerSelectionMenu();
    if (!takeLayerKey(key))
        return false;
    if (m_context.renderer->isAncestorOf(QApplication::focusWidget()))
        m_layer->setFocus();
    return true;
}

bool CaretReading::takeLayerKey(const QKeyEvent& key)
{
    const bool isPlain = !(key.modifiers() & ~Qt::KeypadModifier);
    if (const auto wanted = CaretMove::of(key)) {
        if (wanted->reach == Reach::Screen && !wanted->selects && scrollByScreen(wanted->direction))
            return true;
        if (m_loading.isRunning() || transcript().size() == 0)
            return true;
        // A key that is held down waits for the page; another one calls off a long search, or has its turn.
        const bool isSearchRepeated = wanted->reach == Reach::Landmark && *wanted == m_lastMove;
        if (m_moving.isRunning() && (key.isAutoRepeat() || isSearchRepeated))
            return true;
        const bool hasToWait = isMoving();
        m_lastMove = *wanted;
        if (!hasToWait)
            m_steps.clear();
        m_steps.append(*wanted);
        if (!hasToWait)
            m_moving = takeSteps();
    } else if (key.matches(QKeySequence::Copy)) {
        takeTurn([this] { copy(); });
    } else if (key.matches(QKeySequence::Cancel) && m_layer->hasSelection()) {
        m_interaction.clearSelection();
    } else if (isMenuKey(key)) {
        takeTurn([this] { openMenu(); });
    } else if (isPlain && (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter)) {
        takeTurn([this] { activate(); });
    } else {
        return false;
    }
    return true;
}

/// The page goes on by what it shows, and takes the caret along, so that nothing is skipped unseen. False if
/// it scrolls sideways, or ends here.
bool CaretReading::scrollByScreen(Direction direction)
{
    const bool isForward = direction == Direction::Forward;
    const Viewport viewport = m_context.renderer->viewport();
    const double distance = m_view->height() * shareOfScreen;
    const bool canScroll = isForward ? viewport.canScrollForward : viewport.canScrollBack;
    if (canScroll ? viewport.contentSize.height() <= m_view->height() : !m_navigator.hasPage(direction))
        return false;

    // A selection would hold the caret back, also one that is yet to be made.
    m_moving.cancel();
    m_layer->select(m_layer->caret(), m_layer->caret());
    if (canScroll) {
        m_isScreenUntold = isHeard();
        m_context.renderer->scrollTo(viewport.offset.y() + (isForward ? distance : -distance));
    } else {
        m_navigator.turnPage(direction);
    }
    return true;
}

/// A screen reader speaks of a caret that moves within its text. It has to be told of another page, and that
/// a tall picture still fills the screen.
Job<> CaretReading::tellScreen(Cfi place)
{
    place = (co_await m_context.renderer->firstLineInSight()).value_or(place);
    const bool isSpokenOf =
        m_layer->holds(place.spineIndex()) && transcript().offsetOf(place) != m_layer->caret();
    co_await JobPart{goTo(place, !isSpokenOf)}.job;
    m_isScreenUntold = false;
    m_context.renderer->reveal(caretPlace()); // or a late report of the same scrolling would move it again
}

/// Not while it searches for a landmark, which the next key calls off.
bool CaretReading::isMoving() const
{
    return m_moving.isRunning() && m_lastMove.reach != Reach::Landmark;
}

/// For a key that acts on what the ones before it lead to or select, and not those after it.
void CaretReading::takeTurn(std::function<void()> act)
{
    if (isMoving()) {
        m_steps.append(std::move(act));
    } else {
        m_moving.cancel();
        act();
    }
}

Job<> CaretReading::takeSteps()
{
    while (!m_steps.isEmpty()) {
        const Step step = m_steps.takeFirst();
        if (const auto* act = std::get_if<std::function<void()>>(&step)) {
            (*act)();
            continue;
        }
        auto next = std::get<CaretMove>(step);
        m_interaction.dismissMenu(); // what it was about is left behind
        // A screen reader takes Right for forward in any script, and else says the wrong stretch of text.
        if (!isHeard()) {
            next = next.in(co_await m_context.renderer->writingAt(caret()));
            if (!next.selects)
                m_context.delegate().userMovedCaret();
        }
        co_await JobPart{move(next)}.job;
    }
}

Job<> CaretReading::move(CaretMove move)
{
    if (move.reach == Reach::Everything) {
        m_layer->selectAll(co_await m_context.renderer->allBeside(transcript().section()));
        co_return;
    }
    if (move.reach == Reach::Character && !move.selects && m_layer->hasSelection()) { // as in any editor
        const Transcript::Extent selected = m_layer->selection();
        const int edge = move.isForward() ? selected.end : selected.start;
        m_layer->select(edge, edge);
        co_return;
    }
    const bool isMarking = move.selects && m_context.renderer->traits().selectsAcrossSections;
    const auto find = isMarking ? &CaretReading::endOfSelection : &CaretReading::destination;
    const auto target = co_await (this->*find)(move, m_layer->caret(), m_layer->sharedTranscript());
    const bool isAtEnd = move.selects && target == m_layer->caret() && move.reach != Reach::LineEdge;
    const bool selectsOn = isMarking && isAtEnd && !m_layer->notesAtAnchor();
    // In an EPUB, a selection stays within its chapter, but there may be none yet.
    const bool goesOn = !isMarking && isAtEnd && !m_layer->hasSelection() && move.reach != Reach::Section;
    if (target && !selectsOn && !goesOn) {
        if (move.selects)
            m_layer->extendTo(*target);
        else
            m_layer->select(*target, *target);
        announceMove(move);
    } else if (!co_await JobPart{selectsOn ? selectInto(move) : leaveSection(move)}.job) {
        announceForAccessibility(whyNoFurther(move));
    }
}

Job<std::optional<int>> CaretReading::destination(CaretMove move, int caret, TranscriptPtr text)
{
    if (isHeard()) // cues can't be selected
        co_return move.selects ? move.asSeen(caret, *text) : move.from(caret, *text);
    std::optional<formats::CaretPlace> byLine;
    if (move.isByLine())
        byLine = co_await m_context.renderer->stepByLine(text->caretAt(caret), move.direction,
                                                         move.reach == Reach::LineEdge);
    co_return move.asSeen(caret, *text, byLine);
}

/// What is marked in a PDF is either text or notes. So a selection that begins in notes ends with them, and
/// any other passes over those between two paragraphs.
Job<std::optional<int>> CaretReading::endOfSelection(CaretMove move, int caret, TranscriptPtr text)
{
    auto target = co_await destination(move, caret, text);
    if (const auto notes = m_layer->notesAtAnchor())
        co_return std::clamp(target.value_or(caret), notes->start, notes->end);
    while (const auto beyond = target ? move.pastNotes(*target, *text) : std::nullopt)
        target = co_await destination(move.whenEntering(), *beyond, text);
    co_return target;
}

/// Takes the selection's end on to the next page, and over the first stretch there.
Job<bool> CaretReading::selectInto(CaretMove move)
{
    const auto section = m_context.renderer->sectionBeside(transcript().section(), move.direction);
    if (!section)
        co_return false;
    const TranscriptPtr text = co_await transcriptOf(*section);
    const int edge = move.isForward() ? 0 : text->size();
    const int target = (co_await destination(move.whenEntering(), edge, text)).value_or(edge);
    // Who listens hears the page first. Its line at the caret would count as selected.
    m_layer->extendInto(text, isHeard() ? edge : target);
    introduce();
    if (m_context.settings.value().continuousScroll)
        showMove();
    else
        m_ownMove = m_navigator.go(m_context.location(caretPlace()), LXNavigation::Cause::PageTurn);
    if (isHeard()) {
        co_await JobPart{untilIntroduced()}.job;
        m_layer->extendTo(target);
    }
    co_return true;
}

/// On a busy computer, a screen reader takes its time.
Job<> CaretReading::untilIntroduced()
{
    if (!m_isReadByLine)
        co_return;
    const Deferred<> lineRead;
    const auto resolve = [lineRead] { lineRead.resolve(); };
    connect(m_layer, &TextLayer::lineRead, this, resolve, Qt::SingleShotConnection);
    callAfter(longestIntroduction, this, resolve);
    co_await lineRead.job();
    co_await delay(introductionWait);
}

Job<bool> CaretReading::leaveSection(CaretMove move)
{
    Renderer& renderer = *m_context.renderer;
    const bool isSearch = move.reach == Reach::Landmark;
    const auto cause = isSearch ? LXNavigation::Cause::Jump : LXNavigation::Cause::PageTurn;
    for (std::optional section = transcript().section();
         (section = isSearch ? co_await renderer.sectionWith(move.landmark, *section, move.direction)
                             : renderer.sectionBeside(*section, move.direction));) {
        const TranscriptPtr text = co_await transcriptOf(*section);
        if (const auto offset = move.into(*text)) {
            m_layer->setTranscript(text, *offset);
            if (const auto stretch = stretchReachedBy(move))
                m_layer->joinLines(*stretch);
            m_interaction.selectByKeyboard(std::nullopt);
            introduce();
            const Cfi place = *offset == 0 ? Cfi(*section) : caretPlace();
            m_ownMove = m_navigator.go(m_context.location(place), cause);
            co_return true;
        }
    }
    co_return false;
}

/// The page turns under a screen reader, which would fall silent if it heard of a new one.
Job<bool> CaretReading::readOn()
{
    const auto next = m_context.renderer->sectionBeside(transcript().section(), Direction::Forward);
    if (!next)
        co_return false;
    m_layer->setTranscript(co_await transcriptOf(*next), 0);
    m_ownMove = m_navigator.go(m_context.location(Cfi(*next)), LXNavigation::Cause::PageTurn);
    co_return true;
}

/// A screen reader says where the arrows lead, but knows nothing of these keys.
void CaretReading::announceMove(const CaretMove& move) const
{
    if (const auto stretch = stretchReachedBy(move); stretch && !move.selects)
        announceForAccessibility(transcript().textOf(*stretch));
}

/// What is to be said as a whole once the caret is there.
std::optional<Transcript::Extent> CaretReading::stretchReachedBy(const CaretMove& move) const
{
    const int caret = m_layer->caret();
    if (move.reach == Reach::Landmark)
        return *transcript().landmarkAt(caret, move.landmark);
    if (move.reach == Reach::Paragraph)
        return transcript().unitAt(caret, Transcript::Unit::Paragraph);
    return std::nullopt;
}

Job<> CaretReading::copy()
{
    const auto range = m_layer->selectedRange();
    if (!range) { // the pointer may have selected where the caret is not
        m_interaction.copyLatestSelection();
        co_return;
    }
    const TextSelection selection = co_await m_context.renderer->describe(*range);
    if (!m_interaction.copy(selection.text))
        co_return;
    // A screen reader says so by itself, but only if it finds the very text that it calls selected.
    const QString heard = transcript().textOf(m_layer->selection());
    if (heard.isEmpty() || !QGuiApplication::clipboard()->text().contains(heard))
        announceForAccessibility(tr("Selected text copied to clipboard"));
}

Job<> CaretReading::openMenu()
{
    if (m_layer->hasSelection()) {
        m_reporting.cancel();
        co_await reportSelection(); // the page may have moved
    }
    if (m_interaction.offerSelectionMenu())
        co_return;
    if (const auto highlight = highlightToOffer()) {
        const TextSelection shown = co_await m_context.renderer->describe(highlight->range);
        emit m_context.renderer->highlightClicked(highlight->token, shown.rect, false);
    } else if (const auto* picture = transcript().landmarkAt(m_layer->selection().start, Kind::Picture)) {
        // The words of its description are on no page, so they count as the picture.
        co_await reportPicture(*picture);
    } else {
        announceForAccessibility(tr("Nothing is selected"));
    }
}

Job<> CaretReading::activate()
{
    const auto* chosen = landmarkToOpen();
    if (chosen && chosen->kind == Kind::Link && chosen->value.isEmpty())
        m_context.renderer->operate(transcript().rangeOf(*chosen).start);
    else if (chosen && chosen->kind == Kind::Link)
        m_context.renderer->followLink(transcript().section(), chosen->value);
    else if (chosen)
        co_await reportPicture(*chosen);
}

/// Who listens hears the line as a whole, and can't tell where on it a highlight begins.
std::optional<DrawnHighlight> CaretReading::highlightToOffer() const
{
    const auto highlight = m_interaction.highlightOn({caretPlace(), caretPlace()});
    if (highlight || !isHeard())
        return highlight;
    const Transcript::Extent line = transcript().unitAt(m_layer->caret(), Transcript::Unit::Line);
    return m_interaction.highlightOn(transcript().rangeOf({line.start, std::max(line.start, line.end - 1)}));
}

/// Nor can they tell where a link begins: a list's number may stand before it.
const Transcript::Landmark* CaretReading::landmarkToOpen() const
{
    const int caret = m_layer->caret();
    for (const Kind kind : {Kind::Link, Kind::Picture}) {
        if (const auto* here = transcript().landmarkAt(caret, kind))
            return here;
    }
    const int end = isHeard() ? transcript().unitAt(caret, Transcript::Unit::Line).end : caret;
    const auto next = std::ranges::find_if(transcript().landmarks(), [=](const Transcript::Landmark& each) {
        return (each.kind == Kind::Link || each.kind == Kind::Picture) && each.start >= caret
               && each.start < end;
    });
    return next == transcript().landmarks().end() ? nullptr : &*next;
}

Job<> CaretReading::reportPicture(Transcript::Landmark picture)
{
    if (picture.value.isEmpty())
        co_return; // a drawing in the text, which has no file to show
    const formats::CfiRange range = transcript().rangeOf(picture);
    const TextSelection shown = co_await m_context.renderer->describe(range);
    emit m_context.renderer->imageClicked({range.start, picture.value, picture.description, shown.rect});
}
