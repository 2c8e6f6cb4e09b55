/*
 * Shows one help card at the top of the margin, or a star button in its stead while the margin is
 * collapsed. The card is handed in and sits in a scroller within a shadowed frame. A new card, a
 * new state, a resized gutter and a changed card layout all lead to the same placing step, which
 * sets positions, visibility and the gutter's headroom together.
 */
#include "features/reader/margin/MarginHelpCard.h"

#include "core/Colors.h"
#include "features/reader/margin/CardShadow.h"
#include "features/reader/margin/GutterViewController.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/Spacing.h"
#include "ui/views/BasicScrollView.h"

#include <QEvent>
#include <QPainter>
#include <QVBoxLayout>

namespace {

constexpr int cornerRadius = 12;

} // namespace

// The star is a child of the gutter, not of this widget, so it can show while this is hidden.
MarginHelpCard::MarginHelpCard(GutterViewController& gutter)
    : QWidget(&gutter), m_gutter(gutter), m_star(new MarginButton(&gutter)),
      m_scroller(new BasicScrollView(this))
{
    hide();
    auto* frame = new QVBoxLayout(this);
    frame->setContentsMargins(CardShadow::reach);
    frame->addWidget(m_scroller);
    m_star->hide();
    m_star->setFace(MarginButton::starFace());
    m_star->setToolTip(tr("Pellora Mentiva Help"));
    connect(m_star, &BasicButton::pressed, this, &MarginHelpCard::starPressed);
    gutter.installEventFilter(this);
}

MarginHelpCard::~MarginHelpCard()
{
    // Taken out so that the scroller does not delete the card along with itself.
    if (m_card)
        m_scroller->takeWidget();
}

void MarginHelpCard::setCard(QWidget* card)
{
    if (card == m_card)
        return;
    // The former card must leave the scroller, and its events must no longer be watched, before
    // m_card is replaced.
    if (m_card)
        m_scroller->takeWidget()->removeEventFilter(this);
    m_card = card;
    if (card) {
        m_scroller->setDocumentView(card);
        card->installEventFilter(this);
        card->show();
    }
    place();
}

void MarginHelpCard::setShowing(Showing showing)
{
    // Read before placing, since a button that is hidden loses the focus. If the card takes the
    // star's place, the focus moves into it.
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
    const QMargins frame = CardShadow::reach;
    // The text wraps within the frame, so the frame's sides come off the width first and its top
    // and bottom are added to the height.
    const int wanted =
        m_card ? m_card->heightForWidth(span - frame.left() - frame.right()) + frame.top() + frame.bottom()
               : 0;
    // A card taller than the room below the top scrolls: in a gutter 400 high it gets at most 340.
    setGeometry(Spacing::small, top, span, std::min(wanted, m_gutter.height() - top));
    const bool showsCard = m_card && m_showing == Showing::card;
    setVisible(showsCard);

    // Or they would cover a note on the first lines for good.
    m_gutter.setHeadroom(top + (showsCard ? height() : showsStar ? MarginButton::side + Spacing::small : 0));
}

bool MarginHelpCard::eventFilter(QObject* watched, QEvent* event)
{
    // The gutter matters for its size, the card for its layout. Returning false lets both events
    // go on to their widgets.
    if (event->type() == (watched == &m_gutter ? QEvent::Resize : QEvent::LayoutRequest))
        place();
    return false;
}

void MarginHelpCard::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    // The shadow falls in the rim that the layout's margins keep free around the scroller.
    const QRect frame = rect() - CardShadow::reach;
    CardShadow::paint(painter, frame, true);
    Surface{.background = Colors::PaletteAllOnes, .cornerRadius = cornerRadius}.paint(painter, frame);
}
