/*
 * Moves the focus among the controls of one row and remembers the current one by its index. The
 * public focus methods choose a starting index and a direction and leave the search to
 * `focusFrom`. An event filter on the controls keeps the index right when the focus arrives by
 * another way.
 */
#include "ui/lists/BasicTableCellView.h"

#include "core/Colors.h"

#include <QEvent>

BasicTableCellView::BasicTableCellView(QWidget* parent) : BasicView(parent)
{
    setBackgroundColor(Colors::PaletteAllOnes);
}

bool BasicTableCellView::isEditing() const
{
    // Visibility is asked relative to the row, so a field still counts while the row itself is
    // hidden.
    return std::ranges::any_of(findChildren<QWidget*>(), [this](const QWidget* child) {
        return child->testAttribute(Qt::WA_InputMethodEnabled) && child->isVisibleTo(this);
    });
}

void BasicTableCellView::setItemsResponders(const QList<QWidget*>& controls)
{
    // The same controls named again keep the current index, which a real change resets.
    if (std::equal(controls.begin(), controls.end(), m_controls.begin(), m_controls.end()))
        return;
    m_controls = {controls.begin(), controls.end()};
    m_current.reset();
    for (QWidget* control : controls)
        control->installEventFilter(this);
}

bool BasicTableCellView::focusFirstResponder()
{
    return focusFrom(0, 1);
}

bool BasicTableCellView::focusResponder(QWidget* control)
{
    // A control that is not listed has index -1, which `focusFrom` refuses. One that is listed but
    // hidden or disabled yields to the next that can take the focus.
    if (!focusFrom(int(m_controls.indexOf(control)), 1))
        return false;
    activateWindow();
    return true;
}

bool BasicTableCellView::focusCurrentResponder()
{
    return focusFrom(m_current.value_or(0), 1);
}

bool BasicTableCellView::focusNextResponder(bool skipFirst)
{
    if (m_current)
        return focusFrom(*m_current + 1, 1);
    // With no current control, skipping the first falls back to it if no later one can be focused.
    return (skipFirst && focusFrom(1, 1)) || focusFirstResponder();
}

bool BasicTableCellView::focusPreviousResponder()
{
    return m_current ? focusFrom(*m_current - 1, -1) : focusFirstResponder();
}

/// A click or a screen reader may focus a control as well.
bool BasicTableCellView::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::FocusIn && m_controls.contains(watched))
        m_current = int(m_controls.indexOf(watched));
    return false;
}

bool BasicTableCellView::focusFrom(int index, int step)
{
    for (; index >= 0 && index < m_controls.size(); index += step) {
        QWidget* control = m_controls[index];
        // A control that has been deleted leaves a null pointer here and is passed over.
        if (control && control->isEnabled() && control->isVisibleTo(this)) {
            m_current = index;
            control->setFocus(Qt::OtherFocusReason);
            return true;
        }
    }
    return false;
}
