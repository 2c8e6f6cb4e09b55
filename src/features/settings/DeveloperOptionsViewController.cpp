/*
 * Lays out the switches and the popup that set developer overrides. Each control starts from the
 * stored override and writes a change back at once, so there is no step for saving.
 */
#include "features/settings/DeveloperOptionsViewController.h"

#include "core/Colors.h"
#include "core/DeveloperOverrides.h"
#include "features/common/WindowManaging.h"
#include "ui/controls/BasicLabel.h"
#include "ui/controls/BasicPopupButton.h"
#include "ui/controls/CheckmarkButton.h"
#include "ui/controls/Fonts.h"

#include <QBoxLayout>

DeveloperOptionsViewController::DeveloperOptionsViewController(WindowManaging& windows, QWidget* parent)
    : SettingsPane(tr("Developer Options"), parent)
{
    addOverride(tr("Use the development server"), DeveloperOverrides::loginServer);
    addOverride(tr("Use the alternate notes server"), DeveloperOverrides::notesServer);
    addOverride(tr("Use the MathJax beta"), DeveloperOverrides::whichMathJax);
    addPortvaneMethod();
    m_column->addWidget(new BasicLabel(tr("These options are read the next time the program starts."),
                                       Fonts::system(12), Colors::PaletteLightText));
    addDivider();

    auto* debug = new BasicButton(tr("Software Upgrade Debug…"));
    connect(debug, &BasicButton::pressed, this, [this, &windows] {
        window()->close();
        windows.openSWUpgradeDebug();
    });
    m_column->addWidget(debug, 0, Qt::AlignLeading);
}

// Switching off stores 0 and does not remove the key. The callback holds its own copy of the key,
// since it outlives the argument.
void DeveloperOptionsViewController::addOverride(const QString& title, const QString& key)
{
    CheckmarkButton* box = addSwitch(title, [key](bool isOn) { DeveloperOverrides::set(key, isOn ? 1 : 0); });
    box->setOn(DeveloperOverrides::isOn(key));
}

void DeveloperOptionsViewController::addPortvaneMethod()
{
    // The index of a choice is the value stored: 0 for Disabled, 1 for Enabled, 2 for Default. The
    // method read back is cast to an index again, so the choices have to keep the order of its
    // values.
    BasicPopupButton* popup =
        addPopup(tr("Portvane method"), {tr("Disabled"), tr("Enabled"), tr("Default")},
                 [](int index) { DeveloperOverrides::set(DeveloperOverrides::portvane, index); });
    popup->setCurrentIndex(int(DeveloperOverrides::portvaneMethod()));
}
