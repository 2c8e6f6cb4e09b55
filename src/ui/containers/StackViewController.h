#pragma once

#include "ui/containers/NoScrollStackViewController.h"
#include "ui/views/BasicScrollView.h"

/// A stack of views that scrolls: the blocks of the home page, the rows of a long menu. It owns them.
class StackViewController : public BasicScrollView
{
    Q_OBJECT

public:
    explicit StackViewController(QWidget* parent = nullptr);

    template <std::derived_from<QWidget> Item>
    Item* addItem(Item* item)
    {
        return m_stack->addItem(item);
    }

    void removeAllItems() { m_stack->removeAllItems(); }
    QList<QWidget*> itemVCs() const { return m_stack->itemVCs(); }

    /// Brings the item's top to the top of the view. Does nothing for a view that is no item.
    void scrollToItem(QWidget* item);

    /// For its colour, margins and spacing.
    NoScrollStackViewController& stackView() const { return *m_stack; }

private:
    NoScrollStackViewController* m_stack;
};
