/*
 * Covers the reader's screen with a shade that has holes over the controls, and sets a card of
 * numbered explanations among them. The constructor settles which callouts remain before it builds
 * the card; its rows and the painted badges both count through that list, which keeps their
 * numbers in step. A resize of the screen resizes the overlay, whose resize event then places the
 * card. Meanwhile the widgets beneath are hidden from screen readers and Tab stays within the
 * card. Every way of closing ends in dismiss(), which undoes this before the overlay deletes
 * itself.
 */
#include "features/reader/help/ReaderFeaturesOverlayViewController.h"

#include "core/Colors.h"
#include "features/reader/help/ReadableRow.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>
#include <QKeyEvent>
#include <QPainter>
#include <QPainterPath>

namespace {

constexpr int cardWidth = 480;
constexpr int badgeSide = 24;
/// From the leading end of a control; a narrower one has its badge in the middle.
constexpr int badgeInset = 32;

QWidget* makeBadge(int number)
{
    auto* badge = new BasicLabel(QString::number(number), Fonts::semibold(13), Colors::PaletteAllOnes);
    badge->setSurface({.background = Colors::PaletteBrandPrimary, .cornerRadius = badgeSide / 2.0});
    badge->setAlignment(Qt::AlignCenter);
    badge->setFixedSize(badgeSide, badgeSide);
    return badge;
}

QWidget* makeRow(int number, const FeatureCallout& callout)
{
    auto* texts = new QWidget;
    auto* column = new QVBoxLayout(texts);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(new BasicLabel(callout.title, Fonts::semibold(13), Colors::PaletteBrightText));
    column->addWidget(new BasicLabel(callout.description, Fonts::system(13), Colors::PaletteLightText));
    return new ReadableRow(callout.title + ": " + callout.description, {makeBadge(number), texts});
}

} // namespace

ReaderFeaturesOverlayViewController::ReaderFeaturesOverlayViewController(QList<FeatureCallout> callouts,
                                                                         QWidget* screen)
    : QWidget(screen), m_callouts(std::move(callouts))
{
    // Must come before makeCard(), which numbers what is left: if the third of five callouts is
    // not showing, the fourth becomes number 3 and no number is skipped.
    m_callouts.removeIf(
        [](const FeatureCallout& callout) { return !callout.control || !callout.control->isVisible(); });
    for (QWidget* sibling : screen->findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) {
        if (sibling != this && !sibling->isWindow())
            m_covered << sibling;
    }
    setAttribute(Qt::WA_NoMousePropagation);
    setAccessibleRole(this, QAccessible::Pane, tr("Reader Overview"));
    m_card = makeCard();

    // The card has to exist by now, since the resize event that follows places it.
    setGeometry(screen->rect());
    screen->installEventFilter(this);
    setReaderAccessibilityHidden(true);
    show();
    setFocus();
}

QWidget* ReaderFeaturesOverlayViewController::makeCard()
{
    auto* card = new BasicView(this);
    card->setBackgroundColor(Colors::PaletteAllOnes);
    card->setBorder(Colors::separator);
    card->setCornerRadius(Metrics::panelRadius);
    card->setFixedWidth(cardWidth);

    auto* heading = new HeaderTextField(tr("Reader Overview"));
    heading->setFont(Fonts::semibold(18));
    heading->setContentsMargins(Spacing::small, 0, Spacing::small, Spacing::tiny);

    auto* list = new QWidget;
    setAccessibleRole(list, QAccessible::List, heading->text());
    auto* rows = new QVBoxLayout(list);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    for (const FeatureCallout& callout : std::as_const(m_callouts))
        rows->addWidget(makeRow(rows->count() + 1, callout));

    auto* close = new BasicButton(tr("Got It"), BasicButton::Look::Primary);
    close->setToolTip(tr("Close the reader overview"));
    connect(close, &BasicButton::pressed, this, &ReaderFeaturesOverlayViewController::dismiss);

    auto* column = new QVBoxLayout(card);
    column->setContentsMargins(QMargins() + Spacing::medium);
    column->setSpacing(0);
    column->addWidget(heading);
    column->addWidget(list);
    column->addSpacing(Spacing::tiny);
    column->addWidget(close, 0, Qt::AlignTrailing);
    setFocusProxy(close);
    return card;
}

bool ReaderFeaturesOverlayViewController::eventFilter(QObject*, QEvent* event)
{
    if (event->type() == QEvent::Resize)
        setGeometry(parentWidget()->rect());
    return false;
}

