/*
 * Shows stored overrides for editing and saves each change as it is made, with no confirming step.
 * The controls are filled once, during construction, and do not follow changes made elsewhere. A
 * button at the end leads to the update debug window.
 */
#include "features/program/settings/DeveloperOptionsViewController.h"

#include "core/Colors.h"
#include "core/DeveloperOverrides.h"
#include "features/common/WindowManaging.h"
#include "ui/buttons/CheckmarkButton.h"
#include "ui/support/Fonts.h"
#include "ui/text/BasicLabel.h"

#include "platform/UserDefaults.h"
#include "ui/text/BasicTextField.h"
#include <QBoxLayout>

DeveloperOptionsViewController::DeveloperOptionsViewController(WindowManaging& windows, QWidget* parent)
    : SettingsPane(tr("Developer Options"), parent)
{
    // The other overrides have no switch, since there is one notes store, one sign-in method and one MathJax.
    CheckmarkButton* server = addSwitch(tr("Use the development server"), [](bool isOn) {
        // The override is stored as a number, 1 for on and 0 for off.
        DeveloperOverrides::set(DeveloperOverrides::loginServer, isOn ? 1 : 0);
    });
    server->setOn(DeveloperOverrides::isOn(DeveloperOverrides::loginServer));

    auto* address = new BasicTextField;
    address->setText(UserDefaults::value(DeveloperOverrides::developmentAddress).toString());
    address->setPlaceholderText(tr("Embedded"));
    // textEdited reports the user's typing but not setText, so filling the field does not write
    // the value back. Every keystroke is saved, so a half-typed address is stored too, and
    // clearing the field stores an empty text.
    connect(address, &QLineEdit::textEdited, this,
            [](const QString& text) { UserDefaults::set(DeveloperOverrides::developmentAddress, text); });
    addRow(tr("Server address"), address);
    m_column->addWidget(new BasicLabel(tr("These are read the next time the program starts."),
                                       Fonts::system(12), Colors::PaletteLightText));
    addDivider();

    auto* debug = new BasicButton(tr("Software Upgrade Debug…"));
    connect(debug, &BasicButton::pressed, this, [this, &windows] {
        // This closes the window that holds the pane before the debug window is asked for.
        window()->close();
        windows.openSWUpgradeDebug();
    });
    m_column->addWidget(debug, 0, Qt::AlignLeading);
}
