/*
 * Runs a browser window for one sign-in attempt at a time. `warmUp` makes the window if there is
 * none, and `start` loads the address and shows the window once other sheets have ended. The
 * callback, a rejected dialog and an outside call all go through `cancel`, which gives the window
 * up.
 */
#include "features/program/signin/WebAuthSheet.h"

#include "features/program/signin/WebAuthWindow.h"
#include "ui/sheets/Interruption.h"

WebAuthSheet::WebAuthSheet(QWidget* anchor) : m_anchor(anchor) {}

WebAuthSheet::~WebAuthSheet()
{
    delete m_window;
}

void WebAuthSheet::warmUp()
{
    if (m_window)
        return;
    m_window = new WebAuthWindow(m_anchor->window());
    connect(m_window, &WebAuthWindow::reachedCallback, this, [this](const QUrl& callback) {
        // Lets go of the window before the signal, so that a handler that calls `start` gets a new
        // one.
        cancel();
        emit finished(callback);
    });
    connect(m_window, &WebAuthWindow::loadFailed, this, &WebAuthSheet::loadFailed);
    connect(m_window, &QDialog::rejected, this, [this] {
        cancel();
        emit closedByUser();
    });
}

void WebAuthSheet::start(const QUrl& address, const QString& callbackScheme)
{
    m_presenting = present(address, callbackScheme);
}

void WebAuthSheet::cancel()
{
    m_presenting.cancel();
    if (WebAuthWindow* window = std::exchange(m_window, nullptr)) {
        // A load failure that the window is still timing would otherwise be reported after the
        // cancel.
        window->disconnect(this);
        window->hide();
        // Deletion waits for the event loop, as this can run inside one of the window's own
        // signals.
        window->deleteLater();
    }
}

Job<> WebAuthSheet::present(QUrl address, QString callbackScheme)
{
    warmUp();
    m_window->load(address, callbackScheme);

    // An alert about the last attempt is read first, also one that is still on its way to the screen.
    co_await nextTurn();
    co_await sheetsToEnd(this, m_anchor);
    m_window->showBesideParent();
}
