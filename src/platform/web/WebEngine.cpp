#include "platform/web/WebEngine.h"

#include "platform/Announcements.h"

#include <QCoreApplication>
#include <QFile>
#include <QMoveEvent>
#include <QQuickWidget>
#include <QSslCertificate>
#include <QSslError>
#include <QWebEngineCertificateError>
#include <QWebEnginePage>
#include <QWebEngineScript>

#include <unistd.h>

namespace {

bool hasGraphicsDevice()
{
    return QFile::exists("/dev/dri") || QFile::exists("/dev/nvidiactl") || QFile::exists("/dev/dxg");
}

QtMessageHandler nextMessageHandler = nullptr;

/// The web engine asks for a context whether or not it will use one, and the refusal is then warned of.
void dropOpenGLWarning(QtMsgType type, const QMessageLogContext& context, const QString& message)
{
    if (!message.startsWith("QXcbIntegration: Cannot create platform OpenGL context")
        && message != "No suitable graphics backend found")
        nextMessageHandler(type, context, message);
}

/// Without a graphics device OpenGL is emulated, which costs far more time and memory than plain painting.
/// Whoever has chosen either setting keeps their choice.
void avoidEmulatedOpenGL()
{
    if (hasGraphicsDevice() || qEnvironmentVariableIsSet("QT_QUICK_BACKEND")
        || qEnvironmentVariableIsSet("QT_XCB_GL_INTEGRATION"))
        return;
    qputenv("QT_QUICK_BACKEND", "software");
    qputenv("QT_XCB_GL_INTEGRATION", "none");
}

/// Owned by its view.
class MoveReporter : public QObject
{
public:
    explicit MoveReporter(QWidget* view) : QObject(view), m_view(view) { watchAncestors(); }

    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::ParentChange)
            watchAncestors();
        if (event->type() == QEvent::ParentChange || event->type() == QEvent::Move)
            report();
        return false;
    }

private:
    void watchAncestors()
    {
        for (QWidget* widget = m_view; widget; widget = widget->parentWidget())
            widget->installEventFilter(this);
    }

    void report()
    {
        for (QQuickWidget* surface : m_view->findChildren<QQuickWidget*>()) {
            QMoveEvent moved(surface->pos(), surface->pos());
            QCoreApplication::sendEvent(surface, &moved);
        }
    }

    QWidget* const m_view;
};

} // namespace

void WebEngine::configure()
{
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    avoidEmulatedOpenGL();
    // Also when the setting is inherited, as by a launch from a browser that we opened.
    if (qgetenv("QT_XCB_GL_INTEGRATION") == "none" && !nextMessageHandler)
        nextMessageHandler = qInstallMessageHandler(dropOpenGLWarning);

    // The engine adds this as it starts, which would move the environment under threads that read it.
    qputenv("force_s3tc_enable", "true");
    // Without this no page reaches a screen reader. No tree is built while accessibility is inactive.
    qputenv("QTWEBENGINE_ENABLE_LINUX_ACCESSIBILITY", "1");
    // The engine refuses to start as root with its sandbox on. Everyone else keeps the sandbox.
    if (geteuid() == 0)
        qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
}

void WebEngine::prepareWindow(QWidget* window)
{
    // A web view draws through one of these, and even a hidden one decides the window's surface.
    auto* standIn = new QQuickWidget(window);
    standIn->setFocusPolicy(Qt::NoFocus);
    standIn->hide();
}

void WebEngine::followMoves(QWidget* view)
{
    new MoveReporter(view);
}

void WebEngine::announceAlerts(QWebEnginePage* page)
{
    QObject::connect(page, &QWebEnginePage::loadFinished, page, [page] {
        const auto announce = [](const QVariant& alerts) {
            if (const QString message = alerts.toString().simplified(); !message.isEmpty())
                announceForAccessibility(message);
        };
        page->runJavaScript(
            "[...document.querySelectorAll('[role=alert]')].map((e) => e.innerText).join(' ')",
            QWebEngineScript::ApplicationWorld, announce);
    });
}

void WebEngine::trustSystemCertificates(QWebEnginePage* page)
{
    QObject::connect(page, &QWebEnginePage::certificateError, page, [](QWebEngineCertificateError error) {
        const auto chain = error.certificateChain();
        if (error.type() == QWebEngineCertificateError::CertificateAuthorityInvalid
            && QSslCertificate::verify(chain, error.url().host()).isEmpty())
            error.acceptCertificate();
    });
}
