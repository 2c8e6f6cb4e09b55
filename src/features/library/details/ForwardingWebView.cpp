/*
 * Turns off the web view's own scroll bars, menu, drops and error pages, and hands wheel and
 * Escape events from its inner widgets to the widgets around it.
 */
#include "features/library/details/ForwardingWebView.h"

#include "platform/web/WebEngine.h"

#include <QChildEvent>
#include <QKeyEvent>
#include <QWebEngineSettings>

ForwardingWebView::ForwardingWebView(QWidget* parent) : QWebEngineView(parent)
{
    setAcceptDrops(false);
    setContextMenuPolicy(Qt::NoContextMenu);
    WebEngine::followMoves(this);
    settings()->setAttribute(QWebEngineSettings::ShowScrollBars, false);
    settings()->setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
}

/// Input goes to a child that the engine makes, and makes again for another site.
void ForwardingWebView::childEvent(QChildEvent* event)
{
    if (event->added() && event->child()->isWidgetType())
        event->child()->installEventFilter(this);
    QWebEngineView::childEvent(event);
}

bool ForwardingWebView::eventFilter(QObject* watched, QEvent* event)
{
    const bool isEscape =
        event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->matches(QKeySequence::Cancel);
    if (event->type() != QEvent::Wheel && !isEscape)
        return QWebEngineView::eventFilter(watched, event);
    // Both steps are needed: returning true keeps the event from the engine's child, and ignoring
    // it makes Qt offer it to the parent widgets, up to the scroll area or the panel.
    event->ignore();
    return true;
}
