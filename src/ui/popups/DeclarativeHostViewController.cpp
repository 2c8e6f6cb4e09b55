#include "ui/popups/DeclarativeHostViewController.h"

#include "ui/containers/LayoutHelpers.h"
#include "ui/popups/Popup.h"
#include "ui/support/Spacing.h"

DeclarativeHostViewController::DeclarativeHostViewController(QWidget* card,
                                                             const DeclarativeHostViewModel& viewModel,
                                                             const SheetMethods& methods)
{
    setSurface({.background = Colors::PaletteLightDarkBackground,
                .borderColor = Colors::PaletteCircleOver,
                .borderWidth = 1,
                .cornerRadius = Metrics::panelRadius});
    addFullViewConstraints(card, this);

    const QPointer<const QObject> owner = methods.owner ? methods.owner : this;
    const auto bind = [&](const Stream<>& tap, const std::function<void()>& method) {
        tap.subscribe(this, [this, owner, method] {
            dismiss();
            if (owner && method)
                method();
        });
    };
    bind(viewModel.confirmTapped, methods.confirmMethod);
    bind(viewModel.dismissTapped, methods.canceledMethod);
    bind(viewModel.thirdTapped, methods.thirdMethod);
}

void DeclarativeHostViewController::dismiss()
{
    if (Popup* popup = Popup::containing(this))
        popup->closePopup();
    else
        endSheet(this, SheetResponse::Cancel);
}
