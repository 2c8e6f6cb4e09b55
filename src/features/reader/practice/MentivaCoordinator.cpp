/*
 * Connects the practice questions of one title to the reader: the margin's questions and cards, a
 * trailing panel, a preferences tab, nudges, a help card and tips. The view model starts to follow
 * the user after the first navigation, and the first time it reports that the title has Mentiva,
 * the margin and the panel are plugged in, once. From then on changes run through
 * applyAvailability(), which shows or hides these parts together. Requests to open a question meet
 * in openPanel(), which leaves the token in m_requested for the panel to pick up when it shows.
 */
#include "features/reader/practice/MentivaCoordinator.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/reader/practice/MentivaGutterCardViewController.h"
#include "features/reader/practice/MentivaGutterItemViewController.h"
#include "features/reader/practice/MentivaPanelViewController.h"
#include "features/reader/practice/MentivaPreferencesViewController.h"
#include "features/study/common/PanelFrame.h"
#include "state/UserState.h"
#include "ui/buttons/TintedImageButton.h"
#include "ui/popups/TipBar.h"

#include <QApplication>
#include <QShortcut>

namespace {

/// Also lets the reader's own welcome, which comes sooner, go first.
constexpr auto noticeDelay = 1s;

} // namespace

MentivaCoordinator::MentivaCoordinator(ReaderHost& host)
    : m_host(host), m_bookState(host.reader.bookViewModel->bookid), m_model(host.reader.bookViewModel->book),
      m_nudges(m_model, host.marginQuestions, host.reader.navigationProtocol)
{
    offerCommand();
    // Subscribes before follow() is arranged, so no change that following brings is missed. The
    // first known location triggers that call, and first() keeps it to one.
    bindViewModel();
    host.settingsSections << [this] { return new MentivaSettings(*this); };
    host.reader.bookReaderDelegate.didNavigateSubject.filter(&std::optional<LXBookLocation>::has_value)
        .first()
        .subscribe(this, [this] { m_model.follow(m_host.user); });
}

MentivaCoordinator::~MentivaCoordinator()
{
    // The factory captures this object, so it is cleared before the object goes. The help card is
    // deleted directly, and deleting null does nothing when there is none.
    m_host.marginQuestions.makeCard = {};
    delete m_host.marginQuestions.helpCard.value();
}

void MentivaCoordinator::offerCommand()
{
    m_host.commands.add(
        Command::ShowMentivaPanel, [this] { isPanelOpen() ? closePanel() : openPanel(std::nullopt); },
        [this] {
            return CommandState{.title = isPanelOpen() ? tr("Close Mentiva panel") : tr("Show Mentiva panel"),
                                .enabled = isEnabled(),
                                .visible = isEnabled()};
        });
}

void MentivaCoordinator::bindViewModel()
{
    m_model.hasMentiva.dropFirst().subscribe(this, [this](bool hasMentiva) {
        // exchange() makes plugging in happen at the first true only; a later false keeps the
        // connections and hides things through applyAvailability().
        if (hasMentiva && !std::exchange(m_isPluggedIn, true))
            plugIn();
        if (!m_isPluggedIn)
            return;
        // An empty collection stands for hidden questions, while the model keeps its enrichments
        // for when they are shown again.
        m_host.reader.navigationProtocol.contentPointOfInterestSet().setMentivaEnrichmentCollection(
            m_model.hideMentivaQuestionsInTheReader() ? LXMentivaEnrichmentCollection()
                                                      : m_model.enrichments());
        applyAvailability();
    });
    // Runs at the first true without regard to plugIn(), so a restricted title gets the tab even
    // if the panel was never added. If both add the tab, the second assignment replaces the first
    // under the same key.
    m_model.thisTitleHasPublisherRestrictions.filter(std::identity()).first().subscribe(this, [this] {
        addPreferencesTab();
        showUnavailableTip();
    });
}

