/*
 * Keeps the margin in step with the split view, the trailing panel and the practice questions.
 * Changes of the first two go through one handler, which saves an open note, moves the scroll bar
 * and expands the cards; on a toggle, collapsing waits for the slide to end. Questions become
 * points of the gutter, and the points that it reports in sight flow back to the questions and,
 * after a rest, to the screen reader. What counts as open is worked out afresh at each step, not
 * stored.
 */
#include "features/reader/margin/MarginCoordinator.h"

#include "features/reader/margin/MarginHelpCard.h"
#include "features/reader/model/ReaderViewModel.h"
#include "platform/Announcements.h"

namespace {

using PoiType = GutterViewController::PoiType;

/// From a question's button to the end of the text that it is about.
constexpr int questionRise = 20;

constexpr auto restBeforeTelling = 1s;

QString emptyText(const Book& book)
{
    return book.isSideLoaded()
               ? MarginCoordinator::tr("Highlights and Notes are not available for sideloaded books")
               : MarginCoordinator::tr(
                   "See your comments inline with the text! Start by selecting text on the "
                   "page and adding a note.");
}

// The face holds its own copy of the question, so it can still paint after the list of questions
// has been replaced.
void showOnButton(const MarginQuestion& question, MarginButton& button)
{
    button.setFace([question](QPainter& painter, const QRect& box) { question.paint(painter, box); });
    button.setAccessibleName(question.name);
    button.setToolTip(question.toolTip);
}

} // namespace

// The gutter is made first, since the help card and the notes are given a reference to it. The
// help card is its child and is deleted with it.
MarginCoordinator::MarginCoordinator(ReaderHost& host)
    : m_host(host), m_gutter(std::make_unique<GutterViewController>(
                        host.reader.navigationProtocol, emptyText(*host.reader.bookViewModel->book))),
      m_helpCard(new MarginHelpCard(*m_gutter)), m_notes(host, *m_gutter)
{
    host.splitView.attachGutter(m_gutter.get());
    followSplitView();
    bindQuestions();
    offerCommand();

    m_gutter->visiblePoints.subscribe(this, [this] { reportVisibleButtons(); });
    host.reader.bookReaderDelegate.willBeginScrollDragging.subscribe(this,
                                                                     [this] { m_gutter->stopRevealing(); });
    connect(&host, &ReaderHost::noteWanted, this, &MarginCoordinator::openNote);
    // The flag is only ever set to false here; when the note is saved, the caller's value stands.
    connect(&host, &ReaderHost::storingTypedText, &m_notes, [this](bool& isAllStored) {
        if (m_notes.saveOpenNote())
            return;
        isAllStored = false;
        if (!isOpen()) // or the student would be asked about a note that is out of sight
            m_host.panels.setTrailingVC(TrailingPanelType::none, {.showGutterAfter = true});
        m_notes.returnToOpenNote();
    });
}

MarginCoordinator::~MarginCoordinator() = default;

// A trailing panel makes the margin count as closed, even while the split view still has the
// gutter expanded.
bool MarginCoordinator::isOpen() const
{
    return m_host.splitView.gutterExpanded.value()
           && m_host.panels.trailingPanelType.value() == TrailingPanelType::none;
}

void MarginCoordinator::offerCommand()
{
    m_host.commands.add(
        Command::ShowMarginNotes,
        [this] {
            // Closing needs only the split view. Opening goes through the panels, because a
            // trailing panel may have to leave first.
            if (isOpen())
                m_host.splitView.toggleGutterExpanded(m_host.splitView.center());
            else
                m_host.panels.setTrailingVC(TrailingPanelType::none,
                                            {.showGutterAfter = true, .shouldFocusDisclosureButton = true});
        },
        [this] {
            return CommandState{.title = isOpen() ? tr("Close margin notes") : tr("Show margin notes"),
                                .enabled = !m_host.reader.bookViewModel->book->isSideLoaded()};
        });
}

void MarginCoordinator::followSplitView()
{
    const auto follow = [this] {
        // Saving comes before anything is collapsed. It also runs when the margin was closed
        // already, as when one trailing panel replaces another.
        if (!isOpen())
            m_notes.saveOpenNote();
        m_gutter->setOwnsScrollBar(isOpen());
        // Only expanding is done here, so the cards are there while the margin slides in.
        // Collapsing is left to the callers, which differ in when they do it.
        if (isOpen())
            m_gutter->setExpanded(true);
        updateHelpCard();
    };
    // With a trailing panel in its place the margin collapses at once, without waiting for a
    // slide.
    m_host.panels.trailingPanelType.subscribe(this, [this, follow] {
        if (!isOpen())
            m_gutter->setExpanded(false);
        follow();
        reportVisibleButtons();
    });
    // The first value is dropped, so that the state at the start is not announced as a toggle.
    m_host.splitView.gutterExpanded.dropFirst().subscribe(this, [this, follow](bool expanded) {
        follow();
        m_toggling = finishToggle(expanded);
    });
}

