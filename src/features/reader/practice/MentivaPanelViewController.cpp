/*
 * Shows one page of the practice service in an embedded web view, or a notice saying why there is
 * none. A request is noted as Pending, and followNetwork() starts load() for it once there is a
 * network. load() asks the service for the address, makes the web view if there is none yet and
 * then waits, until followLoading() cancels that wait because the page has come or failed. Every
 * outcome goes through setState(), which picks the visible view from both the state and the
 * network. clear() returns it all to Idle but keeps the web view for the next request.
 */
#include "features/reader/practice/MentivaPanelViewController.h"

#include "clients/AppClient.h"
#include "clients/LocationsClient.h"
#include "core/Log.h"
#include "features/reader/practice/MentivaBridge.h"
#include "features/reader/practice/MentivaViewModel.h"
#include "features/study/common/EmptyPage.h"
#include "platform/Addresses.h"
#include "platform/Announcements.h"
#include "platform/Appearance.h"
#include "platform/web/GuardedPage.h"
#include "platform/web/WebEngine.h"
#include "praxion/NetworkMonitor.h"
#include "praxion/PraxionError.h"
#include "ui/containers/ProgressIndicatorViewController.h"
#include "ui/support/Accessibility.h"

#include <QApplication>
#include <QGridLayout>
#include <QStackedLayout>
#include <QUrlQuery>
#include <QWebEngineLoadingInfo>
#include <QWebEngineNewWindowRequest>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineView>

namespace {

constexpr auto networkCheckInterval = 1s;
// Counted from when the page begins to load. The time spent on asking for its address comes on
// top.
constexpr auto loadPatience = 60s;

// Used both as the `mode` item of the address and as the class of the page's root element, so a
// loaded page can be switched with the same word it was asked for with.
QString modeName()
{
    return Appearance::shared().dark.value() ? "dark" : "light";
}

// The accessible description joins both texts because setState() announces exactly that when the
// notice comes up.
QWidget* makeNotice(const QString& description)
{
    const QString title = MentivaPanelViewController::tr("Mentiva is unavailable at this time.");
    EmptyPage* page = EmptyPage::notice(title, "red-error");
    page->addMessage(description);
    page->setAccessibleDescription(title + ' ' + description);
    return page;
}

} // namespace

MentivaPanelViewController::MentivaPanelViewController(const MentivaViewModel& model, QWidget* parent)
    : QWidget(parent), m_model(model), m_busyIndicator(new ProgressIndicatorViewController),
      m_stack(new QStackedLayout), m_blank(new QWidget),
      m_offlineNotice(
          makeNotice(tr("You need to be online to use Mentiva. Please connect to a network and try again"))),
      m_failureNotice(makeNotice(tr("Sorry for the inconvenience, we are working on it.")))
{
    // Entering a pane, a screen reader reads out all the paragraphs in it, but looks into no splitter.
    setAccessibleRole(this, QAccessible::Splitter);
    // The stack and the indicator share one grid cell, so the indicator lies over whichever view
    // is current.
    auto* layers = new QGridLayout(this);
    layers->setContentsMargins({});
    layers->addLayout(m_stack, 0, 0);
    for (QWidget* view : {m_blank, m_offlineNotice, m_failureNotice})
        m_stack->addWidget(view);
    layers->addWidget(m_busyIndicator, 0, 0, Qt::AlignCenter);
    m_busyIndicator->setAttribute(Qt::WA_TransparentForMouseEvents);

    // The first value is skipped because nothing has been requested yet; request() reads the
    // current status itself.
    NetworkMonitor::shared().onlineStatus().dropFirst().subscribe(
        this, [this](bool isOnline) { followNetwork(isOnline); });
    Appearance::shared().dark.subscribe(this, [this] { applyAppearance(); });
}

