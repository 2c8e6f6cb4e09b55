/*
 * Brings requests to quit to one close-down and tells the session when the program comes to the
 * front or leaves it. requestQuit decides whether askToQuit puts a question first; otherwise
 * quitWithoutAsking goes straight to closeDown, which has typed text stored before
 * applicationWillTerminate runs. A system quit during power-off skips both the question and
 * closeDown. m_quitInProgress allows one question at a time, and m_hasTerminated lets the final
 * steps run once, up to the terminated signal.
 */
#include "app/AppDelegate.h"

#include "app/MainWindowFlow.h"
#include "app/StartUp.h"
#include "app/WindowController.h"
#include "core/Log.h"
#include "praxion/PraxionSession.h"
#include "praxion/PraxionUserService.h"
#include "praxion/Session.h"
#include "ui/sheets/Question.h"
#include "ui/sheets/Sheet.h"

#include <QApplication>
#include <QKeyEvent>
#include <QSessionManager>

namespace {

/// Whatever asked us to quit may take the focus back.
constexpr auto secondActivationWait = 1s;

/// Leaves alone the questions that stand in a window of their own.
void endSheets()
{
    const QWidgetList windows = QApplication::topLevelWidgets();
    // Held as QPointers because ending one sheet can delete windows further down the list.
    for (const QPointer<QWidget>& window : QList<QPointer<QWidget>>(windows.begin(), windows.end())) {
        if (Sheet* sheet = Sheet::attachedTo(window))
            sheet->end(SheetResponse::Abort);
    }
}

bool isQuitKey(const QKeyEvent& key)
{
    // Testing for Ctrl first spares ordinary typing the lookup. With only Ctrl+Q listed,
    // Ctrl+Shift+Q does not match.
    return key.modifiers().testFlag(Qt::ControlModifier)
           && describe(Command::Quit).shortcuts.contains(QKeySequence(key.keyCombination()));
}

} // namespace

AppDelegate::AppDelegate(MainWindowFlow& flow, WindowController& windows, const QString& brand)
    : m_flow(flow), m_windows(windows), m_brand(brand)
{}

void AppDelegate::applicationDidFinishLaunching()
{
    logMessage("applicationDidFinishLaunching");

    m_commands.add(
        Command::Quit, [this] { requestQuit(); }, [this] { return CommandState{.title = quitTitle()}; });
    connect(&m_windows, &WindowController::quitRequested, this, &AppDelegate::requestQuit);
    connect(&m_windows, &WindowController::confirmQuitRequested, this, [this] { askToQuit(); });
    connect(&m_flow, &MainWindowFlow::quitFromSignInRequested, this,
            [this] { askToQuit([this] { m_flow.restartSignIn(); }); });
    connect(&m_powerOffObserver, &PowerOffObserver::willPowerOff, this, &AppDelegate::handleWillPowerOff);
    connect(&m_powerOffObserver, &PowerOffObserver::willLogOut, this, &AppDelegate::handleWillLogOut);
    connect(&m_powerOffObserver, &PowerOffObserver::mustQuit, this, &AppDelegate::handleSystemQuit);
    connect(qApp, &QGuiApplication::lastWindowClosed, this, &AppDelegate::quitWithoutAsking);
    qApp->installEventFilter(this);

    connect(qApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        // Hiding the windows at the end can change this state once more, after the session has had
        // its applicationWillResignActive.
        if (m_hasTerminated)
            return;
        if (state == Qt::ApplicationActive)
            PraxionSession::shared().applicationDidBecomeFrontmost();
        else
            PraxionSession::shared().applicationWillResignFrontmost();
    });
}

void AppDelegate::open(const QList<QUrl>& urls)
{
    if (urls.isEmpty() || m_hasTerminated)
        return;
    logMessage("application open urls");
    m_windows.openFiles(urls);
}

void AppDelegate::requestQuit()
{
    // A question can be up although the setting is off, through confirmQuitRequested or the
    // sign-in screen. askToQuit then returns at once, so a second request does not quit over the
    // open question.
    if (m_windows.confirmOnApplicationClose.value() || m_quitInProgress)
        askToQuit();
    else
        quitWithoutAsking();
}

