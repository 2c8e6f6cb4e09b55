#pragma once

#include "state/BookState.h"

#include <QObject>

class BookPanelsCoordinator;
class BookToolbar;
class MoreOptionsMenuCoordinator;
class SplitviewViewController;
class TintedImageButton;

/// Makes the toolbar's buttons open their panels and the menu, and show which are open. Owned by the
/// reader's host.
class BookToolbarCoordinator : public QObject
{
    Q_OBJECT

public:
    BookToolbarCoordinator(BookToolbar& toolbar, BookPanelsCoordinator& panels,
                           const SplitviewViewController& splitView, MoreOptionsMenuCoordinator& moreMenu);

private:
    void bindPanelButton(TintedImageButton* button, TrailingPanelType type, BookPanelsCoordinator& panels);
    void bindMoreOptionsMenu(TintedImageButton* button, MoreOptionsMenuCoordinator& menu);
};
