#include "features/reader/practice/MentivaNudgeViewController.h"

#include "features/reader/practice/MentivaViewModel.h"
#include "platform/Announcements.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Animate.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QApplication>
#include <QBoxLayout>
#include <QPainter>
#include <QStyle>

namespace {

constexpr QSize cardSize(288, 64);
constexpr int cornerRadius = 12;
constexpr int iconSide = 36;
constexpr auto slideTime = 200ms;

} // namespace

MentivaNudgeViewController::MentivaNudgeViewController(QWidget& page)
    : BasicView(page.parentWidget()), m_page(page), m_icon(new QWidget),
      m_title(new BasicLabel({}, Fonts::medium(16), Colors::PaletteBrightText)),
      m_status(new BasicLabel({}, Fonts::medium(13), Colors::PaletteUnselectedButton)),
      m_openButton(BasicButton::withImage("chevron_up_small", tr("Show Mentiva"), this)),
      m_closeButton(BasicButton::withImage("x", tr("Close"), this))
{
    hide();
    setAccessibleRole(this, QAccessible::Pane);
    setCursor(Qt::PointingHandCursor);
    setShadowOpacity(0.8);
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
    row->setContentsMargins(Spacing::medium, 0, Spacing::small, 0);
    row->setSpacing(0);
    row->addWidget(m_icon);
    row->addSpacing(Spacing::small);
    row->addLayout(texts, 1);
    row->addWidget(m_openButton);
    row->addWidget(m_closeButton);

    connect(this, &BasicView::pressed, this, &MentivaNudgeViewController::openWanted);
    connect(m_openButton, &BasicButton::pressed, this, &MentivaNudgeViewController::openWanted);
    connect(m_closeButton, &BasicButton::pressed, this, &MentivaNudgeViewController::closeWanted);
    connect(this, &BasicView::enteredTrackingArea, this, [this] { setShadowOpacity(0.6); });
    connect(this, &BasicView::leftTrackingArea, this, [this] { setShadowOpacity(0.8); });
    page.installEventFilter(this);
}

void MentivaNudgeViewController::configure(const MarginQuestion& point, const MentivaViewModel& model)
{
    const LXMentivaEnrichmentToken token{point.id};
    const QString title = model.titleForEnrichment(token);
    const QString state = model.stateLabel(token);
    m_point = point;
    m_title->setText(title);
    m_status->setText(state);
    m_status->setTextColor(model.stateColor(token));
    m_status->setVisible(!state.isEmpty());

    setAccessibleName(tr("%1 toast").arg(title));
    setToolTip(model.accessibilityLabel(token));
    m_openButton->setToolTip(toolTip());
    m_closeButton->setToolTip(tr("%1 %2").arg(tr("Close"), accessibleName()));
    m_closeButton->setAccessibleName(m_closeButton->toolTip());
    update();

    announceForAccessibility(state.isEmpty() ? tr("Pellora Mentiva %1 available").arg(title)
                                             : tr("Pellora Mentiva %1 available (%2)").arg(title, state));
}

void MentivaNudgeViewController::setOpen(bool open)
{
    m_sliding.cancel();
    if (open) {
        place();
        show();
        raise();
    } else if (isAncestorOf(QApplication::focusWidget())) {
        m_page.setFocus();
    }
    m_sliding = slideTo(open ? 1 : 0);
}

Job<> MentivaNudgeViewController::slideTo(double shown)
{
    co_await animate(this, slideTime, QEasingCurve::InOutQuad,
                     [this, from = m_shown, shown](double progress) {
                         m_shown = std::lerp(from, shown, progress);
                         place();
                     });
    setVisible(shown > 0);
}

/// In the trailing corner, near the margin and clear of the button that turns the page.
void MentivaNudgeViewController::place()
{
    const QRect room = m_page.geometry().marginsRemoved({Spacing::medium, 0, Spacing::medium, 0});
    const QRect open = QStyle::alignedRect(layoutDirection(), Qt::AlignBottom | Qt::AlignTrailing,
                                           cardSize.boundedTo(room.size()), room);
    setGeometry(open.translated(0, qRound((1 - m_shown) * open.height())));
}

void MentivaNudgeViewController::setShadowOpacity(qreal opacity)
{
    setShadow({.color = Colors::color000000.withAlpha(opacity / 4), .offset = {0, -4}, .radius = 16});
}

bool MentivaNudgeViewController::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::Resize || event->type() == QEvent::Move)
        place();
    return BasicView::eventFilter(watched, event);
}

void MentivaNudgeViewController::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    // Only the upper corners are round.
    Surface{Colors::PaletteAllOnes, Colors::separator, 1, cornerRadius}.paint(
        painter, rect().adjusted(0, 0, 0, cornerRadius));
    m_point.paint(painter, m_icon->geometry());
}
