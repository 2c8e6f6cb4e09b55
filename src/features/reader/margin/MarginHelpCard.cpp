#include "features/reader/margin/MarginHelpCard.h"

#include "core/Colors.h"
#include "features/reader/margin/CardShadow.h"
#include "features/reader/margin/GutterViewController.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/Spacing.h"

#include <QEvent>
#include <QPainter>
#include <QVBoxLayout>

namespace {

constexpr int cornerRadius = 12;

} // namespace

MarginHelpCard::MarginHelpCard(GutterViewController& gutter)
    : QWidget(&gutter), m_gutter(gutter), m_star(new MarginButton(&gutter))
{
    hide();
    (new QVBoxLayout(this))->setContentsMargins(CardShadow::reach);
    m_star->hide();
    m_star->setFace(MarginButton::starFace());
    m_star->setToolTip(tr("Pellora Mentiva Help"));
    connect(m_star, &BasicButton::pressed, this, &MarginHelpCard::starPressed);
    gutter.installEventFilter(this);
}

MarginHelpCard::~MarginHelpCard()
{
    if (m_card)
        m_card->setParent(nullptr);
}

void MarginHelpCard::setCard(QWidget* card)
{
    if (card == m_card)
        return;
    if (m_card)
        m_card->setParent(nullptr);
    m_card = card;
    if (card) {
        layout()->addWidget(card);
        card->show();
    }
    place();
}

void MarginHelpCard::setShowing(Showing showing)
{
    const bool hadFocus = m_star->hasFocus();
    m_showing = showing;
    place();
    if (QWidget* first = hadFocus && isVisible() ? firstFocusableIn(this) : nullptr)
        first->setFocus();
}

void MarginHelpCard::place()
{
    constexpr int top = GutterViewController::headroom;
    const bool showsStar = m_card && m_showing == Showing::star;
    m_star->setGeometry(
        m_gutter.fromLeadingEdge({{GutterViewController::buttonLeading, top}, m_star->size()}));
    m_star->setVisible(showsStar);

    const int span = m_gutter.width() - 2 * Spacing::small;
    setGeometry(Spacing::small, top, span, hasHeightForWidth() ? heightForWidth(span) : sizeHint().height());
    setVisible(m_card && m_showing == Showing::card);

    // Or the star would cover the button of a note on the first lines for good.
    m_gutter.setHeadroom(top + (showsStar ? MarginButton::side + Spacing::small : 0));
}

bool MarginHelpCard::eventFilter(QObject*, QEvent* event)
{
    if (event->type() == QEvent::Resize)
        place();
    return false;
}

bool MarginHelpCard::event(QEvent* event)
{
    if (event->type() == QEvent::LayoutRequest)
        place();
    return QWidget::event(event);
}

void MarginHelpCard::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    const QRect frame = rect() - CardShadow::reach;
    CardShadow::paint(painter, frame, true);
    Surface{.background = Colors::PaletteAllOnes, .cornerRadius = cornerRadius}.paint(painter, frame);
}
