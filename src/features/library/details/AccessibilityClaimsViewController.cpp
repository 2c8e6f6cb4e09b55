/*
 * Shows a web page with a book's accessibility claims at the height of its content, or in its
 * place a progress indicator or an offline notice. A new book id, the first showing, the retry
 * button and a change of network or appearance lead to checkNetwork, which starts loadClaims when
 * online. The web view's loadingChanged or the timeout then ends the loading. setState makes each
 * change of state, and first cancels what the former one had under way.
 */
#include "features/library/details/AccessibilityClaimsViewController.h"

#include "clients/LocationsClient.h"
#include "clients/NetworkMonitorClient.h"
#include "core/Colors.h"
#include "core/Log.h"
#include "features/library/details/ForwardingWebView.h"
#include "platform/Appearance.h"
#include "platform/HttpStatus.h"
#include "ui/buttons/BasicButton.h"
#include "ui/containers/ProgressIndicatorViewController.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/Fonts.h"
#include "ui/support/KeyboardAccess.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>
#include <QWebEngineLoadingInfo>
#include <QWebEngineScript>

namespace {

constexpr int initialPageHeight = 300;
constexpr int tallestPage = 8000; // the page is one texture
constexpr int offlineIconSide = 32;
constexpr auto loadTimeout = 60s;
constexpr auto lateLayoutWait = 1s;
constexpr auto focusDelay = 500ms;

// Takes the largest of several heights, as pages differ in which element holds the full one. An
// element that is missing counts as 0.
constexpr auto heightScript = R"(
    Math.max(...[document.scrollingElement, document.body, document.documentElement].flatMap(
        element => element ? [element.scrollHeight, element.offsetHeight, element.clientHeight] : [0])))";

// The id is percent-encoded, so that "a&b" goes out as "a%26b" and does not start another
// parameter. The colour loses its "#", which would begin a fragment, and a locale such as de_DE
// becomes de-DE. Mode and colour are fixed in the address, so a change of appearance needs a new
// load.
QUrl claimsAddress(const QString& baseURL, const QString& lxbid)
{
    return QUrl(baseURL + "?lxbid=" + QString::fromLatin1(QUrl::toPercentEncoding(lxbid))
                + "&locale=" + QLocale().name().replace('_', '-') + "&theme=ocean"
                + "&mode=" + (isDarkAppearance() ? "dark" : "light")
                + "&bgColor=" + Colors::PaletteAllOnes.resolved().name().remove('#'));
}

} // namespace

// makeOfflineNotice puts m_retryButton into its layout, so the button has to be initialised before
// the notice. The web view is not made until a first address is ready to load.
AccessibilityClaimsViewController::AccessibilityClaimsViewController(QWidget* parent)
    : QWidget(parent), m_retryButton(new BasicButton(tr("Please check your connection or try again later."),
                                                     BasicButton::Look::Plain)),
      m_offlineNotice(makeOfflineNotice()), m_progress(new ProgressIndicatorViewController)
{
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(Spacing::small, Spacing::small, Spacing::small, 0);
    column->setSpacing(0);
    column->addWidget(m_offlineNotice, 1);
    column->addWidget(m_progress, 1, Qt::AlignCenter);
    column->addStretch();
    setState(State::Empty);

    connect(m_retryButton, &BasicButton::pressed, this, &AccessibilityClaimsViewController::checkNetwork);
    // dropFirst passes over the first value of each stream, so that only later changes lead to a
    // reload.
    const Stream<bool> changes =
        merge(dependency<NetworkMonitorClient>().statusPublisher().removeDuplicates().dropFirst(),
              Appearance::shared().dark.removeDuplicates().dropFirst());
    // Setting the same id again loads the page anew if it can be seen, and otherwise leaves that
    // to the next showing.
    changes.subscribe(this, [this] { setBookId(m_lxbid); });
}

void AccessibilityClaimsViewController::setBookId(const QString& lxbid)
{
    m_lxbid = lxbid;
    // A hidden view loads nothing: Empty is what makes showEvent fetch the page later.
    if (isVisible())
        checkNetwork();
    else
        setState(State::Empty);
}

void AccessibilityClaimsViewController::showEvent(QShowEvent*)
{
    // In another state the view is shown again as it was, with no second load.
    if (m_state == State::Empty)
        checkNetwork();
}

QWidget* AccessibilityClaimsViewController::makeOfflineNotice()
{
    auto* heading = new HeaderTextField(tr("No internet connection"));
    heading->setFont(Fonts::semibold(15));

    auto* notice = new QWidget;
    auto* column = new QVBoxLayout(notice);
    column->setContentsMargins(0, Spacing::large, 0, Spacing::large);
    column->setSpacing(Spacing::small);
    column->addWidget(new TintedImageView("offline-icon", offlineIconSide, Colors::PaletteLightText), 0,
                      Qt::AlignHCenter);
    column->addWidget(heading, 0, Qt::AlignHCenter);
    column->addWidget(m_retryButton, 0, Qt::AlignHCenter);
    column->addStretch();
    return notice;
}

