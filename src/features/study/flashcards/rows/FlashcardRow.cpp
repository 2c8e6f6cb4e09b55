/*
 * Gives the flashcard rows their panel, their action buttons and a shadow that grows while the row
 * is lifted. Hovering and focus changes both lead to `updateLift()`, which shows or hides the
 * action images and animates `m_lift` between 0 and 1; `paintEvent()` turns that number into the
 * shadow's reach. Actions are also disabled for as long as the coordinator is in edit mode.
 */
#include "features/study/flashcards/rows/FlashcardRow.h"

#include "core/Colors.h"
#include "features/study/flashcards/FlashcardPanelCoordinator.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Animate.h"
#include "ui/support/Spacing.h"

#include <QApplication>
#include <QBoxLayout>
#include <QPainter>

namespace {

constexpr auto liftDuration = 300ms;
constexpr double restingShadow = 2;
constexpr double liftedShadow = 7;
constexpr int shadowLayers = 3;
constexpr DynamicColor shadowLayerColor{0x08000000, 0x1C000000};

} // namespace

FlashcardRow::FlashcardRow(FlashcardPanelCoordinator& coordinator)
    : m_coordinator(coordinator), m_panel(new BasicView)
{
    m_panel->setSurface({.background = Colors::PaletteAllOnes,
                         .borderColor = Colors::separator,
                         .borderWidth = 1,
                         .cornerRadius = Metrics::panelRadius});
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(Spacing::medium, Spacing::small, Spacing::medium, Spacing::small);
    layout->addWidget(m_panel);

    connect(this, &BasicView::enteredTrackingArea, this, &FlashcardRow::updateLift);
    connect(this, &BasicView::leftTrackingArea, this, &FlashcardRow::updateLift);
}

BasicButton* FlashcardRow::addAction(QHBoxLayout* bar, const QString& image, const QString& name,
                                     std::function<void()> action)
{
    // Starts without an image and deaf to the mouse, to match a row that is not lifted. The
    // image's name is kept in `m_actions` for `updateLift()`.
    BasicButton* button = BasicButton::withImage({}, name);
    button->setMouseOverTextColor(Colors::PaletteBrandPrimary);
    button->setAttribute(Qt::WA_TransparentForMouseEvents);
    connect(button, &BasicButton::pressed, this, std::move(action));
    disableDuringEdits(button);
    bar->addWidget(button);
    m_actions.append({button, image});
    return button;
}

void FlashcardRow::disableDuringEdits(QWidget* control)
{
    // Subscribed on behalf of the control, so the subscription does not outlast it.
    m_coordinator.inEditMode.subscribe(control,
                                       [control](bool isEditing) { control->setEnabled(!isEditing); });
}

/// The base class watches the row's controls.
bool FlashcardRow::eventFilter(QObject* watched, QEvent* event)
{
    // The event is only observed and still goes on to the base class.
    if (event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut)
        updateLift();
    return BasicTableCellView::eventFilter(watched, event);
}

/// An action that is out of sight cannot be clicked by mistake, but a screen reader still finds it.
void FlashcardRow::updateLift()
{
    // A row without actions has nothing to reveal and stays down.
    const bool isLifted = !m_actions.isEmpty() && (isHovered() || isAncestorOf(QApplication::focusWidget()));
    // Stores the new state and leaves if it is the old one, so moving between controls of a lifted
    // row does not restart the animation.
    if (std::exchange(m_isLifted, isLifted) == isLifted)
        return;
    for (const auto& [button, image] : std::as_const(m_actions)) {
        button->setImage(isLifted ? image : QString());
        button->setAttribute(Qt::WA_TransparentForMouseEvents, !isLifted);
    }
    // Starts from the present height, so a reversal does not jump: a row left at 0.4 sinks from
    // 0.4 to 0.
    m_lifting = animate(this, liftDuration, QEasingCurve::OutCubic, [this, from = m_lift](double progress) {
        m_lift = std::lerp(from, m_isLifted ? 1.0 : 0.0, progress);
        update();
    });
}

/// The shadow is a few washes: a blurred one would be rendered anew for each frame of scrolling.
void FlashcardRow::paintEvent(QPaintEvent* event)
{
    BasicTableCellView::paintEvent(event);
    // The mask clips the panel but not this row's own painting, so a full shadow would stand
    // around a half-turned card.
    if (!m_panel->mask().isEmpty()) // it is being flipped
        return;
    QPainter painter(this);
    for (int layer = 1; layer <= shadowLayers; ++layer) {
        // The layers reach out in equal steps: about 0.7, 1.3 and 2 at rest, about 2.3, 4.7 and 7
        // when lifted. They overlap, so the shadow is strongest next to the panel, and the added 1
        // below shifts it down.
        const double reach = std::lerp(restingShadow, liftedShadow, m_lift) * layer / shadowLayers;
        Surface{.background = shadowLayerColor, .cornerRadius = Metrics::panelRadius + reach}.paint(
            painter, QRectF(m_panel->geometry()).adjusted(-reach, 1 - reach, reach, 1 + reach));
    }
}
