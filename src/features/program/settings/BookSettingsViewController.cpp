/*
 * Builds the settings pane of one title: a favourite switch, then the sections that the reader's
 * host supplies, in the host's order.
 */
#include "features/program/settings/BookSettingsViewController.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "ui/buttons/CheckmarkButton.h"

#include <QVBoxLayout>

BookSettingsViewController::BookSettingsViewController(const ReaderHost& host, QWidget* parent)
    : SettingsPane(tr("Settings for book: %1").arg(host.reader.bookViewModel->book->title()), parent)
{
    // The switch's new value is not passed on: the signal asks for a toggle, and the book's
    // published state then sets the switch.
    CheckmarkButton* favorite = addSwitch(tr("Favorite Book"), [this](bool) { emit favoriteToggled(); });
    host.reader.bookViewModel->isFavorite.subscribe(
        favorite, [favorite](bool isFavorite) { favorite->setOn(isFavorite); });
    for (const auto& makeSection : host.settingsSections)
        m_column->addWidget(makeSection());
}
