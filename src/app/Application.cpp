#include "app/Application.h"

#include "app/DesktopEntry.h"
#include "app/MainViewController.h"
#include "app/StartUp.h"
#include "core/AppConfiguration.h"
#include "platform/AppFolders.h"
#include "platform/web/WebEngine.h"

#include <QGuiApplication>

#include <malloc.h>

void Application::prepareProcess()
{
    QCoreApplication::setApplicationName("Pellora");
    QCoreApplication::setApplicationVersion(PELLORA_VERSION);
    QGuiApplication::setDesktopFileName(DesktopEntry::name);
    WebEngine::configure();

    // Left to itself, the allocator raises these after a huge chapter, and every thread then keeps what it
    // took.
    mallopt(M_MMAP_THRESHOLD, 8 << 20);
    mallopt(M_TRIM_THRESHOLD, 16 << 20);
    // Each heap keeps up to that much at its end, out of reach of `malloc_trim`, and there would be one for
    // nearly every thread.
    mallopt(M_ARENA_MAX, 4);
}

Application::Application()
    : m_logFiles(AppFolders::logs()), m_appConfig(startUp()), m_mainView(new MainViewController),
      m_windows(*m_appConfig, m_mainView), m_flow(m_windows, *m_mainView, m_user, *m_appConfig),
      m_coordinator(m_flow, m_windows, m_user, *m_appConfig),
      m_delegate(m_flow, m_windows, m_appConfig->brand)
{
    m_user.onUserDidRequestQuitApp = [this] { m_delegate.quitWithoutAsking(); };
    connect(&m_delegate, &AppDelegate::savedForTermination, this, &Application::savedForTermination);
    connect(&m_delegate, &AppDelegate::terminated, this, &Application::terminated);

    m_coordinator.startLaunchTask();
    m_delegate.applicationDidFinishLaunching();
    m_coordinator.scheduleBindViewModel();
}

Application::~Application()
{
    // Views that are on their way out must go before the models and the window manager do.
    m_flow.takeDownContent();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

void Application::reopen(const QList<QUrl>& urls)
{
    m_flow.bringToFront();
    open(urls);
}
