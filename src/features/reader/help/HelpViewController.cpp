/*
 * Builds the help sheet's content: a row of tiles above the list of reading keys. Pressing a tile
 * ends the sheet with a confirmation and then emits the signal that was given for that tile.
 */
#include "features/reader/help/HelpViewController.h"

#include "core/Colors.h"
#include "features/reader/help/ReadingKeysView.h"
#include "ui/buttons/ImageAndTextButton.h"
#include "ui/sheets/Sheet.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>

HelpViewController::HelpViewController(QWidget* parent) : QWidget(parent)
{
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(Spacing::large, Spacing::large, Spacing::large, Spacing::large);
    column->setSpacing(Spacing::large);
    auto* row = new QHBoxLayout;
    row->setSpacing(Spacing::medium);
    column->addLayout(row);

    const auto addTile = [&](const QString& title, const QString& image,
                             void (HelpViewController::*chosen)()) {
        auto* tile = new ImageAndTextButton(title, image);
        tile->setImageColor(Colors::PaletteBrandPrimary);
        connect(tile, &BasicButton::pressed, this, [this, chosen] {
            // The sheet ends before the signal goes out, so what a receiver opens comes after that
            // call. The signal is still emitted from this view, which must therefore outlive
            // endSheet().
            endSheet(this, SheetResponse::Confirm);
            emit(this->*chosen)();
        });
        row->addWidget(tile, 1);
    };
    addTile(tr("What’s New"), "help_whats_new", &HelpViewController::whatsNewChosen);
    addTile(tr("Reader Overview"), "help_reader_overview", &HelpViewController::readerOverviewChosen);
    addTile(tr("Contact Support"), "help_contact_support", &HelpViewController::contactSupportChosen);
    column->addWidget(new ReadingKeysView);
}
