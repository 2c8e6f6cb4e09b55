/*
 * Makes web pages that are held to one title's site, and keeps one spare with its shell already
 * loading so that a renderer need not wait for it. A page is first built as the spare, then handed
 * over by take, which leaves the slot empty until keepSpare is called again. Requests are judged
 * by the gate and navigations by acceptNavigationRequest, both against the address last given to
 * open.
 */
#include "praxion/view/epub/BookPage.h"

#include "praxion/view/epub/BookScheme.h"

#include <QCoreApplication>
#include <QLoggingCategory>
#include <QWebEngineProfile>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInterceptor>

namespace {

/// Mostly complaints about the title's own markup, so off unless QT_LOGGING_RULES asks for it.
Q_LOGGING_CATEGORY(console, "praxion.page", QtWarningMsg)

QPointer<BookPage> spare;

void dropSpare()
{
    delete spare;
}

} // namespace

// A child of the page it asks, so the pointer back to the page needs no guarding.
class BookPage::Gate : public QWebEngineUrlRequestInterceptor
{
public:
    explicit Gate(BookPage* page) : QWebEngineUrlRequestInterceptor(page), m_page(page) {}

    void interceptRequest(QWebEngineUrlRequestInfo& request) override
    {
        request.block(!m_page->allows(request.requestUrl()));
    }

private:
    const BookPage* m_page;
};

void BookPage::keepSpare()
{
    if (spare)
        return;
    spare = new BookPage;
    spare->open(BookScheme::newShell());
    // If its process dies while it waits, the spare is dropped and the next take builds another.
    // The connection outlives the hand-over, hence the comparison: a page already taken belongs to
    // its taker and is left alone.
    QObject::connect(spare, &BookPage::renderProcessTerminated, spare, [page = spare.data()] {
        if (page == spare)
            std::exchange(spare, nullptr)->deleteLater();
    });

    // Added after the web engine's own clean-up, and so run before it.
    qRemovePostRoutine(dropSpare);
    // Each new spare comes through here, and the removal keeps the routine from being listed
    // twice.
    qAddPostRoutine(dropSpare);
}

std::unique_ptr<BookPage> BookPage::take()
{
    keepSpare();
    return std::unique_ptr<BookPage>(std::exchange(spare, nullptr));
}

BookPage::BookPage() : QWebEnginePage(BookScheme::shared().profile())
{
    setUrlRequestInterceptor(new Gate(this));

    using Settings = QWebEngineSettings;
    for (const auto attribute :
         {Settings::JavascriptCanOpenWindows, Settings::LocalStorageEnabled, Settings::ErrorPageEnabled,
          Settings::AutoLoadIconsForPage, Settings::PdfViewerEnabled, Settings::WebGLEnabled,
          Settings::NavigateOnDropEnabled, Settings::DnsPrefetchEnabled,
          Settings::PlaybackRequiresUserGesture}) // Enter, with the caret, is none of the page's
        settings()->setAttribute(attribute, false);
    settings()->setUnknownUrlSchemePolicy(Settings::DisallowUnknownUrlSchemes);
    settings()->setDefaultTextEncoding("UTF-8");
    // Fixed pages are laid out for the widths of the common faces, which these three share.
    settings()->setFontFamily(Settings::StandardFont, "Liberation Serif");
    settings()->setFontFamily(Settings::SerifFont, "Liberation Serif");
    settings()->setFontFamily(Settings::SansSerifFont, "Liberation Sans");
    settings()->setFontFamily(Settings::FixedFont, "Liberation Mono");
}

void BookPage::open(const QUrl& url)
{
    // Set before the load, because the checks on navigation and requests compare with it and would
    // otherwise go by the previous address.
    m_url = url;
    load(url);
}

bool BookPage::acceptNavigationRequest(const QUrl& url, NavigationType type, bool isMainFrame)
{
    // Only the load that open began passes in the main frame; links, redirects and scripts cannot
    // move it elsewhere.
    if (isMainFrame)
        return type == NavigationTypeTyped && url == m_url;
    return type != NavigationTypeLinkClicked && type != NavigationTypeFormSubmitted && allows(url);
}

void BookPage::javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString& message, int line,
                                        const QString& source)
{
    qCDebug(console).noquote() << source << line << message;
}

bool BookPage::allows(const QUrl& url) const
{
    // A page at host title-a may fetch from title-a and from the typesetter, but not from title-b.
    if (url.scheme() == BookScheme::name)
        return url.host() == m_url.host() || url.host() == BookScheme::typesetterHost;
    return url.scheme() == "data" || url.scheme() == "about";
}
