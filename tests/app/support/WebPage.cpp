/*
 * Turns the asynchronous runJavaScript into a call that waits, until the script answers, a load
 * finishes or the page is destroyed.
 */
#include "app/support/WebPage.h"

#include "support/Waiting.h"

#include <QWebEngineScript>
#include <QWebEngineView>

QVariant evaluateIn(QWebEngineView& view, const QString& script)
{
    // Shared with both callbacks, as the script's answer may still arrive after this function has
    // left by the exception.
    const auto result = std::make_shared<std::optional<QVariant>>();
    const QPointer<QWebEnginePage> page = view.page();

    // A document that is replaced before it has run the script never answers.
    const QObject listener;
    QObject::connect(page, &QWebEnginePage::loadFinished, &listener,
                     [result] { *result = result->value_or(QVariant()); });
    page->runJavaScript(script, QWebEngineScript::UserWorld,
                        [result](const QVariant& value) { *result = value; });
    if (!waitUntil([&] { return result->has_value() || !page; }))
        throw std::runtime_error("The page did not run the script");
    return result->value_or(QVariant());
}
