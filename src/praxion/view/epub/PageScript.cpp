#include "praxion/view/epub/PageScript.h"

#include <QFile>
#include <QJsonDocument>
#include <QWebChannel>
#include <QWebEnginePage>
#include <QWebEngineScript>

namespace {

QString textOf(const QString& resource)
{
    QFile file(resource);
    file.open(QIODevice::ReadOnly);
    return QString::fromUtf8(file.readAll());
}

/// Runs once in a shell that has loaded, and not at all in the blank document before it.
const QString& source()
{
    static const QString text = "if (location.host && document.readyState == 'complete' && "
                                "!window.hasStarted) { window.hasStarted = true;"
                                + textOf(":/qtwebchannel/qwebchannel.js") + textOf(":/praxion/main.js") + "}";
    return text;
}

} // namespace

PageScript::PageScript(QWebEnginePage* page) : QObject(page), m_bridge(new Bridge(this))
{
    auto* channel = new QWebChannel(this);
    channel->registerObject("bridge", m_bridge);
    page->setWebChannel(channel, QWebEngineScript::ApplicationWorld);

    // Not a user script: one of those can reach a fresh process too late for its first document. The shell of
    // a spare page has loaded already.
    const auto start = [page] { page->runJavaScript(source(), QWebEngineScript::ApplicationWorld); };
    connect(page, &QWebEnginePage::loadFinished, this, start);
    start();
}

void PageScript::reset()
{
    m_isReady = false;
    ++m_resets;
}

void PageScript::send(const QString& type, QJsonObject fields)
{
    if (!m_isReady)
        return;
    fields["type"] = type;
    emit m_bridge->commanded(QString::fromUtf8(QJsonDocument(fields).toJson(QJsonDocument::Compact)));
}

std::function<void(const QJsonValue& value)> PageScript::answerTo(int id)
{
    return [this, id, resets = m_resets](const QJsonValue& value) {
        if (resets == m_resets)
            send("answer", {{"id", id}, {"value", value}});
    };
}

void PageScript::Bridge::report(const QString& json)
{
    // Queued, since a listener may close the view, which the web engine would not survive in mid-call.
    QMetaObject::invokeMethod(
        m_script,
        [script = m_script, fields = QJsonDocument::fromJson(json.toUtf8()).object()] {
            if (const QString type = fields["type"].toString(); type == "ready") {
                script->m_isReady = true;
                emit script->ready();
            } else if (script->m_isReady) { // or else it is a late word from before the reset
                emit script->received(type, fields);
            }
        },
        Qt::QueuedConnection);
}
