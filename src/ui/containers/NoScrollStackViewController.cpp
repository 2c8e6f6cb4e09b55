/*
 * Stacks items in an inner column, inside a frame whose stretch takes up spare height so that the
 * items stay at the top. The column is the only record of the items and their order.
 */
#include "ui/containers/NoScrollStackViewController.h"

#include "core/Colors.h"
#include "ui/support/Discard.h"

#include <QBoxLayout>

NoScrollStackViewController::NoScrollStackViewController(QWidget* parent)
    : BasicView(parent), m_column(new QVBoxLayout)
{
    setBackgroundColor(Colors::PaletteAllOnes);
    m_column->setSpacing(0);

    auto* frame = new QVBoxLayout(this);
    frame->setContentsMargins({});
    frame->setSpacing(0);
    frame->addLayout(m_column);
    frame->addStretch(1);
}

void NoScrollStackViewController::append(QWidget* item)
{
    m_column->addWidget(item);
}

void NoScrollStackViewController::removeAllItems()
{
    // `itemVCs` builds a separate list, so removing from the column doesn't disturb the loop.
    for (QWidget* item : itemVCs()) {
        // Taken out at once, since the deletion comes later: `itemVCs` is empty as soon as this
        // method returns.
        m_column->removeWidget(item);
        discard(item);
    }
}

QList<QWidget*> NoScrollStackViewController::itemVCs() const
{
    QList<QWidget*> items;
    for (int index = 0; index < m_column->count(); ++index)
        items.append(m_column->itemAt(index)->widget());
    return items;
}

void NoScrollStackViewController::setSpacing(int spacing)
{
    m_column->setSpacing(spacing);
}
