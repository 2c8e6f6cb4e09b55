/*
 * Reports a choice made by arrow key as a press. The key handler notes whether this button was on,
 * lets the base class move the choice and the focus, and then emits pressed() on the neighbour.
 */
#include "ui/controls/BasicRadioButton.h"

#include "core/Colors.h"
#include "ui/controls/FocusRing.h"

#include <QApplication>

BasicRadioButton::BasicRadioButton(const QString& title, QWidget* parent)
    : ChoiceButton(title, FocusRingShape::round, parent)
{
    setAutoExclusive(true);
    setTrailing(true);
}

void BasicRadioButton::keyPressEvent(QKeyEvent* event)
{
    const bool wasOn = isOn();
    ChoiceButton::keyPressEvent(event);
    // An arrow key chooses the neighbour without clicking it.
    auto* chosen = qobject_cast<BasicRadioButton*>(QApplication::focusWidget());
    // Without a move to another radio button that is now on, nothing is emitted.
    if (wasOn && chosen && chosen != this && chosen->isOn())
        emit chosen->pressed();
}

void BasicRadioButton::paintOnMark(QPainter& painter, const QRect& mark)
{
    Surface{.background = Colors::PaletteAllOnes, .cornerRadius = FocusRingShape::round}.paint(
        painter, mark.marginsRemoved(QMargins() + 5));
}
