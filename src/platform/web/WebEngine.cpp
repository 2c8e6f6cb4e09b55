#include "platform/web/WebEngine.h"

#include <QCoreApplication>
#include <QQuickWidget>

#include <unistd.h>

void WebEngine::configure()
{
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);

    // The engine adds this as it starts, which would move the environment under threads that read it.
    qputenv("force_s3tc_enable", "true");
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
