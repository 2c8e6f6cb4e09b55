/*
 * Shows a web page, a loading view or a failure view in one stack, as the model's state demands. A
 * reload makes the model fetch an address; its arrival in `urls` creates the web view if need be
 * and starts the load, and the page's signals then set the state that showState() displays. Retry
 * and a change between light and dark both start this round again. Links take another path:
 * follow() asks the model where they lead and keeps them in the page, hands them on or drops them.
 */
#include "features/library/explore/LibraryWebViewController.h"

#include "clients/AppClient.h"
#include "core/Colors.h"
#include "platform/Announcements.h"
#include "platform/Appearance.h"
#include "platform/HttpStatus.h"
#include "platform/web/GuardedPage.h"
#include "platform/web/WebEngine.h"
#include "ui/buttons/BasicButton.h"
#include "ui/containers/LayoutHelpers.h"
#include "ui/containers/LoadingViewController.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>
#include <QStackedLayout>
#include <QWebEngineLoadingInfo>
#include <QWebEngineNewWindowRequest>
#include <QWebEngineProfile>
#include <QWebEngineView>

using State = LibraryWebViewModel::State;

namespace {

constexpr int failureIconSide = 48;

} // namespace

LibraryWebViewController::LibraryWebViewController(const QString& title, const QString& urlScheme,
                                                   QWidget* parent)
    : QWidget(parent), m_model(urlScheme), m_title(title), m_stack(new QStackedLayout(this)),
      m_loading(new LoadingViewController), m_failure(makeFailureView())
{
    setAccessibleRole(this, QAccessible::Pane, title);
    m_stack->addWidget(m_loading);
    m_stack->addWidget(m_failure);

    m_model.state.subscribe(this, [this](State state) { showState(state); });
    m_model.urls.subscribe(this, [this](const std::optional<QUrl>& url) {
        if (!url)
            return;
        if (!m_webView)
            makeWebView();
        // Repeated for each address, because a change of appearance also ends up here, by way of
        // reload().
        m_webView->page()->setBackgroundColor(Colors::PaletteTOCBackground);
        m_webView->load(*url);
    });
    // Subscribed last, so that a load started from here finds the listeners for state and address
    // in place.
    Appearance::shared().dark.subscribe(this, [this] { reload(); });
}

LibraryWebViewController::~LibraryWebViewController()
{
    // Runs before the base class deletes the children, among them the profile that makeWebView()
    // gave to this widget. If no address ever came, the pointer is null and nothing happens.
    delete m_webView; // a page must go before its profile
}

// Called from the constructor's initializer list. It may set m_failureTitle because that member is
// declared before m_failure; declared after it, its null initializer would wipe out the pointer.
QWidget* LibraryWebViewController::makeFailureView()
{
    m_failureTitle = new HeaderTextField;
    m_failureTitle->setFont(Fonts::semibold(20));
    m_failureTitle->setTextColor(Colors::PaletteBrightText);

    auto* retry = new BasicButton(tr("Retry"), BasicButton::Look::Primary);
    connect(retry, &BasicButton::pressed, this, &LibraryWebViewController::reload);

    auto* view = new QWidget;
    auto* column = new QVBoxLayout(view);
    const auto add = [column](QWidget* part, int gapBelow) {
        column->addWidget(part, 0, Qt::AlignHCenter);
        column->addSpacing(gapBelow);
    };
    // With no spacing of the layout's own, the gaps are just those that `add` puts in. The
    // stretches at both ends centre the column.
    column->setSpacing(0);
    column->addStretch();
    add(new TintedImageView("offline-icon", failureIconSide, Colors::PaletteLightText), Spacing::medium);
    add(m_failureTitle, Spacing::small);
    add(new BasicLabel(tr("Please connect to a network and try again."), Fonts::system(14),
                       Colors::PaletteNormalText),
        Spacing::large);
    add(retry, 0);
    column->addStretch();
    return view;
}

void LibraryWebViewController::makeWebView()
{
    m_webView = new QWebEngineView;
    m_webView->setAcceptDrops(false);
    m_webView->setContextMenuPolicy(Qt::NoContextMenu);
    // A profile made without a storage name is off the record, which is what keeps cookies and
    // cache off the disk.
    auto* page = new GuardedPage(new QWebEngineProfile(this),
                                 std::bind_front(&LibraryWebViewController::follow, this), m_webView);
    m_webView->setPage(page);
    // Entering a pane, a screen reader reads out all the paragraphs in it, but looks into no splitter.
    m_webFrame = new QWidget;
    setAccessibleRole(m_webFrame, QAccessible::Splitter);
    addFullViewConstraints(m_webView, m_webFrame);
    WebEngine::followMoves(m_webView);
    m_stack->addWidget(m_webFrame);

    // Other statuses, such as a started or stopped load, leave the state alone. After a failure, a
    // lost connection or a gateway error brings up the failure view with its Retry button; for
    // other errors the web view stays in front.
    connect(page, &QWebEnginePage::loadingChanged, this, [this](const QWebEngineLoadingInfo& load) {
        if (load.status() == QWebEngineLoadingInfo::LoadSucceededStatus)
            m_model.state.set(State::Shown);
        else if (load.status() == QWebEngineLoadingInfo::LoadFailedStatus) // a refusal has a page of its own
            m_model.state.set(load.errorDomain() == QWebEngineLoadingInfo::ConnectionErrorDomain
                                      || isGatewayFailure(load.errorCode())
                                  ? State::Failed
                                  : State::Shown);
    });
    connect(page, &QWebEnginePage::renderProcessTerminated, this,
            [this] { m_model.state.set(State::Failed); });
    // No second window is made. An address that belongs to the page replaces what this view shows;
    // for others follow() has already done what there is to do.
    connect(page, &QWebEnginePage::newWindowRequested, this,
            [this](const QWebEngineNewWindowRequest& request) {
                if (follow(request.requestedUrl(), request.isUserInitiated()))
                    m_webView->load(request.requestedUrl());
            });
}

void LibraryWebViewController::showState(State state)
{
    // m_webFrame exists by the time of Shown, since that state is set by signals that
    // makeWebView() connects.
    if (state == State::Loading || state == State::Shown)
        return m_stack->setCurrentWidget(state == State::Shown ? m_webFrame : m_loading);

    m_failureTitle->setText(state == State::Offline ? tr("You are offline")
                                                    : tr("%1 could not be loaded").arg(m_title));
    m_stack->setCurrentWidget(m_failure);
    announceForAccessibility(m_failureTitle->text());
}

/// Whether the page itself may go there.
bool LibraryWebViewController::follow(const QUrl& url, bool isUserInitiated)
{
    using enum LibraryWebViewModel::Destination;
    // Only Page gives true. A link for the browser gives false even when it is opened there, and
    // without a user's action it is dropped, so a script on the page can't open browser windows by
    // itself.
    const LibraryWebViewModel::Destination destination = m_model.destinationOf(url);
    if (destination == Program)
        callSoon(this, [this, url] { emit linkActivated(url); }); // which may take this page away
    else if (destination == Browser && isUserInitiated)
        dependency<AppClient>().openExternalBrowser(url);
    return destination == Page;
}
