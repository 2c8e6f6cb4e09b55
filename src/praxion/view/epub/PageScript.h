#pragma once

#include <QJsonObject>
#include <QObject>

#include <functional>

class QWebEnginePage;

/// Runs the page script in an isolated world of a web page, and carries its messages, which
/// page/protocol.ts describes. Owned by the renderer.
class PageScript : public QObject
{
    Q_OBJECT

public:
    /// The only object that the script sees.
    class Bridge;

    explicit PageScript(QWebEnginePage* page);

    bool isReady() const { return m_isReady; }
    /// For when the page is about to be loaded anew.
    void reset();

    /// Dropped unless the script is ready.
    void send(const QString& type, QJsonObject fields = {});

    /// Answers the question `id`, which the script has just asked. After a reset that does nothing, since the
    /// next script numbers its own questions from 1 as well.
    std::function<void(const QJsonValue& value)> answerTo(int id);

signals:
    void ready();
    void received(const QString& type, const QJsonObject& fields);

private:
    Bridge* m_bridge;
    bool m_isReady = false;
    int m_resets = 0;
};

class PageScript::Bridge : public QObject
{
    Q_OBJECT

public:
    explicit Bridge(PageScript* script) : QObject(script), m_script(script) {}

    Q_INVOKABLE void report(const QString& json);

signals:
    void commanded(const QString& json);

private:
    PageScript* m_script;
};
