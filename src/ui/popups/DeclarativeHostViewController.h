#pragma once

#include "platform/EventStream.h"
#include "ui/sheets/SheetTitlebarViewController.h"

/// How a tip card reports the student's choice to its host.
struct DeclarativeHostViewModel
{
    EventStream<> confirmTapped;
    EventStream<> dismissTapped;
    EventStream<> thirdTapped;
};

/// Carries a tip card in a popover, a popup window or a sheet. A choice closes whatever shows the host
/// and then runs its method. Owns the card, and is made for one showing.
class DeclarativeHostViewController : public BasicView
{
    Q_OBJECT

public:
    DeclarativeHostViewController(QWidget* card, const DeclarativeHostViewModel& viewModel,
                                  const SheetMethods& methods);

    /// Closes the popup, or cancels the sheet, that shows the host.
    void dismiss();
};
