/*
 * Lays an image and a title out as one group, measured and painted from the same
 * `contentInsets()`, `imageSpace()` and `titleBlock()`. A subclass that overrides the insets or
 * the title font therefore changes size and drawing together. Positions are worked out from left
 * to right and mirrored only when painted. Without text, size hint and painting fall back to the
 * base class.
 */
#include "ui/buttons/ButtonWithImageSpace.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Spacing.h"
#include "ui/support/TextBlock.h"

#include <QPainter>
#include <QStyle>

ButtonWithImageSpace::ButtonWithImageSpace(QWidget* parent) : ButtonWithImageSpace({}, {}, parent) {}

ButtonWithImageSpace::ButtonWithImageSpace(const QString& title, const QString& imageName, QWidget* parent)
    : BasicButton(title, Look::Plain, parent)
{
    setImage(imageName);
    setMouseOverTextColor(Colors::PaletteBrandPrimary);
    setMouseOverBackgroundColor(Colors::ThemeColor1A);
}

void ButtonWithImageSpace::setTrailing(bool trailing)
{
    m_trailing = trailing;
    update();
}

void ButtonWithImageSpace::setImageHugsTitle(bool hugs)
{
    m_imageHugsTitle = hugs;
    update();
}

void ButtonWithImageSpace::setImageSpacing(int spacing)
{
    m_imageSpacing = spacing;
    updateGeometry();
    update();
}

void ButtonWithImageSpace::setMaxRows(int rows)
{
    m_maxRows = rows;
    // Only a single row has a height that does not depend on the width; 0, for no limit, can wrap
    // too.
    setHeightFollowsWidth(rows != 1);
    updateGeometry();
    update();
}

void ButtonWithImageSpace::setSelected(bool selected)
{
    m_selected = selected;
    setAccessibleSelected(this, selected);
    update();
}

QMargins ButtonWithImageSpace::contentInsets() const
{
    return {horizontalPadding(), 0, horizontalPadding(), 0};
}

int ButtonWithImageSpace::imageSpace() const
{
    // A 16 wide image with the spacing of 12 takes 28; without an image the spacing goes too.
    return icon().isNull() ? 0 : iconSize().width() + m_imageSpacing;
}

int ButtonWithImageSpace::widthAroundTitle() const
{
    return contentInsets().left() + imageSpace() + contentInsets().right();
}

TextBlock ButtonWithImageSpace::titleBlock(int width, int rows) const
{
    return {title(), titleFont(), width - widthAroundTitle(), rows};
}

int ButtonWithImageSpace::titleHeight(int rows) const
{
    return titleBlock(width(), rows).height();
}

QSize ButtonWithImageSpace::sizeHint() const
{
    if (text().isEmpty())
        return BasicButton::sizeHint();
    return {widthAroundTitle() + titleBlock(TextBlock::anyWidth, m_maxRows).width(),
            heightForWidth(TextBlock::anyWidth)};
}

QSize ButtonWithImageSpace::minimumSizeHint() const
{
    return {widthAroundTitle(), heightForWidth(TextBlock::anyWidth)};
}

int ButtonWithImageSpace::heightForWidth(int width) const
{
    return std::max(BasicButton::sizeHint().height(), titleBlock(width, m_maxRows).height() + Spacing::small);
}

void ButtonWithImageSpace::paintContent(QPainter& painter)
{
    if (text().isEmpty())
        return BasicButton::paintContent(painter);

    const TextBlock block = titleBlock(width(), m_maxRows);
    const bool isCentered = contentAlignment() == Qt::AlignHCenter;
    const QRect inside = rect().marginsRemoved(contentInsets());
    // The group is placed left to right whatever the layout direction, because `mirrored()` turns
    // the boxes below; using the real direction here would turn them twice.
    const QRect group = QStyle::alignedRect(Qt::LeftToRight, contentAlignment(),
                                            {imageSpace() + block.width(), height()}, inside);
    // The title gives up the image's share on the image's side: of a group 100 wide with 28 for
    // the image, it gets 72.
    const QRect titleBox =
        m_trailing ? group.adjusted(0, 0, -imageSpace(), 0) : group.adjusted(imageSpace(), 0, 0, 0);
    const QRect imageBox =
        QStyle::alignedRect(Qt::LeftToRight, (m_trailing ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignVCenter,
                            iconSize(), m_imageHugsTitle ? group : inside);

    paintImage(painter, mirrored(imageBox));
    // Rows of unequal length are centred only without an image; beside one they all start at the
    // same edge.
    block.draw(painter, mirrored(titleBox), currentTextColor(),
               Qt::AlignVCenter | (isCentered && icon().isNull() ? Qt::AlignHCenter : Qt::AlignLeading));
}
