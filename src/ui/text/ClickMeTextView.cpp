/*
 * Makes a label work as a button: Tab can focus it while a click doesn't, and the activation keys
 * run the same `takeAction` that owners can call.
 */
#include "ui/text/ClickMeTextView.h"

#include "ui/support/Accessibility.h"
#include "ui/support/FocusRing.h"
#include "ui/support/KeyCapture.h"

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
