/*
 * Draws the nudge card and slides it in and out by animating its fixed width between 0 and 264
 * pixels. `configure` fills it for one point from the model, and `setOpen` then starts the slide;
 * `m_shown` carries the visible fraction from one slide to the next. Presses on the card and on
 * its chevron both leave as `openWanted`, those on the cross as `closeWanted`. The card never
 * closes itself: its owner answers these signals and calls `setOpen`.
 */
#include "features/reader/practice/MentivaNudgeViewController.h"

#include "features/reader/practice/MentivaViewModel.h"
#include "platform/Announcements.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Animate.h"
#include "ui/support/Fonts.h"
#include "ui/support/MirroredMargins.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QApplication>
#include <QBoxLayout>
#include <QPainter>

namespace {

constexpr QSize cardSize(264, 40);
constexpr int iconSide = 32;
constexpr auto slideTime = 200ms;

} // namespace

MentivaNudgeViewController::MentivaNudgeViewController(QWidget& page)
    : m_page(page), m_icon(new QWidget),
      m_title(new BasicLabel({}, Fonts::medium(16), Colors::PaletteBrightText)),
      m_status(new BasicLabel({}, Fonts::medium(13), Colors::PaletteUnselectedButton)),
      m_openButton(BasicButton::withImage("chevron_up_small", tr("Show Mentiva"), this)),
      m_closeButton(BasicButton::withImage("x", tr("Close"), this))
{
    hide();
    setAccessibleRole(this, QAccessible::Pane);
    setCursor(Qt::PointingHandCursor);
    // Zero width matches the initial `m_shown` of 0, so the first slide grows from nothing.
    setFixedSize(0, cardSize.height());
    // This widget draws nothing itself. It keeps a place in the row, and `paintEvent` paints the
    // point into its geometry.
    m_icon->setFixedSize(iconSide, iconSide);
    m_title->setMaxLines(1);
    m_openButton->setAccessibleName(tr("Show Mentiva"));

    auto* texts = new QVBoxLayout;
    texts->setSpacing(0);
    texts->addStretch();
    texts->addWidget(m_title);
    texts->addWidget(m_status);
    texts->addStretch();

    auto* row = new QHBoxLayout(this);
    row->setSizeConstraint(QLayout::SetNoConstraint); // it is cut off while it slides
    row->setContentsMargins(mirroredMargins(Spacing::small, 0, Spacing::tiny, 0));
    row->setSpacing(0);
    row->addWidget(m_icon);
    row->addSpacing(Spacing::small);
    row->addLayout(texts, 1);
    row->addWidget(m_openButton);
    row->addWidget(m_closeButton);

    connect(this, &BasicView::pressed, this, &MentivaNudgeViewController::openWanted);
    connect(m_openButton, &BasicButton::pressed, this, &MentivaNudgeViewController::openWanted);
    connect(m_closeButton, &BasicButton::pressed, this, &MentivaNudgeViewController::closeWanted);
    // The background depends on `underMouse()`, so the card has to be repainted whenever the
    // pointer comes or goes.
    connect(this, &BasicView::enteredTrackingArea, this, qOverload<>(&QWidget::update));
    connect(this, &BasicView::leftTrackingArea, this, qOverload<>(&QWidget::update));
}

void MentivaNudgeViewController::configure(const MarginQuestion& point, const MentivaViewModel& model,
                                           bool isAnnounced)
{
    const LXMentivaEnrichmentToken token{point.id};
    const QString title = model.titleForEnrichment(token);
    const QString state = model.stateLabel(token);
    // Kept as a member because `paintEvent` needs the point long after this call has returned.
    m_point = point;
    m_title->setText(title);
    m_status->setText(state);
    m_status->setTextColor(model.stateColor(token));
    m_status->setVisible(!state.isEmpty());

    setAccessibleName(tr("%1 toast").arg(title));
    setToolTip(model.accessibilityLabel(token));
    m_openButton->setToolTip(toolTip());
    // Built from the accessible name set above, so it has to come after it: a title "Set 1" makes
    // the card "Set 1 toast" and this button "Close Set 1 toast".
    m_closeButton->setToolTip(tr("%1 %2").arg(tr("Close"), accessibleName()));
    m_closeButton->setAccessibleName(m_closeButton->toolTip());
    update();

    if (isAnnounced)
        announceForAccessibility(state.isEmpty() ? tr("Pellora Mentiva %1 available").arg(title)
                                                 : tr("Pellora Mentiva %1 available (%2)").arg(title, state));
}

void MentivaNudgeViewController::setOpen(bool open)
{
    // Stops a slide that is still running. `m_shown` stays where that slide left it, so the next
    // one starts there without a jump.
    m_sliding.cancel();
    if (open) {
        show();
    } else if (isAncestorOf(QApplication::focusWidget())) {
        // Moves the focus out before the card is hidden, so that the keyboard continues on the
        // page. If the focus is elsewhere, or nowhere, it is left alone.
        m_page.setFocus();
    }
    slideTo(open ? 1 : 0);
}

Job<> MentivaNudgeViewController::slideTo(double shown)
{
    m_sliding =
        animate(this, slideTime, QEasingCurve::InOutQuad, [this, from = m_shown, shown](double progress) {
            // `from` is fixed when the slide starts. A card reopened at 0.5 is at 0.75 when
            // `progress` reaches 0.5, which makes it 198 of 264 pixels wide.
            m_shown = std::lerp(from, shown, progress);
            setFixedWidth(qRound(m_shown * cardSize.width()));
        });
    co_await m_sliding;
    // Hiding waits for the end of the slide, or the card would vanish at once instead of sliding
    // out.
    setVisible(shown > 0);
}

void MentivaNudgeViewController::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const DynamicColor background = underMouse() ? Colors::ThemeColor2A : Colors::ThemeColor1A;
    Surface{background, Colors::clear, 0, Metrics::panelRadius}.paint(painter, rect());
    m_point.paint(painter, m_icon->geometry());
}
