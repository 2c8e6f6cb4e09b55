/*
 * Sets the process environment before Qt reads it, so that a test's outcome does not depend on the
 * user's desktop, language or scaling, and finds optional test books. The home folder lasts as
 * long as the object.
 */
#include "support/TestEnvironment.h"

#include <QCoreApplication>
#include <QDir>

#include <unistd.h>

TestEnvironment::TestEnvironment()
{
    qputenv("HOME", QFile::encodeName(m_home.path()));
    qputenv("XDG_RUNTIME_DIR", QFile::encodeName(m_home.path()));
    for (const char* name : {"XDG_CACHE_HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME",
                             "XDG_CURRENT_DESKTOP", "DISPLAY", "WAYLAND_DISPLAY", "LANGUAGE", "QT_FONT_DPI",
                             "QT_SCALE_FACTOR", "QT_SCREEN_SCALE_FACTORS", "PELLORA_SERVICE_URL"})
        qunsetenv(name);
    // An address that cannot be connected to; with none at all, a D-Bus library may look for a bus
    // itself.
    qputenv("DBUS_SESSION_BUS_ADDRESS", "disabled:");
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_QUICK_BACKEND", "software");
    qputenv("QTWEBENGINE_CHROMIUM_FLAGS", "--disable-gpu");
    qputenv("LC_ALL", "C.UTF-8");
    qputenv("force_s3tc_enable", "true"); // see WebEngine::configure()
    // Chromium refuses to start as root with its sandbox on.
    if (geteuid() == 0)
        qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");

    QCoreApplication::setApplicationName("Pellora");
    // Qt requires this before the application object exists.
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
}

QString testBookPath(const QString& relativePath)
{
    const QString folder = qEnvironmentVariable("PELLORA_TEST_BOOKS");
    return folder.isEmpty() ? QString() : QDir(folder).filePath(relativePath);
}
