/*
 * Gives a card its focus policy and accessible role, and fades it through a graphics effect.
 */
#include "ui/lists/LXCollectionViewItem.h"

#include "ui/support/Accessibility.h"

#include <QGraphicsOpacityEffect>

LXCollectionViewItem::LXCollectionViewItem(QWidget* parent) : BasicView(parent)
{
    setFocusPolicy(Qt::ClickFocus);
    setAccessibleRole(this, QAccessible::ListItem);
}

void LXCollectionViewItem::setOpacity(double opacity)
{
    auto* effect = qobject_cast<QGraphicsOpacityEffect*>(graphicsEffect());
    // The effect is made at the first opacity below 1, then kept and merely switched off at full
    // opacity.
    if (!effect && opacity < 1) {
        effect = new QGraphicsOpacityEffect(this);
        setGraphicsEffect(effect);
    }
    if (effect) {
        effect->setOpacity(opacity);
        effect->setEnabled(opacity < 1);
    }
}
