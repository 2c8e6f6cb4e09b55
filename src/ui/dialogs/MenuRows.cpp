/*
 * Builds menu rows that close the enclosing popup when pressed and run the caller's action.
 */
#include "ui/dialogs/MenuRows.h"

#include "ui/controls/Spacing.h"
#include "ui/dialogs/Popup.h"
#include "ui/dialogs/SingleButtonViewController.h"

MenuRows::MenuRows(QWidget* parent) : NoScrollStackViewController(parent)
{
    setContentsMargins(QMargins() + Spacing::tiny);
}

BasicButton* MenuRows::addRow(const Row& row, const QObject* owner, std::function<void()> chosen)
{
    auto* button = addItem(new SingleButtonViewController(row.title, row.image));
    button->setToolTip(row.toolTip);
    button->setAccessibleDescription(row.toolTip);
    // Qt calls slots in the order they were connected, so the popup is told to close before the
    // action runs.
    connect(button, &BasicButton::pressed, this, [this] { closeEnclosingPopup(this); });
    connect(button, &BasicButton::pressed, owner, std::move(chosen));
    return button;
}
