#include "ui/popups/MenuRows.h"

#include "ui/popups/Popup.h"
#include "ui/popups/SingleButtonViewController.h"
#include "ui/support/Spacing.h"

MenuRows::MenuRows(QWidget* parent) : NoScrollStackViewController(parent)
{
    setContentsMargins(QMargins() + Spacing::tiny);
}

BasicButton* MenuRows::addRow(const Row& row, const QObject* owner, std::function<void()> chosen)
{
    auto* button = addItem(new SingleButtonViewController(row.title, row.image));
    button->setToolTip(row.toolTip);
    button->setAccessibleDescription(row.toolTip);
    button->setEnabled(row.enabled);
    connect(button, &BasicButton::pressed, this, [this] { closeEnclosingPopup(this); });
    connect(button, &BasicButton::pressed, owner, std::move(chosen));
    return button;
}
