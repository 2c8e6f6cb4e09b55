/*
 * Builds a fresh two-row popup for each request, closing one that is still open, and turns the
 * choice of a row into a signal.
 */
#include "features/reader/contents/TOCMenuCoordinator.h"

#include "ui/buttons/BasicButton.h"
#include "ui/popups/MenuRows.h"
#include "ui/popups/PopupWindows.h"

void TOCMenuCoordinator::showOptionsMenu(BasicButton* anchor)
{
    // A QPointer turns null once its popup is deleted.
    if (m_popup)
        m_popup->closePopup();
    auto* rows = new MenuRows;
    rows->addRow({tr("Citation"), "icon_citation", tr("Show citations")}, this,
                 [this] { emit citationChosen(); });
    rows->addRow({tr("Copy Link"), "icon_copy_link", tr("Show copy url window")}, this,
                 [this] { emit copyLinkChosen(); });
    m_popup = new PopupWindows(rows, {.title = tr("More book options"), .sourceView = anchor});
    m_popup->showBelowSource();
}
