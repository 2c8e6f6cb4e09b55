#include "features/reader/window/KeyboardReturn.h"

#include "platform/Timer.h"
#include "ui/lists/BasicTableCellView.h"
#include "ui/support/KeyboardAccess.h"

#include <QApplication>

namespace {

constexpr auto lookInterval = 50ms;

/// Also a button of a row in which text is being typed, where what is typed next belongs.
bool takesText(const QWidget* control)
{
    if (control->testAttribute(Qt::WA_InputMethodEnabled))
        return true;
    for (; control; control = control->parentWidget()) {
        if (const auto* row = qobject_cast<const BasicTableCellView*>(control))
            return row->isEditing();
    }
    return false;
}

} // namespace

KeyboardReturn::KeyboardReturn(QWidget& screen, QWidget& page, QWidgetList bars)
    : QObject(&screen), m_screen(screen), m_page(page), m_bars(std::move(bars))
{
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) { returnFrom(now); });
    KeyboardAccess::shared().enabled.subscribe(this, [this](bool isOn) {
        // The focus may be in a text field, where a click on a button would leave it.
        for (QWidget* bar : m_bars)
            bar->setFocusPolicy(isOn ? Qt::NoFocus : Qt::ClickFocus);
        returnFrom(QApplication::focusWidget());
    });
}

void KeyboardReturn::returnFrom(QWidget* control)
{
    if (!control || !m_screen.isAncestorOf(control) || m_page.isAncestorOf(control) || takesText(control))
        return;
    callSoon(this, [this, control] { returnOnceReleased(control); });
}

/// A web page's button that lost the focus under the finger would look as if it had been let go.
void KeyboardReturn::returnOnceReleased(const QWidget* control)
{
    if (QApplication::focusWidget() != control || !isDoneWith(control) || isOverPage(control))
        return;
    if (QApplication::mouseButtons() == Qt::NoButton)
        m_page.setFocus();
    else
        callAfter(lookInterval, this, [this, control] { returnOnceReleased(control); });
}

/// A bar's button gets the focus as a panel closes, also when Escape was pressed in a search field.
bool KeyboardReturn::isDoneWith(const QWidget* control) const
{
    const auto holdsIt = [control](const QWidget* bar) {
        return bar == control || bar->isAncestorOf(control);
    };
    return !isFullKeyboardAccessEnabled()
           && (KeyboardAccess::shared().followsClick() || std::ranges::any_of(m_bars, holdsIt));
}

/// What lies over the whole page, as the reader overview does, answers the keys until it is closed.
bool KeyboardReturn::isOverPage(const QWidget* control) const
{
    while (control->parentWidget() != &m_screen)
        control = control->parentWidget();
    const QRect page(m_page.mapTo(&m_screen, QPoint()), m_page.size());
    return !control->isAncestorOf(&m_page) && control->geometry().contains(page);
}
