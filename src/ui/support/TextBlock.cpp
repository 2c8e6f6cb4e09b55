/*
 * Wraps a text with QTextLayout, measures it and shortens it to an ellipsis where it doesn't fit.
 * The constructor does all the layout: a first pass shows whether text is left over, and if so the
 * last line is cut and everything is laid out again. From then on the block stays as it is, so
 * sizes and drawing read the same finished lines.
 */
#include "ui/support/TextBlock.h"

#include <QPainter>
#include <QStyle>
#include <QtMath>

namespace {

constexpr QChar ellipsis = u'…';

QTextOption wrapping(QTextOption::WrapMode mode)
{
    QTextOption option(Qt::AlignLeft | Qt::AlignAbsolute);
    option.setWrapMode(mode);
    option.setTextDirection(Qt::LayoutDirectionAuto); // the text's own, which need not be the interface's
    return option;
}

} // namespace

TextBlock::TextBlock(const AttributedText& text, const QFont& font, int width, int maxLines)
    : m_text(text.text()), m_formats(text.formats()), m_widthAllowed(width), m_linesAllowed(maxLines),
      m_layout(text.text().left(longestText).replace('\n', QChar::LineSeparator), font)
{
    // Only the layout uses the raised width; m_widthAllowed keeps the one asked for, which isFor
    // compares.
    width = std::max(width, 1);
    m_layout.setCacheEnabled(true);
    m_layout.setFormats(m_formats);
    if (text.text().size() > longestText)
        cutAfter(m_layout.text());
    layOut(width, maxLines);

    const QTextLine last = m_layout.lineAt(lineCount() - 1);
    if (last.textStart() + last.textLength() < m_layout.text().size()) {
        elideLastLine(width, maxLines);
        layOut(width, maxLines);
    }
}

// A block laid out for 100 whose widest line is 80 also serves for 90. For 200 it serves only with
// a single line, since a word of a second line might move up. A cut block serves its own width
// alone, as more or less of the text might fit in another.
bool TextBlock::isFor(const AttributedText& text, const QFont& font, int width, int maxLines) const
{
    // Lines that fit break where they did, and a single one has room in any greater width too.
    const bool breaksAlike =
        width == m_widthAllowed
        || (!m_isCut && m_size.width() <= width && (width < m_widthAllowed || lineCount() == 1));
    return breaksAlike && maxLines == m_linesAllowed && text.text() == m_text && font == m_layout.font()
           && text.formats() == m_formats;
}

void TextBlock::layOut(int width, int maxLines)
{
    qreal widest = 0;
    int top = 0;
    m_layout.setTextOption(wrapping(QTextOption::WrapAtWordBoundaryOrAnywhere));
    m_layout.beginLayout();
    while (maxLines <= anyLines || lineCount() < maxLines) {
        QTextLine line = m_layout.createLine();
        if (!line.isValid())
            break;
        // The last line allowed is filled to its end, whether or not a word ends there.
        if (lineCount() == maxLines)
            m_layout.setTextOption(wrapping(QTextOption::WrapAnywhere));
        line.setLineWidth(width);
        line.setPosition(QPointF(0, top));
        top += qCeil(line.height());
        // The natural width leaves out the unused room, so the size fits the text even when the
        // width allowed is huge.
        widest = std::max(widest, line.naturalTextWidth());
    }
    m_layout.endLayout();
    m_size = {qCeil(widest), top};
}

// Runs only when text is left over, which takes a line limit, so maxLines is at least 1 here.
void TextBlock::elideLastLine(int width, int maxLines)
{
    const int ellipsisWidth = qCeil(QFontMetricsF(m_layout.font()).horizontalAdvance(ellipsis)) + 1;
    m_layout.setTextOption(wrapping(QTextOption::WrapAtWordBoundaryOrAnywhere));
    m_layout.beginLayout();
    // These lines must break as in layOut, so that the last one starts at the same character.
    for (int line = 1; line < maxLines; ++line)
        m_layout.createLine().setLineWidth(width);
    m_layout.setTextOption(wrapping(QTextOption::WrapAnywhere));
    QTextLine last = m_layout.createLine();
    last.setLineWidth(std::max(width - ellipsisWidth, 0));
    m_layout.endLayout();

    QString kept = m_layout.text().left(last.textStart() + last.textLength());
    // A line separator counts as a space too. Left in place, it would push the ellipsis onto a
    // line of its own.
    while (kept.size() > last.textStart() && kept.back().isSpace())
        kept.chop(1);
    cutAfter(kept);
}

void TextBlock::cutAfter(QString kept)
{
    m_isCut = true;
    // Half a surrogate pair is no character, so the first half goes as well.
    if (!kept.isEmpty() && kept.back().isHighSurrogate())
        kept.chop(1);

    // The ellipsis is in the base font, which is the one that room was left for.
    auto formats = m_layout.formats();
    // With 10 characters kept, a run from 8 of length 5 shrinks to 2, and one from 10 is dropped.
    formats.removeIf([&](const auto& range) { return range.start >= kept.size(); });
    for (auto& range : formats)
        range.length = std::min(range.length, int(kept.size()) - range.start);
    m_layout.setText(kept + ellipsis);
    m_layout.setFormats(formats);
}

void TextBlock::draw(QPainter& painter, const QRect& box, const QColor& color, Qt::Alignment alignment) const
{
    painter.setPen(color);
    // The text stands where the interface has it, and each line begins where the text's own script does.
    const QRect block = QStyle::alignedRect(painter.layoutDirection(), alignment, m_size, box);
    const auto direction = m_layout.text().isRightToLeft() ? Qt::RightToLeft : Qt::LeftToRight;
    for (int index = 0; index < lineCount(); ++index) {
        const QTextLine line = m_layout.lineAt(index);
        const QRectF ink = line.naturalTextRect();
        // The place is as high as the block, so the alignment shifts a line only sideways;
        // line.draw adds the line's own height within the block.
        const QRect place = QStyle::alignedRect(direction, alignment, {qCeil(ink.width()), height()}, block);
        line.draw(&painter, QPointF(place.left() - ink.left(), place.top()));
    }
}