/// Goes round within the card.
bool ReaderFeaturesOverlayViewController::focusNextPrevChild(bool next)
{
    QWidgetList stops = m_card->findChildren<QWidget*>();
    stops.removeIf([](const QWidget* widget) { return !(widget->focusPolicy() & Qt::TabFocus); });
    // Adding the size before the modulus keeps the index from going negative. With four stops,
    // forward from 3 gives (3 + 4 + 1) % 4 = 0 and back from 0 gives (0 + 4 - 1) % 4 = 3. If none
    // has the focus, indexOf() gives -1 and forward starts at 0.
    const qsizetype current = stops.indexOf(focusWidget());
    stops[(current + stops.size() + (next ? 1 : -1)) % stops.size()]->setFocus(next ? Qt::TabFocusReason
                                                                                    : Qt::BacktabFocusReason);
    // True even at the ends, so that Qt does not look for a stop in the reader beneath.
    return true;
}

void ReaderFeaturesOverlayViewController::keyPressEvent(QKeyEvent* event)
{
    if (event->matches(QKeySequence::Cancel))
        dismiss();
}

QRect ReaderFeaturesOverlayViewController::spotlightOn(const FeatureCallout& callout) const
{
    if (!callout.control)
        return {};
    return {callout.control->mapTo(parentWidget(), QPoint()), callout.control->size()};
}

QRect ReaderFeaturesOverlayViewController::badgeBeside(const QRect& spotlight) const
{
    // A control 40 wide has its badge 20 from the edge, in its middle; one 200 wide has it 32 from
    // the leading edge. QRect::right() is the last pixel inside, hence the 1 added for
    // right-to-left.
    const int inset = std::min(spotlight.width() / 2, badgeInset);
    const int middle = isRightToLeft() ? spotlight.right() + 1 - inset : spotlight.left() + inset;
    // The badge goes on the side that faces the middle of the screen: below a control in the upper
    // half, above one in the lower.
    const bool isAtTop = spotlight.center().y() < height() / 2;
    const int top =
        isAtTop ? spotlight.bottom() + Spacing::small : spotlight.top() - Spacing::small - badgeSide;
    return {middle - badgeSide / 2, top, badgeSide, badgeSide};
}

/// Puts the card in the middle, or as near to it as leaves every control and its number in sight.
void ReaderFeaturesOverlayViewController::resizeEvent(QResizeEvent*)
{
    m_card->adjustSize();
    QRect card = m_card->rect();
    card.moveCenter(rect().center());
    for (const FeatureCallout& callout : std::as_const(m_callouts)) {
        const QRect spotlight = spotlightOn(callout);
        for (const QRect& marked : {spotlight, badgeBeside(spotlight)}) {
            if (!marked.intersects(card))
                continue;
            // Something wider than the card sends it above; anything else pushes it sideways,
            // towards the leading edge.
            if (marked.width() > card.width())
                card.moveBottom(marked.top() - Spacing::tiny);
            else if (isRightToLeft())
                card.moveLeft(marked.right() + Spacing::small);
            else
                card.moveRight(marked.left() - Spacing::small);
        }
    }
    m_card->move(card.topLeft());
}

void ReaderFeaturesOverlayViewController::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    // The path fills by the odd-even rule, so a rounded rectangle within the outer one becomes a
    // hole.
    QPainterPath shade;
    shade.addRect(rect());
    for (const FeatureCallout& callout : std::as_const(m_callouts))
        shade.addRoundedRect(spotlightOn(callout), Metrics::panelRadius, Metrics::panelRadius);
    painter.fillPath(shade, Colors::black80.resolved());

    painter.setFont(Fonts::semibold(13));
    int number = 0;
    for (const FeatureCallout& callout : std::as_const(m_callouts)) {
        const QRect badge = badgeBeside(spotlightOn(callout));
        painter.setPen(Qt::NoPen);
        painter.setBrush(Qt::white);
        painter.drawEllipse(badge);
        painter.setPen(Qt::black);
        painter.drawText(badge, Qt::AlignCenter, QString::number(++number));
    }
}

void ReaderFeaturesOverlayViewController::setReaderAccessibilityHidden(bool hidden)
{
    for (QWidget* covered : std::as_const(m_covered)) {
        // A covered widget may have been deleted since the overlay opened, which leaves its
        // pointer null.
        if (covered)
            setAccessibilityHidden(covered, hidden);
    }
}

void ReaderFeaturesOverlayViewController::dismiss()
{
    // The reader is given back to screen readers before it gets the focus. Deletion waits for the
    // event loop, because this runs from within a signal of the close button or an event handler
    // of the overlay.
    setReaderAccessibilityHidden(false);
    parentWidget()->setFocus();
    hide();
    deleteLater();
}
