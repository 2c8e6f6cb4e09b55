/*
 * Ties each control to a published setting in both directions: a change by the user is set on the
 * setting, and a subscription brings changes from elsewhere, such as the menus, back to the
 * control. The pane keeps no copy of its own.
 */
#include "features/program/settings/GeneralSettingsViewController.h"

#include "features/common/WindowManaging.h"
#include "features/program/updates/UpdateWrangler.h"
#include "ui/buttons/BasicPopupButton.h"
#include "ui/buttons/CheckmarkButton.h"

GeneralSettingsViewController::GeneralSettingsViewController(WindowManaging& windows, UpdateWrangler& updates,
                                                             bool offersAppearance, QWidget* parent)
    : SettingsPane(tr("General"), parent)
{
    addSetting(tr("Confirm before quitting"), windows.confirmOnApplicationClose);
    addSetting(tr("Open books in new windows"), windows.openBooksInNewWindow);
    addSetting(tr("Open figures in new windows"), windows.openFigureViewerInNewWindow);
    addDivider();
    addSetting(tr("Automatically check for updates"), updates.automaticallyChecksForUpdates);
    addSetting(tr("Automatically download updates"), updates.automaticallyDownloadsUpdates);
    // Without the appearance choice, its divider is left out too.
    if (offersAppearance) {
        addDivider();
        addAppearance(windows);
    }
}

void GeneralSettingsViewController::addSetting(const QString& title, Published<bool>& setting)
{
    // The setting is captured by reference, so it must outlive the box.
    CheckmarkButton* box = addSwitch(title, [&setting](bool isOn) { setting.set(isOn); });
    // The box is given its state by this subscription alone.
    setting.subscribe(box, [box](bool isOn) { box->setOn(isOn); });
}

void GeneralSettingsViewController::addAppearance(WindowManaging& windows)
{
    using Preference = Appearance::Preference;
    // The item's index is cast straight to the preference, so the items must stand in the order of
    // the enum's values. Choosing Light, at index 1, sets Preference(1), and the subscription
    // below casts that back to index 1.
    BasicPopupButton* popup = addPopup(tr("Appearance"), {tr("Auto"), tr("Light"), tr("Dark")},
                                       [&windows](int index) { windows.appearance.set(Preference(index)); });
    windows.appearance.subscribe(popup, [popup](Preference chosen) { popup->setCurrentIndex(int(chosen)); });
}
