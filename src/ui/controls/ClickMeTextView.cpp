/*
 * Makes a label of up to ten lines act as a button: it can be pressed, reached by Tab and
 * triggered by the activation keys.
 */
#include "ui/controls/ClickMeTextView.h"

#include "ui/controls/Accessibility.h"
#include "ui/controls/FocusRing.h"
#include "ui/controls/KeyCapture.h"

ClickMeTextView::ClickMeTextView(QWidget* parent) : BasicLabel(parent)
{
    setMaxLines(10);
    makePressable();
    setFocusPolicy(Qt::TabFocus);
    setAccessibleRole(this, QAccessible::Button);
    FocusRing::of(this).setShape({.outset = QMargins() + 5});
    connect(new KeyCapture(this, KeyCapture::Activation), &KeyCapture::released, this,
            &BasicLabel::takeAction);
}
