/*
 * Builds a form that shows the updater's feed, user agent and last check, above two buttons that
 * start a check. The first two values are read once, while the form is built, and the third
 * follows `UpdateWrangler::status` through a subscription. The buttons differ only in the kind
 * they pass to `doUpdateCheck`, and the outcome comes back through the status row.
 */
#include "features/program/updates/SWUpgradeDebugViewController.h"

#include "features/program/updates/UpdateWrangler.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>
#include <QFormLayout>

SWUpgradeDebugViewController::SWUpgradeDebugViewController(UpdateWrangler& updates, QWidget* parent)
    : QWidget(parent)
{
    auto* form = new QFormLayout(this);
    form->setContentsMargins(QMargins() + Spacing::large);
    form->setSpacing(Spacing::small);

    // Null until `setup` has run. The feed row then reads "None" and stays so, since it is not
    // filled in again.
    const UpdaterController* updater = updates.updaterController();
    auto* status = new BasicLabel(QString());
    // A label with a buddy would lend it its name, and the value would not be spoken.
    const auto addRow = [form](const QString& name, BasicLabel* value) {
        form->addRow(new BasicLabel(name), value);
    };
    addRow(tr("Feed:"), new BasicLabel(updater ? updater->feed().toString() : tr("None")));
    addRow(tr("User agent:"), new BasicLabel(UpdaterController::userAgent()));
    addRow(tr("Last check:"), status);
    updates.status.subscribe(this, [status](const QString& text) { status->setText(text); });

    auto* buttons = new QHBoxLayout;
    buttons->setContentsMargins(0, Spacing::small, 0, 0);
    form->addRow(buttons);
    const auto addButton = [&](const QString& title, UpdateWrangler::Check kind) {
        auto* button = new BasicButton(title, BasicButton::Look::Bordered);
        // `kind` is captured by value because the press comes after this constructor has returned.
        connect(button, &BasicButton::pressed, &updates, [&updates, kind] { updates.doUpdateCheck(kind); });
        buttons->addWidget(button);
    };
    addButton(tr("Check Now"), UpdateWrangler::Check::AskedByUser);
    addButton(tr("Check in the Background"), UpdateWrangler::Check::Background);
}
