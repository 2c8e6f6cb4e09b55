#include "features/program/signin/WebAuthWindow.h"

#include "core/Colors.h"
#include "platform/Addresses.h"
#include "platform/Announcements.h"
#include "platform/Appearance.h"
#include "platform/HttpStatus.h"
#include "platform/web/WebEngine.h"
#include "ui/sheets/Question.h"
#include "ui/sheets/ScreenFitting.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>
#include <QCloseEvent>
#include <QCoreApplication>
#include <QShortcut>
#include <QStyle>
#include <QWebEngineLoadingInfo>
#include <QWebEngineNavigationRequest>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineSettings>
#include <QWebEngineView>
#include <QWindow>

namespace {

/// Holds the longest form, with an error above it.
constexpr QSize preferredSize(440, 640);
constexpr QSize smallestSize(320, 320);

/// Keeps a page that never loads from being asked for without a pause.
constexpr auto failureWait = 1s;

/// After this long, a click seems to have done nothing.
constexpr auto patience = 3s;

QString mode()
{
    return isDarkAppearance() ? "dark" : "light";
}

} // namespace

WebAuthWindow::WebAuthWindow(QWidget* parent)
    : QDialog(parent), m_view(new QWebEngineView(this)),
      m_waitingNotice(
          new BasicLabel(tr("Waiting for the library service. When many people log in at once, this "
                            "can take a few minutes. There is no need to click again."),
                         Fonts::system(13), Colors::PaletteBrightText))
{
    setWindowTitle(tr("Log in to %1").arg(QCoreApplication::applicationName()));
    setAttribute(Qt::WA_QuitOnClose, false);
    setMinimumSize(smallestSize);

    // A profile without a name keeps nothing on disk. As the later child it outlives the view's page.
    auto* page = new QWebEnginePage(new QWebEngineProfile(this), m_view);
    // Otherwise the callback is dropped unseen; `decide` keeps every such address from being opened.
    page->settings()->setUnknownUrlSchemePolicy(QWebEngineSettings::AllowAllUnknownUrlSchemes);
    page->settings()->setAttribute(QWebEngineSettings::PdfViewerEnabled, false);
    page->settings()->setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
    WebEngine::announceAlerts(page);
    WebEngine::trustSystemCertificates(page);
    m_view->setPage(page);
    m_view->setContextMenuPolicy(Qt::NoContextMenu);
    m_view->setAcceptDrops(false);
    m_view->setAccessibleName(windowTitle());

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(m_view, 1);
    column->addWidget(m_waitingNotice);
    m_waitingNotice->setWordWrap(true);
    m_waitingNotice->setContentsMargins(Spacing::medium, Spacing::small, Spacing::medium, Spacing::small);
    m_waitingNotice->hide();

    // The page would keep these keys from the dialog.
    auto* closeKeys = new QShortcut(this);
    closeKeys->setKeys({Qt::Key_Escape, Qt::CTRL | Qt::Key_W});
    connect(closeKeys, &QShortcut::activated, this, &WebAuthWindow::closeOrAsk);

    connect(page, &QWebEnginePage::navigationRequested, this, &WebAuthWindow::decide);
    connect(page, &QWebEnginePage::loadFinished, this, &WebAuthWindow::applyAppearance);
    connect(page, &QWebEnginePage::loadingChanged, this, &WebAuthWindow::followLoading);
    Appearance::shared().dark.subscribe(this, [this] { applyAppearance(); });
}

void WebAuthWindow::load(QUrl address, const QString& callbackScheme)
{
    m_callbackScheme = callbackScheme;
    const QString query = address.query(QUrl::FullyEncoded);
    address.setQuery(query + (query.isEmpty() ? "mode=" : "&mode=") + mode());
    m_view->load(address);
}

void WebAuthWindow::showBesideParent()
{
    if (!isVisible()) {
        // Its own title bar will be as high as the parent's.
        const QWindow* native = parentWidget()->window()->windowHandle();
        const QRect screen =
            mainScreenRect(parentWidget()).marginsRemoved(native ? native->frameMargins() : QMargins());
        const QRect beneath = parentWidget()->frameGeometry();
        QRect frame = QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, preferredSize, beneath);
        if (beneath.right() + Spacing::medium + frame.width() <= screen.right())
            frame.moveLeft(beneath.right() + Spacing::medium);
        setGeometry(fitRectOnMainScreen(frame, screen));
        show();
    }
    raise();
    activateWindow();
    m_view->setFocus();
}

/// The page hands the focus on at its end. There is nothing else here, so it goes on at the other end.
bool WebAuthWindow::focusNextPrevChild(bool next)
{
    m_view->clearFocus();
    m_view->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
    return true;
}

void WebAuthWindow::closeEvent(QCloseEvent* event)
{
    // The program closes its windows as it ends.
    if (!event->spontaneous())
        return QDialog::closeEvent(event);
    event->ignore();
    closeOrAsk();
}

/// Escape also ends writing in Hangul, which may be that of a new student's name.
void WebAuthWindow::closeOrAsk()
{
    const QString hasTyped =
        "[...document.querySelectorAll('input')].some((field) => field.value !== field.defaultValue)";
    m_view->page()->runJavaScript(
        hasTyped, QWebEngineScript::ApplicationWorld, [self = QPointer(this)](const QVariant& answer) {
            if (self && answer.toBool())
                askToDiscard(self, self, [self] { self->reject(); });
            else if (self)
                callSoon(self, [self] { self->reject(); }); // outside the engine's call
        });
}

void WebAuthWindow::decide(QWebEngineNavigationRequest& request)
{
    const QUrl address = request.url();
    if (isWebAddress(address))
        return request.accept();

    request.reject();
    if (request.isMainFrame() && address.scheme() == m_callbackScheme)
        callSoon(this, [this, address] { emit reachedCallback(address); }); // outside the engine's call
}

void WebAuthWindow::followLoading(const QWebEngineLoadingInfo& loading)
{
    m_waitingNotice->hide();
    m_patience.stop();
    if (loading.status() == QWebEngineLoadingInfo::LoadStartedStatus) {
        m_patience.start(patience, [this] {
            m_waitingNotice->show();
            announceForAccessibility(m_waitingNotice->text());
        });
    }
    // A page that answers a wrong password counts as failed too, but is there to be read.
    if (loading.status() == QWebEngineLoadingInfo::LoadFailedStatus
        && (loading.errorDomain() != QWebEngineLoadingInfo::HttpStatusCodeDomain
            || isGatewayFailure(loading.errorCode())))
        m_failure.start(failureWait, [this] { emit loadFailed(); });
}

void WebAuthWindow::applyAppearance()
{
    m_view->page()->setBackgroundColor(Colors::PaletteAllOnes);
    // Loading the page again in the other mode would lose what has been typed.
    if (!m_view->url().isEmpty()) {
        m_view->page()->runJavaScript(QString("document.documentElement.classList.remove('light', 'dark');"
                                              "document.documentElement.classList.add('%1');")
                                          .arg(mode()),
                                      QWebEngineScript::ApplicationWorld);
    }
}
