#include "features/reader/readaloud/ReadAloudCoordinator.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/reader/readaloud/FloatingWindow.h"
#include "features/reader/readaloud/NowPlaying.h"
#include "features/reader/readaloud/ReadAloudSettings.h"
#include "features/reader/readaloud/ReadAloudViewModel.h"
#include "features/reader/readaloud/TTSControlViewController.h"
#include "praxion/ViewerBookViewController.h"
#include "ui/popups/TipBar.h"
#include "ui/sheets/Question.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/RotorHandler.h"

#include <QApplication>
#include <QShortcut>

namespace {

/// Lets the player appear, and a screen reader say so, before anything else is heard or shown.
constexpr auto switchOnDelay = 500ms;

/// A student who sets to work within this time is left alone.
constexpr auto onboardingDelay = 2s;

} // namespace

ReadAloudCoordinator::ReadAloudCoordinator(ReaderHost& host) : m_host(host), m_onboarding(host)
{
    host.moreMenu.offer(MoreOptionsMenuCoordinator::Item::ReadAloud, this,
                        {tr("Read Aloud"), "read_aloud", tr("Listen to this title")},
                        [this] { showReadAloudPlayer(); });
    host.commands.add(
        Command::OpenReadAloud, [this] { (s_served ? s_served.data() : this)->showReadAloudPlayer(); },
        [] { return CommandState{.title = s_served ? tr("Show Player") : QString()}; });
    host.settingsSections << [this] { return new ReadAloudSettings(readAloudViewModel()); };
    connect(&host, &ReaderHost::readAloudWanted, this, &ReadAloudCoordinator::showReadAloudPlayer);
    connect(&host, &ReaderHost::onboardingWanted, this, &ReadAloudCoordinator::introduceAIVoices);
}

/// The player's views must not outlive the model, so they cannot wait for a later turn.
ReadAloudCoordinator::~ReadAloudCoordinator()
{
    delete m_window;
}

ReadAloudViewModel& ReadAloudCoordinator::readAloudViewModel()
{
    if (!m_model) {
        m_model = std::make_unique<ReadAloudViewModel>(m_host.reader);
        m_model->alert.subscribe(this, [this](const auto& warning) { ask(warning); });
        m_model->isReading.subscribe(this, [this](bool isReading) {
            m_host.isReadAloud.set(isReading);
            m_hasStoppedInSight = m_host.screen.isVisible();
        });
        m_model->errorMessages.subscribe(this, [this](const QString& message) {
            presentError(viewForQuestions(), tr("Can’t Read Aloud"), message);
        });
    }
    return *m_model;
}

void ReadAloudCoordinator::showReadAloudPlayer(const std::optional<LXBookLocation>& location)
{
    if (s_served != this)
        openPlayer();
    m_window->bringForward();
    m_player->focusPlayPauseButton();
    if (location)
        m_switchOn.start(switchOnDelay, [this, location] { m_model->playFromLocation(*location); });
}

void ReadAloudCoordinator::openPlayer()
{
    if (s_served)
        s_served->closeReadAloudPlayer();
    s_served = this;
    m_onboarding.close();

    ReadAloudViewModel& model = readAloudViewModel();
    model.turnOn();
    m_player = new TTSControlViewController(model);
    m_window = new FloatingWindow(m_player, tr("Read Aloud"), &m_host.screen);
    m_window->dockAt(*m_host.toolbar.tips);
    connect(m_window, &QDialog::finished, this, &ReadAloudCoordinator::turnOffReadAloud);
    connect(m_player, &TTSControlViewController::playOrPauseWanted, this, &ReadAloudCoordinator::playOrPause);
    connect(m_player, &TTSControlViewController::readFromHereWanted, this, [this] {
        if (!handOver())
            m_model->playFromScrollLocation();
    });
    forwardReaderCommands();

    m_nowPlaying = std::make_unique<NowPlaying>(model, m_host.reader.bookViewModel);
    connect(m_nowPlaying.get(), &MediaControls::raiseRequested, this, [this] { showReadAloudPlayer(); });
    model.voicesChanged().debounce(switchOnDelay).subscribe(m_nowPlaying.get(), [this] {
        if (offersAIVoices())
            m_onboarding.showAIVoicesEnabledTip(*m_player);
    });
}

/// A title that was playing when the student went on to another one is still being listened to.
void ReadAloudCoordinator::playOrPause()
{
    const bool isLeft = !m_model->isReading.value() && m_hasStoppedInSight;
    if (!isLeft || !handOver())
        m_model->playPauseButtonTapHandler();
}