void AccessibilityClaimsViewController::makeWebView()
{
    m_webView = new ForwardingWebView(this);
    m_webView->hide();
    // Goes above the notice and the progress indicator, which the constructor has put in the
    // layout already.
    static_cast<QBoxLayout*>(layout())->insertWidget(0, m_webView);
    connect(m_webView->page(), &QWebEnginePage::loadingChanged, this,
            &AccessibilityClaimsViewController::loadingChanged);
    // Offline brings up the retry button, so the user can load the page again after the renderer
    // has ended.
    connect(m_webView, &QWebEngineView::renderProcessTerminated, this, [this] { setState(State::Offline); });
}

void AccessibilityClaimsViewController::checkNetwork()
{
    if (!dependency<NetworkMonitorClient>().isOnline())
        return setState(State::Offline);
    // Comes before the new load is stored, because setState cancels m_load and would otherwise end
    // the load just begun.
    setState(State::Loading);
    m_load = loadClaims();
}

Job<> AccessibilityClaimsViewController::loadClaims()
{
    const std::optional<QString> baseURL =
        co_await dependency<LocationsClient>().getAccessibilityPanelBaseUrl();
    const QUrl address = baseURL ? claimsAddress(*baseURL, m_lxbid) : QUrl();
    // An empty address is not valid either, so a missing base address and a malformed one both end
    // here.
    if (!address.isValid())
        co_return setState(State::Empty);
    if (!m_webView)
        makeWebView();
    m_webView->page()->setBackgroundColor(Colors::PaletteAllOnes);
    // The measured height is never less than that of the view, so a 500 pixel page after one of
    // 2000 would stay at 2000 without this reset.
    m_webView->setFixedHeight(initialPageHeight);
    m_webView->load(address);

    co_await delay(loadTimeout); // cancelled by the next state
    logMessage("didFailProvisionalNavigation navigation: timed out");
    setState(State::Offline);
}

void AccessibilityClaimsViewController::loadingChanged(const QWebEngineLoadingInfo& load)
{
    using Info = QWebEngineLoadingInfo;
    // A report that comes in Empty or Offline is ignored, so a late finish cannot bring back a
    // page that was given up. A load that has merely started or was stopped settles nothing.
    if ((m_state != State::Loading && m_state != State::Loaded) || load.status() == Info::LoadStartedStatus
        || load.status() == Info::LoadStoppedStatus)
        return;
    // A refusal by the service comes with a page that explains it.
    if (load.status() == Info::LoadFailedStatus
        && (load.errorDomain() != Info::HttpStatusCodeDomain || isGatewayFailure(load.errorCode()))) {
        logMessage("didFail navigation: " + load.errorString());
        return setState(State::Offline);
    }
    // Ends the timeout in loadClaims by cancelling it. It must come before the second measurement
    // is started, as it stops that timer too.
    setState(State::Loaded);
    measureContentHeight();
    // Content that is laid out after the load can change the height, so it is measured once more.
    m_secondMeasurement.start(lateLayoutWait, [this] { measureContentHeight(); });
    if (isFullKeyboardAccessEnabled())
        focusAfter(focusDelay, m_webView);
}

void AccessibilityClaimsViewController::measureContentHeight()
{
    // The answer comes later, when the view may have gone, hence the guarded pointer. A result
    // that is not a number reads as 0 and leaves the height alone; 12000 is cut to 8000.
    m_webView->page()->runJavaScript(heightScript, QWebEngineScript::ApplicationWorld,
                                     [view = QPointer(m_webView)](const QVariant& height) {
                                         if (view && height.toInt() > 0)
                                             view->setFixedHeight(std::min(height.toInt(), tallestPage));
                                     });
}

// The load, its timeout and the second measurement belong to the former state, so they end here.
// Whatever the new state needs must be started after this call.
void AccessibilityClaimsViewController::setState(State state)
{
    m_load.cancel();
    m_secondMeasurement.stop();
    m_state = state;

    m_offlineNotice->setVisible(state == State::Offline);
    // The focus moves only if the view can be seen in the active window, so losing the network
    // does not pull it away from work elsewhere.
    if (state == State::Offline && isVisible() && isActiveWindow())
        m_retryButton->setFocus();
    m_progress->showProgress(state == State::Loading);
    if (!m_webView)
        return;
    m_webView->setVisible(state == State::Loaded);
    // On the way to Loading this ends the former navigation; loadClaims starts the new one
    // afterwards.
    if (state != State::Loaded)
        m_webView->stop();
}
