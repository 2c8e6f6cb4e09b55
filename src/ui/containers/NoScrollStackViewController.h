#pragma once

#include "ui/views/BasicView.h"

class QVBoxLayout;

/// Views one below the other, each as wide as the stack: the rows of a popup menu. It owns them.
class NoScrollStackViewController : public BasicView
{
    Q_OBJECT

public:
    explicit NoScrollStackViewController(QWidget* parent = nullptr);

    template <std::derived_from<QWidget> Item>
    Item* addItem(Item* item)
    {
        append(item);
        return item;
    }

    /// Deletes the items, once the current event is over.
    void removeAllItems();

    QList<QWidget*> itemVCs() const;

    /// None at first. For margins, use `setContentsMargins`.
    void setSpacing(int spacing);

private:
    void append(QWidget* item);

    QVBoxLayout* m_column;
};