void MentivaCoordinator::plugIn()
{
    bindMargin();
    addPreferencesTab();
    m_host.panels.addPanel(TrailingPanelType::mentiva, {.title = tr("Mentiva"),
                                                        .makeView = [this] { return makePanel(); },
                                                        .willShow = [this] { panelWillShow(); },
                                                        .didLeave = [this] { panelDidLeave(); }});
    m_host.panels.trailingPanelType.subscribe(this, [this] { scheduleNudge(); });
    m_host.callouts << FeatureCallout{m_host.toolbar.mentivaButton, tr("Mentiva"),
                                      tr("Answer practice questions and see your progress.")};
    m_host.reader.bookReaderDelegate.didNavigateSubject.dropFirst().subscribe(
        this, [this] { m_model.refreshEnrichmentStatus(); });
    connect(&m_nudges, &MentivaNudges::openWanted, this, &MentivaCoordinator::openPanel);
}

void MentivaCoordinator::bindMargin()
{
    MarginQuestions& margin = m_host.marginQuestions;
    margin.makeCard = [this](qint32 id) {
        auto* card = new MentivaGutterItemViewController(m_model, {id});
        // Queued, so the panel opens after the card has finished handling its press, not in the
        // middle of it.
        connect(
            card, &BasicView::pressed, this, [this, id] { openPanel({{id}}); }, Qt::QueuedConnection);
        return card;
    };
    connect(&margin, &MarginQuestions::pressed, this, [this](qint32 id) { openPanel({{id}}); });
    margin.visible.subscribe(this, [this] { scheduleNudge(); });

    LXContentPointOfInterestSet& points = m_host.reader.navigationProtocol.contentPointOfInterestSet();
    points.reloaded().subscribe(this,
                                [this](const LXContentPointsOfInterest& all) { takePoints(all.questions); });
    m_model.mentivaStatusCollection.subscribe(this,
                                              [&points](const LXMentivaEnrichmentStatusCollection& statuses) {
                                                  points.setMentivaEnrichmentStatusCollection(statuses);
                                              });
}

void MentivaCoordinator::addPreferencesTab()
{
    // The restriction is looked up when the view is made, so a tab added before the restriction
    // was known still shows the right page.
    const auto makeView = [this]() -> QWidget* {
        if (m_model.thisTitleHasPublisherRestrictions.value())
            return new MentivaNotAvailablePreferencesViewController;
        return new MentivaPreferencesViewController(*this);
    };
    m_host.preferencesTabs[PreferencesTab::Id::Mentiva] = {
        .title = tr("Mentiva"),
        .icon = "mentiva-icon",
        .makeView = makeView,
        .isNew = [] { return !UserState().hasSeenMentivaPreferences(); },
        .markSeen = [] { UserState().setHasSeenMentivaPreferences(true); }};
}

void MentivaCoordinator::applyAvailability()
{
    m_host.toolbar.mentivaButton->setVisible(isEnabled());
    showPoints();
    // This can run many times, so a tip still waiting from the last run is cancelled before
    // another is started.
    m_tipWait.cancel();
    // An enabled title with restrictions takes neither branch and gets no card or tip here.
    if (!isEnabled()) {
        removeGutterCard();
        m_nudges.hideNudge();
        closePanel();
    } else if (!m_model.thisTitleHasPublisherRestrictions.value()) {
        showGutterCard();
        m_tipWait = showPowerFeatureTip();
    }
}

void MentivaCoordinator::takePoints(const QList<LXContentPoiMentiva>& points)
{
    // Kept even while disabled, so that showPoints() can fill the margin later without a reload.
    m_points = points;
    QList<LXMentivaEnrichmentToken> tokens;
    std::ranges::transform(points, std::back_inserter(tokens), &LXContentPoiMentiva::enrichment);
    m_model.setGutterTokens(tokens);
    showPoints();
}