/// The cards stay while the margin slides out.
Job<> MarginCoordinator::finishToggle(bool expanded)
{
    co_await delay(0ms); // the slide begins once the change has been told
    co_await m_host.splitView.settled();
    // Asked again after the wait, since a trailing panel may have come during the slide: expanded
    // can be true here and the margin still closed.
    m_gutter->setExpanded(isOpen());
    updateHelpCard();
    announceForAccessibility((expanded ? tr("%1 Expanded") : tr("%1 Collapsed")).arg(tr("Margin notes")));
}

void MarginCoordinator::openNote(LXHighlightToken token, int top, NoteAction action)
{
    if (!isOpen() || !m_host.splitView.gutterVisible())
        m_host.panels.setTrailingVC(TrailingPanelType::none, {.showGutterAfter = true});
    if (isOpen()) // the window may have no room for it
        m_notes.openNote(token, top, action);
}

void MarginCoordinator::bindQuestions()
{
    MarginQuestions& questions = m_host.marginQuestions;
    const auto makeButton = [this, &questions](qint32 id) {
        auto* button = new MarginButton;
        // The id must be among the current points, as the result of the search is used unchecked.
        showOnButton(*std::ranges::find(questions.points.value(), id, &MarginQuestion::id), *button);
        connect(button, &BasicButton::pressed, this, [&questions, id] { emit questions.pressed(id); });
        return button;
    };
    const auto makeCard = [&questions](qint32 id) {
        return questions.makeCard ? questions.makeCard(id) : nullptr;
    };
    // The source is set before the points are followed, because the gutter needs it to make their
    // buttons.
    m_gutter->setSource(PoiType::mentiva, {makeButton, makeCard});
    questions.points.subscribe(this, [this] { showQuestions(); });

    questions.helpCard.subscribe(this, [this](const QPointer<QWidget>& card) {
        m_helpCard->setCard(card);
        updateHelpCard();
    });
    m_notes.isWriting.subscribe(this, [this] { updateHelpCard(); });
    // Once the help has given way it stays away until the margin collapses, or it would come back
    // over what was just revealed.
    connect(m_gutter.get(), &GutterViewController::roomWanted, this, [this] {
        m_isHelpInTheWay = true;
        updateHelpCard();
    });
    connect(m_helpCard, &MarginHelpCard::starPressed, this,
            [this] { m_host.splitView.toggleGutterExpanded(); });
}

void MarginCoordinator::showQuestions()
{
    QList<GutterViewController::Point> points;
    for (const MarginQuestion& question : m_host.marginQuestions.points.value()) {
        // The button is placed by the end of the question's text: a bottom at 300 puts the point
        // at 280.
        points.append({question.id, question.yLocationBottom - questionRise, question.pageIndex});
        // Buttons that exist are refreshed here. A new question has none yet and gets its look
        // when its button is made.
        if (MarginButton* button = m_gutter->button({PoiType::mentiva, question.id}))
            showOnButton(question, *button);
    }
    m_gutter->setPoints(PoiType::mentiva, points);
}

void MarginCoordinator::updateHelpCard()
{
    using enum MarginHelpCard::Showing;
    // Collapsing clears the flag, so the next expansion begins with the help card again.
    m_isHelpInTheWay &= m_gutter->isExpanded();
    const bool givesWay = m_notes.isWriting.value() || m_isHelpInTheWay;
    // A collapsed margin shows the star even while a note is being written; giving way matters
    // only to the card.
    m_helpCard->setShowing(!m_gutter->isExpanded() ? star : givesWay ? nothing : card);
}

void MarginCoordinator::reportVisibleButtons()
{
    QList<qint32> questions;
    for (const auto& [type, id] : m_gutter->visiblePoints.value()) {
        if (type == PoiType::mentiva)
            questions.append(id);
    }

    Published<QList<qint32>>& reported = m_host.marginQuestions.visible;
    // Sent only on a change, since scrolling past notes alone leaves the questions as they were.
    if (questions != reported.value())
        reported.set(questions);
    // Started even if the questions are the same, because the notes in sight may be new.
    m_resting.start(restBeforeTelling, [this] { tellOfNewButtons(); });
}

/// Someone who listens moves line by line, and would hear of the same buttons at every step.
void MarginCoordinator::tellOfNewButtons()
{
    // Leaving before any note is marked as told keeps them new for when reading aloud has stopped.
    if (m_host.isReadAloud.value())
        return;
    // One new note is enough to announce, but the number is of all in sight: two known and one new
    // give 3.
    qsizetype noteCount = 0;
    bool hasNewNote = false;
    for (const GutterViewController::Key& point : m_gutter->visiblePoints.value()) {
        if (point.type != PoiType::note)
            continue;
        ++noteCount;
        hasNewNote |= !m_notesToldOf.contains(point.id);
        m_notesToldOf.insert(point.id);
    }
    if (hasNewNote && m_host.panels.trailingPanelType.value() == TrailingPanelType::none)
        announceForAccessibility(tr("%1 note button(s) in margin").arg(noteCount));

    MarginQuestions& questions = m_host.marginQuestions;
    // The claim is made last, so it is not asked for while no question is in sight.
    if (const qsizetype count = questions.visible.value().size(); count > 0 && questions.claimAnnouncement())
        announceForAccessibility(tr("%1 Pellora Mentiva button(s) in margin").arg(count));
}
