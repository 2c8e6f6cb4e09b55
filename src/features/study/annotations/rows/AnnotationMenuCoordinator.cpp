/*
 * Builds the "More Options" menu afresh at each showing, so its rows fit the ownership and note
 * passed in. Each row, when chosen, emits one of this object's signals and does nothing else; the
 * owner acts on it. popupShowingChanged brackets the time the menu is up.
 */
#include "features/study/annotations/rows/AnnotationMenuCoordinator.h"

#include "ui/popups/MenuRows.h"
#include "ui/popups/PopupWindows.h"

void AnnotationMenuCoordinator::showMenu(QWidget* anchor, bool isMine, bool hasNote)
{
    // Closes an earlier menu first, so that one highlight has a single menu at a time.
    if (m_popup)
        m_popup->closePopup();

    auto* rows = new MenuRows;
    // The signal is passed as a member pointer and emitted through it, which lets all rows share
    // one lambda.
    const auto offer = [=, this](const QString& title, const QString& help, auto chosen) {
        rows->addRow({.title = title, .toolTip = help}, this, [=, this] { emit(this->*chosen)(); });
    };
    using Menu = AnnotationMenuCoordinator;
    offer(tr("View in Book"), tr("View in Book navigates to the Highlight in the Book"), &Menu::viewChosen);
    if (isMine) {
        offer(tr("Delete highlight"), tr("Delete the highlight from the book"), &Menu::deleteChosen);
        if (hasNote)
            offer(tr("Edit Note"), tr("Edit the note attached to the highlight"), &Menu::noteChosen);
        else
            offer(tr("Add Note"), tr("Enter a note to add to the highlight"), &Menu::noteChosen);
    }

    m_popup = new PopupWindows(rows, {.title = tr("Annotation action menu"), .sourceView = anchor});
    // Connected before the popup is shown, so that its closing is not missed.
    connect(m_popup, &Popup::popupsWillClose, this, [this] { emit popupShowingChanged(false); });
    emit popupShowingChanged(true);
    m_popup->showBelowSource();
}