// The page is a child of the web view and the profile a child of this widget, so the view is
// deleted here, ahead of the base class deleting the children. The pointer is nulled first, so
// handlers that test it find no view.
MentivaPanelViewController::~MentivaPanelViewController()
{
    delete std::exchange(m_webView, nullptr); // a page must go before its profile
}

void MentivaPanelViewController::request(std::optional<LXMentivaEnrichmentToken> token)
{
    clear();
    if (!m_model.mentivaService)
        return;
    m_token = token;
    // Set directly, since followNetwork() below chooses the view: online it starts the load,
    // offline it shows the notice and leaves the request Pending.
    m_state = State::Pending;
    m_networkCheck = checkNetwork();
    followNetwork(NetworkMonitor::shared().isOnline());
}

void MentivaPanelViewController::clear()
{
    // Cancelled first, so a load still waiting for its address can't go on and change the state
    // after the panel has become Idle.
    m_loading.cancel();
    m_networkCheck.cancel();
    setState(State::Idle);
    if (!m_webView)
        return;
    // Trust goes before the stop, so that followLoading() ignores what the stopped page still
    // reports.
    m_bridge->trust({});
    m_webView->stop();
    m_webView->page()->runJavaScript("document.body?.remove()", QWebEngineScript::ApplicationWorld);
}

/// A page that was there stays behind the offline notice, with what has been entered in it.
void MentivaPanelViewController::followNetwork(bool isOnline)
{
    // A failed request is tried again too when the network returns. Otherwise setState() gets the
    // state already held, just to choose the view anew: a Shown page goes behind the offline
    // notice and comes back with the network.
    if (isOnline && (m_state == State::Pending || m_state == State::Failed))
        m_loading = load();
    else
        setState(m_state);
}

/// By itself the engine looks only twice a minute.
Job<> MentivaPanelViewController::checkNetwork()
{
    // The loop has no end of its own and runs until it is cancelled. request() starts it only
    // after finding a service, which the call below depends on.
    for (;;) {
        co_await delay(networkCheckInterval);
        if (isVisible())
            co_await m_model.mentivaService->checkNetwork();
    }
}

Job<> MentivaPanelViewController::load()
{
    setState(State::Loading);
    // A copy, because the model may replace its service while this waits.
    const MentivaService service = *m_model.mentivaService;
    const QString bookId = m_model.book->id();
    QUrl address;
    try {
        address = co_await (m_token ? service.getContentURL(bookId, m_model.enrichments().getId(*m_token))
                                    : service.getProgressListUrl(bookId));
    } catch (const PraxionError& error) {
        qCInfo(Log::reader).noquote() << "error message:" << error.debugDescription();
    }
    if (!isWebAddress(address))
        co_return setState(State::Failed);
    // Needed before the page loads, since mayGoTo() compares every address with it.
    m_helpArticle = (co_await dependency<LocationsClient>().getMentivaLearnMoreUrl()).value_or(QString());

    if (!m_webView)
        makeWebView();
    QUrlQuery query(address);
    // Added to whatever query the address already has: `?a=1` becomes `?a=1&mode=dark`.
    query.addQueryItem("mode", modeName());
    address.setQuery(query);
    // Has to come before load(): without trust followLoading() drops every report, and a page that
    // did arrive would end as Failed after 60 seconds.
    m_bridge->trust(address);
    m_webView->load(address);

    co_await delay(loadPatience);
    m_webView->stop();
    setState(State::Failed);
}

