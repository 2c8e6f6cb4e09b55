/*
 * Swallows mouse presses on a notice and its children for half a second, through a filter on the
 * application that sees them first.
 */
#include "ui/popups/UnreadNotice.h"

#include "platform/Timer.h"

#include <QApplication>
#include <QEvent>
#include <QWidget>

namespace {

constexpr auto shortestReading = 500ms;

class UnreadNotice : public QObject
{
public:
    explicit UnreadNotice(QWidget* notice) : QObject(notice), m_notice(notice)
    {
        qApp->installEventFilter(this);
        // As a child of the notice, the filter also goes if the notice is deleted sooner.
        callAfter(shortestReading, this, [this] { deleteLater(); });
    }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override
    {
        if (event->type() != QEvent::MouseButtonPress && event->type() != QEvent::MouseButtonDblClick)
            return false;
        // A watched object that is no widget gives null here and is let through.
        const auto* pressed = qobject_cast<QWidget*>(watched);
        return pressed == m_notice || m_notice->isAncestorOf(pressed);
    }

private:
    QWidget* m_notice;
};

} // namespace

void ignorePressesUntilRead(QWidget* notice)
{
    new UnreadNotice(notice);
}
