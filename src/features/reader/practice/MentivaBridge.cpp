#include "features/reader/practice/MentivaBridge.h"

#include "platform/Addresses.h"
#include "platform/Scheduler.h"

#include <QFile>
#include <QWebChannel>
#include <QWebEnginePage>
#include <QWebEngineScript>

namespace {

/// Runs among the page's own scripts, and so knows nothing of the channel.
constexpr auto pageSide = R"({
    const post = (name, body) => void dispatchEvent(new CustomEvent("lxt", { detail: { name, body } }));
    window.LXT = {
        done: () => post("done", ""),
        showFlashcards: () => post("showFlashcards", ""),
        goToCFI: (cfi) => post("goToCFI", cfi),
    };
})";

/// Runs in a world of its own, where the page cannot forge the origin that it names.
constexpr auto relay = R"(
    const mailbox = new Promise((resolve) =>
        new QWebChannel(qt.webChannelTransport, ({ objects }) => resolve(objects.mailbox)));
    addEventListener("lxt", async ({ detail }) =>
        (await mailbox).post(location.origin, String(detail.name), typeof detail.body === "string" ? detail.body : null));
)";

QString relaySource()
{
    QFile channel(":/qtwebchannel/qwebchannel.js");
    channel.open(QIODevice::ReadOnly);
    return "if (!window.hasRelay) { window.hasRelay = true;" + channel.readAll() + relay + '}';
}

std::tuple<QString, QString, int> originOf(const QUrl& address)
{
    return {address.scheme(), address.host(), address.port(address.scheme() == "https" ? 443 : 80)};
}

} // namespace

MentivaBridge::MentivaBridge(QWebEnginePage* page) : QObject(page)
{
    auto* channel = new QWebChannel(this);
    channel->registerObject("mailbox", new MentivaMailbox(this));
    page->setWebChannel(channel, QWebEngineScript::ApplicationWorld);

    // Not user scripts: those can reach a fresh process too late for its first document.
    connect(page, &QWebEnginePage::loadFinished, this, [page] {
        page->runJavaScript(relaySource(), QWebEngineScript::ApplicationWorld);
        page->runJavaScript(pageSide, QWebEngineScript::MainWorld);
    });
}

bool MentivaBridge::trusts(const QUrl& address) const
{
    return isWebAddress(address) && originOf(address) == originOf(m_trusted);
}

void MentivaBridge::receive(const QUrl& origin, const QString& name, const QVariant& body)
{
    if (!trusts(origin))
        return;
    if (name == "done")
        emit done();
    else if (name == "showFlashcards")
        emit showFlashcards();
    else if (name == "goToCFI" && body.typeId() == QMetaType::QString)
        emit goToCFI(body.toString());
}

void MentivaMailbox::post(const QString& origin, const QString& name, const QVariant& body)
{
    // Later, since a listener may take the view away, which the web engine would not survive in mid-call.
    callSoon(m_bridge,
             [bridge = m_bridge, origin, name, body] { bridge->receive(QUrl(origin), name, body); });
}