void AppDelegate::handleSystemQuit()
{
    if (!m_isSystemPoweringOff)
        return requestQuit();
    endSheets();
    applicationWillTerminate();
}

bool AppDelegate::quitWithoutAsking()
{
    if (!m_hasTerminated) {
        logMessage("terminating without asking user");
        closeDown();
    }
    // True only if closeDown got as far as applicationWillTerminate before it returned, and not
    // while the storing of typed text is still undecided.
    return m_hasTerminated;
}

bool AppDelegate::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::Quit && watched == qApp) {
        handleSystemQuit();
        event->setAccepted(m_hasTerminated);
        return true;
    }
    if (event->type() == QEvent::KeyPress && isQuitKey(*static_cast<QKeyEvent*>(event))) {
        requestQuit();
        return true;
    }
    return false;
}

void AppDelegate::askToQuit(const std::function<void()>& ifDeclined)
{
    if (m_hasTerminated || std::exchange(m_quitInProgress, true))
        return;
    // The question goes to the window in use, which is also the one that the next run puts in front.
    const bool isInUse = QApplication::activeWindow();
    // Done after isInUse is read, since ending a sheet can change which window is active.
    endSheets();
    if (!isInUse)
        m_flow.bringToFront();
    m_secondActivation.start(secondActivationWait, [] {
        if (QWidget* question = QApplication::activeModalWidget())
            question->activateWindow();
    });

    const auto quit = [this] {
        logMessage("terminating after asking user");
        closeDown();
    };
    // ifDeclined is copied, since the reference may not last until the answer comes. The timer is
    // stopped so that it cannot activate some other modal window that opens within the second.
    const auto stay = [this, ifDeclined] {
        m_quitInProgress = false;
        m_secondActivation.stop();
        if (ifDeclined)
            ifDeclined();
    };
    askAppModalQuestion({.title = quitTitle(),
                         .question = tr("Are you sure you want to quit?"),
                         .trueChoice = tr("Yes"),
                         .trueTooltip = tr("Yes, quit"),
                         .falseChoice = tr("No"),
                         .falseToolTip = tr("No, don't quit right now."),
                         .owner = this,
                         .okMethod = quit,
                         .cancelMethod = stay});
}

void AppDelegate::handleWillPowerOff()
{
    m_isSystemPoweringOff = true;
    endSheets();
}

void AppDelegate::handleWillLogOut(QSessionManager& session)
{
    handleWillPowerOff();
    // The log-out goes ahead if the text is stored or if no question may be put. Otherwise it is
    // cancelled, and the flag is taken back so that later system quits go through requestQuit
    // again.
    if (m_windows.storeTypedText() || !session.allowsInteraction())
        return;
    session.cancel();
    m_isSystemPoweringOff = false;
    quitWithoutAsking(); // but for what is to become of the text
}

void AppDelegate::closeDown()
{
    logMessage("WindowManager::closeDown()");
    endSheets();
    // Cleared before the text is stored, because the callback below may not be reached; with the
    // flag still set, askToQuit would turn away every later request.
    m_quitInProgress = false;
    m_windows.afterStoringTypedText([this] {
        m_flow.takeDownContent();
        logMessage("terminateSession");
        applicationWillTerminate();
    });
}

void AppDelegate::applicationWillTerminate()
{
    if (std::exchange(m_hasTerminated, true))
        return;
    // Also at power-off, since readers and windows store their places as they close.
    m_flow.takeDownContent();
    PraxionSession::shared().applicationWillResignActive();
    recordCleanExit("applicationWillTerminate");
    emit savedForTermination();
    endOnceShared();
}

/// Out of sight, so that nobody waits for a slow service.
Job<> AppDelegate::endOnceShared()
{
    for (QWidget* window : QApplication::topLevelWidgets())
        window->hide();
    // The session is shut down only after sharing has finished, and terminated comes last because
    // the application may be destroyed on it.
    co_await PraxionUserService().finishSharing();
    PraxionSession::shared().applicationShutdown();
    emit terminated();
}