void MentivaCoordinator::showPoints()
{
    QList<MarginQuestion> shown;
    for (const LXContentPoiMentiva& point : isEnabled() ? m_points : QList<LXContentPoiMentiva>()) {
        // The casts carry the numbers over unchanged, so the enumerations on both sides must keep
        // matching values.
        shown.append({.id = point.enrichment.id,
                      .yLocationBottom = point.yLocationBottom,
                      .pageIndex = point.startingPage,
                      .kind = MarginQuestion::Kind(point.type),
                      .status = MarginQuestion::Status(point.status),
                      .contentsCount = point.contentsCount,
                      .name = m_model.actionTitle(point.enrichment),
                      .toolTip = m_model.accessibilityLabel(point.enrichment)});
    }
    if (shown != m_host.marginQuestions.points.value())
        m_host.marginQuestions.points.set(shown);
}

void MentivaCoordinator::scheduleNudge()
{
    // Run on changes of the trailing panel, of the margin's visibility and of the switch in the
    // reader. If one of the three conditions fails, a nudge that is waiting or showing has no
    // place any more.
    if (isEnabled() && showsNudges() && !isPanelOpen())
        m_nudges.scheduleNudge();
    else
        m_nudges.hideNudge();
}

void MentivaCoordinator::toggleMentivaQuestions()
{
    m_bookState.setShowMentivaNudgeForEachQuestion(!showsQuestions());
    applyAvailability();
    emit switchesChanged();
}

void MentivaCoordinator::setShowInReader(bool showsNudges)
{
    m_bookState.setShowMentivaInReader(showsNudges);
    scheduleNudge();
    emit switchesChanged();
}

void MentivaCoordinator::setShowInReaderFromSettings()
{
    m_bookState.setShowMentivaInReader(!showsNudges());
    emit switchesChanged();
}

bool MentivaCoordinator::isPanelOpen() const
{
    return m_host.panels.trailingPanelType.value() == TrailingPanelType::mentiva;
}

void MentivaCoordinator::openPanel(std::optional<LXMentivaEnrichmentToken> token)
{
    if (!isEnabled())
        return;
    // Set before the panel opens, because setTrailingVC() leads to panelWillShow(), which consumes
    // it. For a panel that is already open the page is shown directly. Without a token an older
    // request is emptied and the progress list appears.
    m_requested = token;
    if (token)
        m_nudges.markNudgeClosed(*token);
    if (isPanelOpen())
        showRequestedPage();
    else
        m_host.panels.setTrailingVC(TrailingPanelType::mentiva, {});
}

void MentivaCoordinator::closePanel()
{
    // Also guards the use of m_frame, which is made only when makePanel() runs;
    // applyAvailability() calls this even if the panel was never opened.
    if (!isPanelOpen())
        return;
    // Moves the focus to the text while the panel still holds it, before closing takes the focused
    // widget out of view.
    if (m_frame->isAncestorOf(QApplication::focusWidget()))
        m_host.reader.navigationProtocol.setFocus();
    m_host.panels.setTrailingVC(TrailingPanelType::none, {});
}

QWidget* MentivaCoordinator::makePanel()
{
    m_panel = new MentivaPanelViewController(m_model);
    m_frame = new PanelFrame(tr("Mentiva"), m_panel);
    // The page would keep the key that leads back to the text from every panel.
    new QShortcut(
        Qt::Key_Escape, m_frame, [this] { m_host.reader.navigationProtocol.setFocus(); },
        Qt::WidgetWithChildrenShortcut);
    connect(m_frame, &PanelFrame::closeWanted, this, &MentivaCoordinator::closePanel);
    connect(m_panel, &MentivaPanelViewController::done, this, &MentivaCoordinator::closePanel);
    connect(m_panel, &MentivaPanelViewController::goToCFI, this, &MentivaCoordinator::gotoLocation);
    connect(m_panel, &MentivaPanelViewController::showFlashcards, this, [this] {
        // Opened like this it also takes the focus, which leaves with the page.
        m_host.panels.setTrailingVC(TrailingPanelType::workbook, {});
        emit m_host.workbookWanted(WorkbookTab::Flashcards);
    });
    connect(m_panel, &MentivaPanelViewController::pageLoaded, &m_model,
            &MentivaViewModel::refreshEnrichmentStatus);
    return m_frame;
}