void MentivaPanelViewController::makeWebView()
{
    m_webView = new QWebEngineView;
    m_webView->setAcceptDrops(false);
    m_webView->setContextMenuPolicy(Qt::NoContextMenu);
    // A profile made without a storage name is off the record, so cookies and cache stay in
    // memory.
    auto* page = new GuardedPage(
        new QWebEngineProfile(this), [this](const QUrl& address, bool) { return mayGoTo(address); },
        m_webView);
    m_webView->setPage(page);
    m_stack->addWidget(m_webView);
    WebEngine::followMoves(m_webView);
    m_bridge = new MentivaBridge(page);
    applyAppearance();

    connect(m_bridge, &MentivaBridge::done, this, &MentivaPanelViewController::done);
    connect(m_bridge, &MentivaBridge::showFlashcards, this, &MentivaPanelViewController::showFlashcards);
    connect(m_bridge, &MentivaBridge::goToCFI, this, &MentivaPanelViewController::goToCFI);
    connect(page, &QWebEnginePage::loadingChanged, this, &MentivaPanelViewController::followLoading);
    connect(page, &QWebEnginePage::renderProcessTerminated, this, [this] {
        if (m_state == State::Loading || m_state == State::Shown)
            setState(State::Failed);
    });
    // No window is made for the request. The help article still opens in the browser through
    // mayGoTo(), and any other address leads nowhere.
    connect(page, &QWebEnginePage::newWindowRequested, this,
            [this](const QWebEngineNewWindowRequest& request) { mayGoTo(request.requestedUrl()); });
}

bool MentivaPanelViewController::mayGoTo(const QUrl& address)
{
    if (!isWebAddress(address))
        return false;
    if (address != m_helpArticle)
        return true;
    dependency<AppClient>().openExternalBrowser(address);
    return false;
}

void MentivaPanelViewController::followLoading(const QWebEngineLoadingInfo& loading)
{
    // Nobody is trusted until the address has come, so what ends before that is an earlier request's.
    if (!m_webView || !m_bridge->hasTrust())
        return;
    switch (loading.status()) {
    case QWebEngineLoadingInfo::LoadStartedStatus:
        m_busyIndicator->showProgress(true);
        return;
    // While the state is Loading, load() is still waiting for a page, so the indicator stays.
    case QWebEngineLoadingInfo::LoadStoppedStatus:
        if (m_state != State::Loading)
            m_busyIndicator->showProgress(false);
        return;
    case QWebEngineLoadingInfo::LoadFailedStatus:
        m_loading.cancel();
        setState(State::Failed);
        return;
    // Also reached when a link in the page has been followed, so pageLoaded() can come several
    // times for one request. The appearance is applied again because it may have changed since the
    // address was given its mode.
    case QWebEngineLoadingInfo::LoadSucceededStatus:
        m_loading.cancel();
        applyAppearance();
        setState(State::Shown);
        // One that a link has led to is not spoken by itself.
        if (m_webView->isAncestorOf(QApplication::focusWidget()))
            announceForAccessibility(m_webView->title());
        emit pageLoaded();
        return;
    }
}

/// Without a reload, which would lose the student's choices.
void MentivaPanelViewController::applyAppearance()
{
    if (!m_webView)
        return;
    m_webView->page()->setBackgroundColor(Colors::PaletteAllOnes);
    if (m_bridge->trusts(m_webView->url()))
        m_webView->page()->runJavaScript(QString("document.documentElement.className = '%1'").arg(modeName()),
                                         QWebEngineScript::ApplicationWorld);
}

void MentivaPanelViewController::setState(State state)
{
    m_state = state;
    QWidget* view = m_blank;
    // Being offline outranks every state but Idle. The state itself is kept, so the right view can
    // return later.
    if (state != State::Idle && !NetworkMonitor::shared().isOnline())
        view = m_offlineNotice;
    else if (state == State::Failed)
        view = m_failureNotice;
    else if (state == State::Shown)
        view = m_webView;

    // Compared before the switch below, so a notice that is already up isn't spoken again.
    if (view != m_stack->currentWidget() && (view == m_offlineNotice || view == m_failureNotice))
        announceForAccessibility(view->accessibleDescription());
    m_stack->setCurrentWidget(view);

    m_busyIndicator->showProgress(view == m_blank && state == State::Loading);
    // The web view is created later than the indicator and would otherwise cover it.
    m_busyIndicator->raise();
}
