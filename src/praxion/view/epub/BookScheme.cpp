/*
 * Serves the pages of open titles from inside the program, through a URL scheme of its own. The
 * scheme is registered as the application starts, and the first call to shared makes the one
 * profile that carries the handler and the outer gate. Each shell gets its own host, and add ties
 * a site to that host, so a request finds its title by host alone.
 */
#include "praxion/view/epub/BookScheme.h"

#include "praxion/view/epub/BookSite.h"

#include <QBuffer>
#include <QCoreApplication>
#include <QDir>
#include <QUuid>
#include <QWebEngineProfile>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>

namespace {

/// A scheme must be known before anything starts the web engine, which a web panel may be first to do.
void registerScheme()
{
    QWebEngineUrlScheme scheme(BookScheme::name);
    scheme.setSyntax(QWebEngineUrlScheme::Syntax::Host);
    scheme.setFlags(QWebEngineUrlScheme::SecureScheme);
    QWebEngineUrlScheme::registerScheme(scheme);
}

/// A page's own gate goes with the page, and requests that are under way when a title is closed come later.
class ProfileGate : public QWebEngineUrlRequestInterceptor
{
public:
    using QWebEngineUrlRequestInterceptor::QWebEngineUrlRequestInterceptor;

    void interceptRequest(QWebEngineUrlRequestInfo& request) override
    {
        // Any verdict, even to let it pass, would keep the request from the page's gate.
        const QString scheme = request.requestUrl().scheme();
        // Only refuses. A scheme that a page is to allow must be listed here too, or it is blocked
        // before the page is asked.
        if (scheme != BookScheme::name && scheme != "data" && scheme != "about")
            request.block(true);
    }
};

QString typesetterFile(const QUrl& url)
{
    const QString path = QDir::cleanPath(url.path());
    const QString mathJax = "/mathjax/";
    if (path.contains(".."))
        return {};
    // So /mathjax/a/b.js is read from a/b.js in the MathJax folder, and /page.js from the
    // program's resources. An empty result is answered as not found.
    return path.startsWith(mathJax) ? MATHJAX_FOLDER "/" + path.sliced(mathJax.size()) : ":/praxion" + path;
}

} // namespace

Q_COREAPP_STARTUP_FUNCTION(registerScheme)

BookScheme& BookScheme::shared()
{
    // Clears itself when the application takes the profile down, so a later application gets a new
    // one.
    static QPointer<BookScheme> scheme;
    if (!scheme) {
        auto* profile = new QWebEngineProfile(qApp);
        scheme = new BookScheme(profile);
        profile->installUrlSchemeHandler(name, scheme);
        profile->setUrlRequestInterceptor(new ProfileGate(profile));
    }
    return *scheme;
}

QUrl BookScheme::newShell()
{
    return QUrl(QString("%1://title-%2/").arg(name, QUuid::createUuid().toString(QUuid::Id128)));
}

QWebEngineProfile* BookScheme::profile() const
{
    return static_cast<QWebEngineProfile*>(parent());
}

void BookScheme::add(BookSite* site)
{
    const QString host = site->shellUrl().host();
    m_sites.insert(host, site);
    // The host is copied because the site can no longer be asked for it while it is being
    // destroyed.
    connect(site, &QObject::destroyed, this, [this, host] { m_sites.remove(host); });
}

void BookScheme::requestStarted(QWebEngineUrlRequestJob* job)
{
    const QUrl url = job->requestUrl();
    // The order matters: the root path gives the shell for any title host, even before a site is
    // added, which lets a spare page load early.
    if (url.host() == typesetterHost)
        replyWithFile(job, typesetterFile(url));
    else if (url.path() == "/")
        replyWithFile(job, ":/praxion/shell.html");
    else if (BookSite* site = m_sites.value(url.host()))
        site->serve(job);
    else
        job->fail(QWebEngineUrlRequestJob::UrlNotFound);
}

void BookScheme::reply(QWebEngineUrlRequestJob* job, const QString& mediaType, const QByteArray& data)
{
    // The job owns the buffer, which must last until the reply has been read.
    auto* buffer = new QBuffer(job);
    buffer->setData(data);
    job->reply(mediaType.toUtf8(), buffer);
}

void BookScheme::replyWithFile(QWebEngineUrlRequestJob* job, const QString& filePath)
{
    QFile file(filePath);
    if (!filePath.isEmpty() && file.open(QIODevice::ReadOnly))
        reply(job, filePath.endsWith(".html") ? "text/html" : "text/javascript", file.readAll());
    else
        job->fail(QWebEngineUrlRequestJob::UrlNotFound);
}
