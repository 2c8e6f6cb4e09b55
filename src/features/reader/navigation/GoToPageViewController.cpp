/*
 * Builds the form for typing a page label: a field above a Cancel and an OK button. Enter in the
 * field and the OK button share one handler, which closes the sheet and then emits the text.
 * Cancel closes the sheet and emits nothing.
 */
#include "features/reader/navigation/GoToPageViewController.h"

#include "ui/buttons/BasicButton.h"
#include "ui/sheets/Sheet.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/text/BasicTextField.h"

#include <QBoxLayout>

namespace {

constexpr int buttonWidth = 132;

} // namespace

GoToPageViewController::GoToPageViewController(QWidget* parent) : QWidget(parent)
{
    auto* field = new BasicTextField;
    field->setAccessibleName(tr("Page Number"));
    field->setToolTip(tr("Page Number"));
    field->setOverrideEnterHandling(true);
    auto* cancelButton = new BasicButton(tr("Cancel"), BasicButton::Look::Bordered);
    auto* okButton = new BasicButton(tr("OK"), BasicButton::Look::Primary);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(QMargins() + Spacing::large);
    column->setSpacing(Spacing::small);
    column->addWidget(new BasicLabel(tr("Go to page:")));
    column->addWidget(field);
    column->addSpacing(Spacing::medium);
    auto* buttons = new QHBoxLayout;
    column->addLayout(buttons);
    for (BasicButton* button : {cancelButton, okButton}) {
        button->setMinimumWidth(buttonWidth);
        // Equal stretch makes the two buttons share the row evenly.
        buttons->addWidget(button, 1);
    }
    field->setFocus();

    const auto onOK = [this, field] {
        // Closing comes first, so that a receiver can move the focus, as BookNavBarCoordinator
        // does. This widget and its field must outlive the call, since both are used right after
        // it.
        endSheet(this, SheetResponse::Confirm);
        emit pageLabelEntered(field->text());
    };
    connect(field, &BasicTextField::textEnterPressed, this, onOK);
    connect(okButton, &BasicButton::pressed, this, onOK);
    connect(cancelButton, &BasicButton::pressed, this, [this] { endSheet(this); });
}
