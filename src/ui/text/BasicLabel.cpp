/*
 * Shows plain text in one of three ways. A TextBlock lays out formatted runs and limited lines,
 * the style draws text that runs against the layout's direction, and QLabel does the rest.
 * Measuring and painting share one cached block, which is replaced when text, font, width or line
 * limit no longer suit it.
 */
#include "ui/text/BasicLabel.h"

#include "core/Colors.h"
#include "platform/Appearance.h"
#include "ui/support/CountedClick.h"
#include "ui/support/PlainText.h"
#include "ui/support/TextBlock.h"

#include <QPainter>
#include <QStyle>

BasicLabel::BasicLabel(QWidget* parent) : BasicLabel(QString(), parent) {}

BasicLabel::BasicLabel(const QString& text, QWidget* parent) : QLabel(parent)
{
    setTextFormat(Qt::PlainText);
    setForegroundRole(QPalette::WindowText); // else it changes inside a scroll area, and the colour is lost
    setText(text);
    showToolTipAsPlainText(this);
}

BasicLabel::BasicLabel(const QString& text, const QFont& font, DynamicColor color, QWidget* parent)
    : BasicLabel(text, parent)
{
    setFont(font);
    setTextColor(color);
}

BasicLabel::~BasicLabel() = default;

// Subscribes only for the first colour. The callback reads m_textColor, so that one subscription
// serves later colours too, and these need only be applied.
void BasicLabel::setTextColor(DynamicColor color)
{
    const bool isFollowingTheme = std::exchange(m_textColor, color).has_value();
    if (isFollowingTheme)
        applyTextColor();
    else
        Appearance::shared().dark.subscribe(this, [this](bool) { applyTextColor(); });
}

void BasicLabel::applyTextColor()
{
    QPalette colors = palette();
    colors.setColor(foregroundRole(), *m_textColor);
    // Must follow the line above, which sets the colour for all groups, the disabled one included.
    colors.setColor(QPalette::Disabled, foregroundRole(), Colors::disabledText);
    setPalette(colors);
}

void BasicLabel::setSurface(const Surface& surface)
{
    m_surface = surface;
    update();
}

void BasicLabel::setMaxLines(int lines)
{
    m_maxLines = lines;
    // QLabel reports a height for its width only while word wrap is on. A single line has no need
    // of that.
    setWordWrap(lines != 1);
}

void BasicLabel::setAttributedText(const AttributedText& text)
{
    // hasRuns compares these with text(), so setting other words puts them out of use without
    // clearing them.
    m_runs = text;
    setText(text.text());
    setWordWrap(m_maxLines != 1);
}

void BasicLabel::makePressable()
{
    // A second connection would send `pressed` twice for a click.
    if (m_click)
        return;
    m_click = new CountedClick(this);
    connect(m_click, &CountedClick::clicked, this, &BasicLabel::takeAction);
}

// The reference holds only until the next call, which may replace the block. Margins come off
// first: 200 wide with 8 on each side leaves 184 for the text.
const TextBlock& BasicLabel::textBlock(int width, int lines) const
{
    const QMargins margins = contentsMargins();
    const int room = width - margins.left() - margins.right();
    const AttributedText content = hasRuns() ? m_runs : AttributedText(text());
    if (!m_block || !m_block->isFor(content, font(), room, lines))
        m_block = std::make_unique<TextBlock>(content, font(), room, lines);
    return *m_block;
}

QSize BasicLabel::sizeHint() const
{
    if (!laysOutItself())
        return QLabel::sizeHint();
    // Without a maximum width of its own, the label asks for the room its text takes unwrapped.
    return textBlock(std::min(maximumWidth(), TextBlock::anyWidth), m_maxLines)
        .size()
        .grownBy(contentsMargins());
}

QSize BasicLabel::minimumSizeHint() const
{
    if (!laysOutItself())
        return QLabel::minimumSizeHint();
    // No width is demanded, so a layout may squeeze the label and leave the text to be elided.
    return QSize(0, fontMetrics().height()).grownBy(contentsMargins());
}

int BasicLabel::heightForWidth(int width) const
{
    if (!laysOutItself())
        return QLabel::heightForWidth(width);
    return textBlock(width, m_maxLines).size().grownBy(contentsMargins()).height();
}

bool BasicLabel::event(QEvent* event)
{
    if (event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut)
        emit focusChange(event->type() == QEvent::FocusIn);
    return QLabel::event(event);
}

void BasicLabel::paintEvent(QPaintEvent* event)
{
    QPainter painter(this);
    m_surface.paint(painter, rect());
    // TextBlock::draw aligns by the painter's direction, so it has to be the label's.
    painter.setLayoutDirection(layoutDirection());
    if (laysOutItself()) {
        // Painting goes by visibleLines, which a subclass may override, while the size functions
        // lay out with m_maxLines.
        textBlock(width(), visibleLines())
            .draw(painter, contentsRect(), palette().color(foregroundRole()), alignment());
    } else if (runsAgainstLayout()) {
        paintOnLayoutSide(painter);
    } else {
        // The base class opens its own painter, and a widget can have only one active at a time.
        painter.end();
        QLabel::paintEvent(event);
    }
}

bool BasicLabel::runsAgainstLayout() const
{
    // Only the base class can paint a selection.
    return !text().isEmpty() && text().isRightToLeft() != isRightToLeft()
           && !textInteractionFlags().testFlag(Qt::TextSelectableByMouse);
}

/// The base class aligns by the text's direction, which would part a label from the controls beside it.
void BasicLabel::paintOnLayoutSide(QPainter& painter) const
{
    // visualAlignment gives an absolute side, so forcing the text's direction doesn't swap it
    // again. Arabic in a left-to-right window thus stands at the left but still reads from the
    // right.
    const int flags = QStyle::visualAlignment(layoutDirection(), alignment()).toInt()
                      | (text().isRightToLeft() ? Qt::TextForceRightToLeft : Qt::TextForceLeftToRight)
                      | (wordWrap() ? Qt::TextWordWrap : 0) | (buddy() ? Qt::TextHideMnemonic : 0);
    style()->drawItemText(&painter, contentsRect() - (QMargins() + margin()), flags, palette(), isEnabled(),
                          text(), foregroundRole());
}
