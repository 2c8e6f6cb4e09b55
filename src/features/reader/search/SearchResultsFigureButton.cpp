/*
 * Lays out and paints a figure row: a thumbnail in a fixed box at the leading side, the title and
 * caption in a column beside it, and the page label in what the column leaves free. Height and
 * painting derive from the same helpers, captionTop() and columnWidth(), so a change to the layout
 * belongs there, or the text will no longer fit the height that was reported.
 */
#include "features/reader/search/SearchResultsFigureButton.h"

#include "core/Colors.h"
#include "ui/images/ImageHelpers.h"
#include "ui/support/Spacing.h"

#include <QPainter>
#include <QStyle>

namespace {

constexpr QRect thumbnailBox(0, 15, 70, 65);
constexpr int columnStart = 87;
constexpr int columnTop = 11;
constexpr int bottomMargin = 12;

} // namespace

SearchResultsFigureButton::SearchResultsFigureButton(QWidget* parent) : PageRowButton(parent) {}

void SearchResultsFigureButton::layoutFigureImage(const QPixmap& image)
{
    // Scaled in device pixels to stay sharp: at a ratio of 2 the box is 140 by 130, so a 400 by
    // 200 image becomes 140 by 70 and is drawn as 70 by 35, centred in the box. A null image is
    // kept as it is.
    m_thumbnail = image.isNull() ? image
                                 : image.scaled(thumbnailBox.size() * devicePixelRatio(), Qt::KeepAspectRatio,
                                                Qt::SmoothTransformation);
    m_thumbnail.setDevicePixelRatio(devicePixelRatio());
    m_thumbnail = roundedImage(m_thumbnail, 4);
    update();
}

void SearchResultsFigureButton::setCaption(const AttributedText& caption, int maxLines)
{
    m_caption = caption;
    m_maxCaptionLines = maxLines;
    setAccessibleDescription(caption.text());
    // The caption can change the height of the row, which the thumbnail cannot, as its box is
    // fixed.
    updateGeometry();
    update();
}

int SearchResultsFigureButton::columnWidth(int rowWidth) const
{
    return rowWidth - columnStart - pageLabelWidth(rowWidth);
}

int SearchResultsFigureButton::captionTop(int rowWidth) const
{
    return columnTop + (text().isEmpty() ? 0 : titleBlock(columnWidth(rowWidth)).height() + Spacing::small);
}

int SearchResultsFigureButton::contentBottom(int rowWidth) const
{
    const TextBlock caption(m_caption, font(), columnWidth(rowWidth), m_maxCaptionLines);
    // Without a caption, the gap that captionTop() put under the title is taken back.
    const int textBottom = captionTop(rowWidth) + (m_caption.isEmpty() ? -Spacing::small : caption.height());
    // QRect::bottom() is the last row inside, 79 here, hence the 1. The content thus ends at 80 or
    // lower, and the row is at least 92 high.
    return std::max(textBottom, thumbnailBox.bottom() + 1);
}

int SearchResultsFigureButton::heightForWidth(int width) const
{
    return contentBottom(width) + bottomMargin;
}

void SearchResultsFigureButton::paintContent(QPainter& painter)
{
    const QRect frame = mirrored(thumbnailBox);
    painter.drawPixmap(QStyle::alignedRect(layoutDirection(), Qt::AlignCenter,
                                           m_thumbnail.deviceIndependentSize().toSize(), frame),
                       m_thumbnail);
    Surface{.borderColor = Colors::separator, .borderWidth = 1, .cornerRadius = 4}.paint(painter, frame);

    const int column = columnWidth(width());
    const auto below = [&](int top) { return mirrored({columnStart, top, column, height() - top}); };
    titleBlock(column).draw(painter, below(columnTop), currentTextColor(), Qt::AlignLeading | Qt::AlignTop);
    TextBlock(m_caption, font(), column, m_maxCaptionLines)
        .draw(painter, below(captionTop(width())), Colors::PaletteNormalText,
              Qt::AlignLeading | Qt::AlignTop);
    paintPageLabel(painter, columnTop);
}
