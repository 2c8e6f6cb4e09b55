/*
 * Shows the state of one set of questions as a margin card, with a status line over an action
 * line. The constructor builds the labels empty and subscribes to the model's status collection;
 * the callback then reads every text and colour afresh by token, so the card keeps no state of its
 * own.
 */
#include "features/reader/practice/MentivaGutterItemViewController.h"

#include "features/reader/practice/MentivaViewModel.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QVBoxLayout>

MentivaGutterItemViewController::MentivaGutterItemViewController(const MentivaViewModel& model,
                                                                 LXMentivaEnrichmentToken token,
                                                                 QWidget* parent)
    : MarginCard(parent)
{
    setAcceptsFirst(true);
    setCursor(Qt::PointingHandCursor);
    setAccessibleRole(this, QAccessible::Button);

    auto* status = new BasicLabel({}, Fonts::medium(11), Colors::PaletteUnselectedButton);
    auto* action = new BasicLabel({}, Fonts::system(13), Colors::PaletteBrightText);
    action->setWordWrap(true);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(Spacing::tiny);
    column->addWidget(status);
    column->addWidget(action);

    // The token is copied into the callback but the model is captured by reference, so the model
    // has to outlive the subscription.
    model.mentivaStatusCollection.subscribe(this, [=, this, &model] {
        const QString state = model.stateLabel(token);
        setLine(model.stateColor(token), state);
        status->setText(state);
        status->setTextColor(model.stateColor(token));
        // A hidden label takes no room in the layout, so without a state the action moves up.
        status->setVisible(!state.isEmpty());
        action->setText(model.actionTitle(token));
        setAccessibleName(model.accessibilityLabel(token));
        // Reads back the name set just before, so the order of these two calls matters.
        setToolTip(accessibleName());
    });
}
