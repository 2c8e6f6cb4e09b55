/*
 * Builds the popup menu anew each time it is shown, from what the caller's `Offer` allows. Each
 * row is tied to one signal of this class, so a press closes the popup and emits that signal, and
 * whoever listens does the work. The popup's own closing is passed on as `popupsWillClose`.
 */
#include "features/reader/MoreOptionsMenuCoordinator.h"

#include "ui/containers/NoScrollStackViewController.h"
#include "ui/controls/Spacing.h"
#include "ui/dialogs/PopupWindows.h"
#include "ui/dialogs/SingleButtonViewController.h"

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

NoScrollStackViewController* MoreOptionsMenuCoordinator::buildMenuRows(const Offer& offer)
{
    auto* rows = new NoScrollStackViewController;
    rows->setContentsMargins(Spacing::tiny, Spacing::tiny, Spacing::tiny, Spacing::tiny);
    rows->setMinimumWidth(menuWidth);

    // The tool tip doubles as the accessible description, so a screen reader can give the same
    // explanation. The row is returned for callers that want to change it further.
    const auto addRow = [&](const QString& title, const QString& image, const QString& toolTip,
                            Choice choice) {
        auto* row = rows->addItem(new SingleButtonViewController(title, image));
        row->setToolTip(toolTip);
        row->setAccessibleDescription(toolTip);
        connect(row, &BasicButton::pressed, this, [this, row, choice] {
            closeEnclosingPopup(row);
            // A signal is an ordinary member function, so it can be called through a pointer. The
            // popup is told to close first, before any listener reacts to the choice.
            emit(this->*choice)();
        });
        return row;
    };
    using Menu = MoreOptionsMenuCoordinator;
    // Without permission to print the row stays visible but disabled, and its tool tip can say
    // why. The account row is left out instead.
    addRow(tr("Print"), "icon_print", offer.printTooltip, &Menu::showPrintPage)->setEnabled(offer.canPrint);
    addRow(tr("Help"), "icon_help", tr("Show help for the reader"), &Menu::showBookHelp);
    addRow(tr("Feedback"), "chat", tr("Go to our feedback page in your browser"), &Menu::showReaderFeedback);
    if (offer.showAccount)
        addRow(tr("My Account"), "account_icon", tr("Go to your account page in your browser"),
               &Menu::showMyAccount);
    return rows;
}
