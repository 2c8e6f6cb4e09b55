#include "features/reader/panels/MoreOptionsMenuCoordinator.h"

#include "ui/buttons/BasicButton.h"
#include "ui/popups/MenuRows.h"
#include "ui/popups/PopupWindows.h"

namespace {

constexpr int menuWidth = 260;

} // namespace

void MoreOptionsMenuCoordinator::showMenu(BasicButton* source, const Offer& offer)
{
    auto* popup =
        new PopupWindows(buildMenuRows(offer), {.title = tr("More book options"), .sourceView = source});
    connect(popup, &Popup::popupsWillClose, this, &MoreOptionsMenuCoordinator::popupsWillClose);
    popup->showBelowSource();
}

MenuRows* MoreOptionsMenuCoordinator::buildMenuRows(const Offer& offer)
{
    auto* rows = new MenuRows;
    rows->setMinimumWidth(menuWidth);
    rows->addRow({tr("Print"), "icon_print", offer.printTooltip}, this, [this] { emit showPrintPage(); })
        ->setEnabled(offer.canPrint);
    rows->addRow({tr("Help"), "icon_help", tr("Show help for the reader")}, this,
                 [this] { emit showBookHelp(); });
    rows->addRow({tr("Feedback"), "chat", tr("Go to our feedback page in your browser")}, this,
                 [this] { emit showReaderFeedback(); });
    if (offer.showAccount)
        rows->addRow({tr("My Account"), "account_icon", tr("Go to your account page in your browser")}, this,
                     [this] { emit showMyAccount(); });
    return rows;
}