/// Has the title in front read aloud in place of this one. False if this one, or none, is in front.
bool ReadAloudCoordinator::handOver()
{
    QWidget* front = viewInFront();
    if (m_host.screen.isVisible() || !CommandTable::stateOf(Command::OpenReadAloud, front).enabled)
        return false;
    closeReadAloudPlayer();
    CommandTable::perform(Command::OpenReadAloud, front);
    CommandTable::perform(Command::PlayOrPauseReadAloud, front);
    return true;
}

/// In the tab that the player floats over: another title's perhaps, or the library.
QWidget* ReadAloudCoordinator::viewInFront() const
{
    return m_host.screen.window()->focusWidget();
}

/// The reader's shortcuts work in the player too, and the key that steps through its regions comes by here.
void ReadAloudCoordinator::forwardReaderCommands()
{
    using enum Command;
    forward({PlayOrPauseReadAloud,
             CloseReadAloud,
             SkipReadAloudForward,
             SkipReadAloudBack,
             RecenterReadAloud,
             ReadAloudFaster,
             ReadAloudSlower,
             PreviousPage,
             NextPage,
             BackToPreviousPage,
             BookHome,
             ClosePanels,
             IncreaseTextSizeOrZoom,
             DecreaseTextSizeOrZoom,
             ToggleFitWidth,
             ToggleFitHeight,
             ToggleDoublePage,
             ToggleContinuousScrolling,
             ToggleFastHighlights,
             CreateBookmark,
             ShowCitations,
             ShowCopyURL,
             PrintBook,
             ShowReaderPreferences,
             ShowHelp,
             ShowPreferences,
             ToggleFullScreen,
             Quit},
            false);
    // These lead into the reader's window or to another tab, so the keyboard goes with them.
    forward({Find, GoToPage, ShowTOC, ShowSearchPanel, ShowWorkbookPanel, ShowMarginNotes, ShowLibrary,
             NextTab, PreviousTab},
            true);
    if (RotorHandler* rotors = RotorHandler::around(&m_host.screen))
        rotors->addFloating(m_player);
}

void ReadAloudCoordinator::forward(const QList<Command>& commands, bool takesKeyboard)
{
    for (const Command command : commands) {
        auto* shortcut = new QShortcut(m_player);
        shortcut->setKeys(describe(command).shortcuts);
        connect(shortcut, &QShortcut::activated, this, [=, this] {
            if (takesKeyboard)
                m_host.screen.activateWindow();
            CommandTable::perform(command, viewInFront());
        });
    }
}

void ReadAloudCoordinator::closeReadAloudPlayer()
{
    if (m_window)
        m_window->reject();
}

void ReadAloudCoordinator::turnOffReadAloud()
{
    s_served = nullptr;
    m_switchOn.stop();
    m_nowPlaying.reset();
    m_onboarding.close();
    m_model->tearDown();
}

bool ReadAloudCoordinator::offersAIVoices()
{
    const ReadAloudViewModel& model = readAloudViewModel();
    return model.canUseAIVoices() && !model.voices().aiVoiceList().isEmpty();
}

void ReadAloudCoordinator::introduceAIVoices()
{
    moveFocusAfter(onboardingDelay, this, [this] {
        if (!s_served && m_onboarding.isOfferDue() && offersAIVoices())
            m_onboarding.showAIVoicesOnboarding([this] { showReadAloudPlayer(); });
    });
}

void ReadAloudCoordinator::ask(const std::optional<NetworkWarning>& warning)
{
    m_question = std::make_unique<QObject>();
    if (!warning)
        return;
    askQuestion(viewForQuestions(), {.title = warning->title(),
                                     .question = warning->message(),
                                     .trueChoice = tr("Continue"),
                                     .trueTooltip = tr("Use the AI-enhanced voice"),
                                     .falseChoice = tr("Cancel"),
                                     .falseToolTip = tr("Close Window"),
                                     .owner = m_question.get(),
                                     .okMethod = [this] { m_model->handleAlertAction(true); },
                                     .cancelMethod = [this] { m_model->handleAlertAction(false); }});
}

/// Where the student is: a voice may have been chosen in the Settings window, with no player open. But from
/// the player, which is small, a question would hang over the menus.
QWidget* ReadAloudCoordinator::viewForQuestions() const
{
    QWidget* active = QApplication::activeWindow();
    return active && active != m_window ? active : &m_host.screen;
}
