#include "ui/popups/SingleButtonViewController.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"
#include "ui/support/KeyboardAccess.h"
#include "ui/support/Spacing.h"

#include <QKeyEvent>

namespace {

constexpr int narrowestRow = 180;

}

SingleButtonViewController::SingleButtonViewController(const QString& title, const QString& image,
                                                       QWidget* parent)
    : BasicButton(title, Look::Plain, parent)
{
    setAccessibleRole(this, QAccessible::MenuItem);
    setImage(image);
    setContentAlignment(Qt::AlignLeading);
    setHorizontalPadding(Spacing::small + Spacing::tiny);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    setMouseOverBackgroundColor(Colors::PaletteHoverBackgroundColor);
    setMouseOverTextColor(Colors::PaletteAllOnes);

    // The highlight is the focus look, and a menu that was opened with the mouse starts without one.
    setUseBasicFocusMe(false);
    KeyboardAccess::shared().enabled.subscribe(this, [this](bool enabled) { setUseMouseOverFocus(enabled); });
}

QSize SingleButtonViewController::sizeHint() const
{
    return BasicButton::sizeHint().expandedTo({narrowestRow, Metrics::controlHeight});
}

/// By keyboard, the row under the resting pointer would look chosen as well.
bool SingleButtonViewController::showsMouseOver() const
{
    return isFullKeyboardAccessEnabled() ? isEnabled() && hasFocus() : BasicButton::showsMouseOver();
}

void SingleButtonViewController::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Down || event->key() == Qt::Key_Up)
        focusNextPrevChild(event->key() == Qt::Key_Down);
    else
        BasicButton::keyPressEvent(event);
}