void MentivaCoordinator::panelWillShow()
{
    // Opening the panel counts as having seen the help card, so it is removed and not offered
    // again. The tip is only stopped: if it was still waiting, its seen flag stays unset.
    gutterCardClosed();
    m_tipWait.cancel();
    if (m_tip)
        m_tip->close();
    showRequestedPage();
}

void MentivaCoordinator::panelDidLeave()
{
    m_panel->clear();
    m_model.refreshEnrichmentStatus();
}

void MentivaCoordinator::showRequestedPage()
{
    // Takes the request and empties it in one step, so the next opening without a token starts
    // with the progress list.
    if (const auto token = std::exchange(m_requested, std::nullopt))
        m_panel->showEnrichment(*token);
    else
        m_panel->showProgressList();
    m_frame->takeFocus();
}

void MentivaCoordinator::gotoLocation(const QString& cfi)
{
    if (const auto location = m_model.book->createLocation(cfi))
        m_host.reader.navigation.navigate(*location);
}

void MentivaCoordinator::showGutterCard()
{
    // applyAvailability() may run again while a card is still up, so an existing one is kept
    // instead of being replaced.
    if (m_bookState.hasSeenMentivaGutterCard() || m_host.marginQuestions.helpCard.value())
        return;
    auto* card = new MentivaGutterCardViewController;
    connect(card, &MentivaGutterCardViewController::closeWanted, this, &MentivaCoordinator::gutterCardClosed);
    m_host.marginQuestions.helpCard.set(card);
}

void MentivaCoordinator::removeGutterCard()
{
    if (QWidget* card = m_host.marginQuestions.helpCard.value()) {
        // The published pointer is cleared first, so subscribers can let go of the card while it
        // still exists. Deletion is deferred because this can run inside the card's own
        // closeWanted signal.
        m_host.marginQuestions.helpCard.set(nullptr);
        card->deleteLater();
    }
}

void MentivaCoordinator::gutterCardClosed()
{
    removeGutterCard();
    m_bookState.setHasSeenMentivaGutterCard(true);
}

Job<> MentivaCoordinator::showPowerFeatureTip()
{
    if (m_bookState.hasSeenMentivaAAPopover())
        co_return;
    // The flag is written only after the tip has been shown, so cancelling during either wait
    // leaves the tip to be offered on a later run.
    co_await delay(noticeDelay);
    co_await untilTipIsWelcome(m_host.toolbar.mentivaButton);
    m_tip = m_host.toolbar.tips->showTip(
        {.title = tr("POWER FEATURE"),
         .text =
             tr("Mentiva practice questions are enabled for this book! Select the Mentiva icon to see your "
                "question progress and jump to questions in the book.")});
    m_bookState.setHasSeenMentivaAAPopover(true);
}

Job<> MentivaCoordinator::showUnavailableTip()
{
    if (m_bookState.hasSeenMentivaDisabledByPub())
        co_return;
    co_await delay(noticeDelay);
    // Waits for the screen rather than the Mentiva button, which applyAvailability() may have
    // hidden.
    co_await untilTipIsWelcome(&m_host.screen);
    const auto explain = [this] {
        if (isEnabled())
            UserState().setHasSeenMentivaPreferences(true);
        emit m_host.preferencesWanted(PreferencesTab::Id::Mentiva);
    };
    m_host.toolbar.tips->showTip({.title = tr("Mentiva Update"),
                                  .text = tr("Mentiva practice questions have been disabled for this book."),
                                  .icon = "warning",
                                  .iconColor = Colors::warning,
                                  .choices = {{tr("More Info"), explain}}});
    m_bookState.setHasSeenMentivaDisabledByPub(true);
}
