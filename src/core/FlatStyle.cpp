/*
 * Draws menus, the menu bar, tooltips, push buttons and scroll bars in a flat look, and leaves the
 * rest to Fusion. Each drawing or measuring override picks out the elements it handles and passes
 * the others to `QProxyStyle`. Measures and drawing depend on each other: `sizeFromContents`
 * reserves the columns and padding that the helpers draw into, and `subControlRect` places the
 * thumb that `drawComplexControl` paints. Colours from `Colors` are resolved at each paint, so
 * they follow the appearance.
 */
#include "core/FlatStyle.h"

#include "core/Colors.h"

#include <QMenuBar>
#include <QPainter>
#include <QStyleOption>

namespace {

// The page script draws the reader's bar to the same measures.
constexpr int scrollBarExtent = 12;
// Keeps the thumb from shrinking to a sliver when the content is very long.
constexpr int shortestThumb = 40;
// Kept free on every side: the 12 wide bar shows a thumb 6 wide, or 8 while it is in use.
constexpr int thumbInset = 3;
constexpr auto thumbColor = DynamicColor::opaque(0x8A8A8A);

constexpr int cornerRadius = 4;
constexpr int menuPadding = 4;
// A minimum, which a large font can exceed.
constexpr int rowHeight = 28;
// Leaves 4 pixels above and 4 below the one-pixel line.
constexpr int separatorHeight = 9;
constexpr int markColumn = 28; ///< On either side of a row's text: for its check, and for its arrow.
constexpr int shortcutGap = 32;
constexpr int iconSide = 16;
// The total for both sides: a centred title gets 8 left and right, and 5 above and below.
constexpr QSize menuTitlePadding(16, 10);
constexpr int toolTipPadding = 5;

void fillRounded(QPainter& painter, const QRectF& box, qreal radius, const QColor& fill,
                 const QPen& border = Qt::NoPen)
{
    // Saved and restored, so callers keep their own pen, brush and render hints.
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(border);
    painter.setBrush(fill);
    painter.drawRoundedRect(box, radius, radius);
    painter.restore();
}

void drawPanel(QPainter& painter, const QRect& box)
{
    // The whole box is filled with the frame's colour, then all but a one-pixel rim is covered
    // with the surface.
    painter.fillRect(box, Colors::PaletteInfoButtonHover.resolved());
    painter.fillRect(box.adjusted(1, 1, -1, -1), Colors::PaletteAllOnes.resolved());
}

void drawButton(QPainter& painter, const QStyleOption& option)
{
    const bool isEnabled = option.state & QStyle::State_Enabled;
    // A checked button looks the same as a pressed one.
    const bool isDown = option.state.testAnyFlags(QStyle::State_Sunken | QStyle::State_On);
    const bool isHovered = isEnabled && option.state & QStyle::State_MouseOver;
    // Pressed wins over hovered, and a disabled button shows no hover.
    const DynamicColor fill = isDown ? Colors::cloud4 : isHovered ? Colors::cloud3 : Colors::PaletteAllOnes;
    const auto* button = qstyleoption_cast<const QStyleOptionButton*>(&option);
    const bool isDefault = isEnabled && button && button->features & QStyleOptionButton::DefaultButton;
    const QPen border = isDefault ? QPen(Colors::PaletteBrandPrimary.resolved(), 2)
                                  : QPen((isEnabled ? Colors::controlBorder : Colors::separator).resolved());
    // A pen is centred on its path, so the box shrinks by half the pen's width: 0.5 for a plain
    // border, 1 for the default button's. The stroke then stays inside `option.rect`.
    fillRounded(painter, QRectF(option.rect) - (QMarginsF() + border.widthF() / 2), cornerRadius, fill,
                border);
}

/// A line through `points`, counted from the middle of `box`, in the pen's colour.
void drawMark(QPainter& painter, const QRect& box, const QPolygonF& points)
{
    // Only the colour of the current pen is kept, so callers must set it first. The new pen stays
    // on the painter.
    painter.setPen(QPen(painter.pen().color(), 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    // `QRectF` gives the true middle, 14 for a width of 28, where `QRect` would give 13.
    painter.drawPolyline(points.translated(QRectF(box).center()));
}

void drawMenuRowContent(QPainter& painter, const QStyleOptionMenuItem& row, bool isCurrent)
{
    // Mirrored for right-to-left text: the leading column is then on the right.
    const auto column = [&](Qt::Alignment side) {
        return QStyle::alignedRect(row.direction, side, {markColumn, row.rect.height()}, row.rect);
    };
    // Disabled comes before current, and current before the usual colour. It must be called before
    // a text or a mark is drawn, since both use the painter's pen.
    const auto setInk = [&](DynamicColor usual) {
        const bool isEnabled = row.state & QStyle::State_Enabled;
        painter.setPen((!isEnabled  ? Colors::disabledText
                        : isCurrent ? Colors::PaletteAllOnes
                                    : usual)
                           .resolved());
    };
    // Both mark columns stay free even in a row without a check or an arrow, so the texts of all
    // rows line up.
    const auto drawText = [&](const QString& text, Qt::Alignment side) {
        painter.drawText(row.rect.adjusted(markColumn, 0, -markColumn, 0),
                         int(QStyle::visualAlignment(row.direction, side) | Qt::AlignVCenter)
                             | Qt::TextShowMnemonic | Qt::TextSingleLine,
                         text);
    };

    painter.setRenderHint(QPainter::Antialiasing);
    painter.setFont(row.font);
    setInk(Colors::PaletteBrightText);
    // A tab divides the title from the shortcut: "Open\tCtrl+O" gives "Open" here and "Ctrl+O"
    // below. Without a tab, the shortcut is empty and nothing is drawn for it.
    drawText(row.text.section('\t', 0, 0), Qt::AlignLeading);
    // The check and the icon share one column, so a checked row doesn't show its icon.
    if (row.checked) {
        drawMark(painter, column(Qt::AlignLeading), QList<QPointF>{{-4, 0}, {-1, 3}, {5, -4}});
    } else {
        row.icon.paint(&painter, QStyle::alignedRect(row.direction, Qt::AlignCenter, {iconSide, iconSide},
                                                     column(Qt::AlignLeading)));
    }

    setInk(Colors::PaletteLightText);
    drawText(row.text.section('\t', 1), Qt::AlignTrailing);
    if (row.menuItemType == QStyleOptionMenuItem::SubMenu) {
        // The arrow points the way the text runs: its tip is at x 2 for left-to-right and at -2
        // for right-to-left.
        const qreal tip = row.direction == Qt::RightToLeft ? -2 : 2;
        drawMark(painter, column(Qt::AlignTrailing), QList<QPointF>{{-tip, -4}, {tip, 0}, {-tip, 4}});
    }
}

void drawMenuRow(QPainter& painter, const QStyleOptionMenuItem& row)
{
    if (row.menuItemType == QStyleOptionMenuItem::Separator) {
        painter.fillRect(row.rect.x(), row.rect.center().y(), row.rect.width(), 1,
                         Colors::separator.resolved());
        return;
    }
    // `testFlags` asks for both flags, so a disabled row isn't highlighted when selected and its
    // text keeps the disabled colour.
    const bool isCurrent = row.state.testFlags(QStyle::State_Selected | QStyle::State_Enabled);
    painter.fillRect(row.rect, Colors::PaletteAllOnes.resolved()); // a combo box's list has no panel
    // Drawn over the square fill, so the corners outside the rounding show the surface colour.
    if (isCurrent)
        fillRounded(painter, row.rect, cornerRadius, Colors::PaletteHoverBackgroundColor);
    // The content changes the font, the pen and a render hint, which must not leak into what is
    // painted next.
    painter.save();
    drawMenuRowContent(painter, row, isCurrent);
    painter.restore();
}

void drawMenuTitle(QPainter& painter, const QStyleOptionMenuItem& title, bool isByKeyboard)
{
    const bool isCurrent = title.state & QStyle::State_Selected;
    // The same brush as for the bar's empty area, so titles and bar look like one surface.
    painter.fillRect(title.rect, title.palette.window());
    if (isCurrent)
        fillRounded(painter, title.rect.adjusted(0, 1, 0, -1), cornerRadius,
                    Colors::PaletteHoverBackgroundColor);
    painter.setPen((isCurrent ? Colors::PaletteAllOnes : Colors::PaletteBrightText).resolved());
    // Either flag takes the ampersand out of "&File"; the F is underlined only when the bar has
    // the keyboard focus.
    painter.drawText(title.rect,
                     int(Qt::AlignCenter) | (isByKeyboard ? Qt::TextShowMnemonic : Qt::TextHideMnemonic),
                     title.text);
}

/// The mark of the button that holds the titles for which the menu bar has no room.
void drawMoreTitles(QPainter& painter, const QStyleOption& option)
{
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Colors::PaletteBrightText.resolved());
    const qreal tip = option.direction == Qt::RightToLeft ? -2 : 2;
    // Two arrowheads side by side, spanning x from -5 to -1 and from 1 to 5.
    for (const qreal x : {-3.0, 3.0})
        drawMark(painter, option.rect, QList<QPointF>{{x - tip, -4}, {x + tip, 0}, {x - tip, 4}});
    painter.restore();
}

} // namespace

FlatStyle::FlatStyle() : QProxyStyle("Fusion") {}

void FlatStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                              const QWidget* widget) const
{
    switch (element) {
    case PE_PanelMenu:
    case PE_PanelTipLabel:
        return drawPanel(*painter, option->rect);
    case PE_PanelButtonCommand:
        return drawButton(*painter, *option);
    // Nothing to draw: `drawPanel` has already given the menu its frame, and the corner between
    // two scroll bars stays plain.
    case PE_FrameMenu:
    case PE_PanelScrollAreaCorner:
        return;
    default:
        QProxyStyle::drawPrimitive(element, option, painter, widget);
    }
}

void FlatStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                            const QWidget* widget) const
{
    // Null when the option is of another type; such an element goes to the base style, unless one
    // of the later branches takes it.
    const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    if (element == CE_MenuItem && item)
        drawMenuRow(*painter, *item);
    else if (element == CE_MenuBarItem && item)
        drawMenuTitle(*painter, *item, widget && widget->hasFocus()); // the title's own state has it on hover
    else if (element == CE_MenuBarEmptyArea)
        painter->fillRect(option->rect, option->palette.window());
    else if (element == CE_ToolButtonLabel && widget && qobject_cast<QMenuBar*>(widget->parentWidget()))
        drawMoreTitles(*painter, *option);
    else
        QProxyStyle::drawControl(element, option, painter, widget);
}

void FlatStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
                                   QPainter* painter, const QWidget* widget) const
{
    const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option);
    if (control != CC_ScrollBar || !bar)
        return QProxyStyle::drawComplexControl(control, option, painter, widget);
    // With nothing to scroll, the bar stays blank. Otherwise the thumb is all that is drawn,
    // without groove or arrows.
    if (bar->minimum == bar->maximum)
        return;

    const bool isInUse = bar->state.testAnyFlags(State_MouseOver | State_Sunken);
    // One pixel less on each side makes the thumb two pixels thicker under the pointer or while
    // dragged.
    const int inset = isInUse ? thumbInset - 1 : thumbInset;
    const QRect thumb = subControlRect(control, option, SC_ScrollBarSlider, widget);
    // The radius is half the thumb's thickness, 6 - 3 = 3 at rest and 6 - 2 = 4 in use, so its
    // ends are fully round.
    fillRounded(*painter, thumb.adjusted(inset, inset, -inset, -inset), scrollBarExtent / 2.0 - inset,
                thumbColor);
}

QRect FlatStyle::subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                                const QWidget* widget) const
{
    const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option);
    if (control != CC_ScrollBar || !bar)
        return QProxyStyle::subControlRect(control, option, part, widget);

    // Laid out as a longer bar, whose arrow buttons fall beyond the ends of this one.
    const QPoint button =
        bar->orientation == Qt::Horizontal ? QPoint(scrollBarExtent, 0) : QPoint(0, scrollBarExtent);
    QStyleOptionSlider longer = *bar;
    // Only the far corner moves. A vertical bar 200 high is laid out as 224, with a 12 high button
    // at each end; moving the result back by 12 leaves the groove exactly over the real 200.
    longer.rect.setBottomRight(bar->rect.bottomRight() + 2 * button);
    return QProxyStyle::subControlRect(control, &longer, part, widget).translated(-button);
}

QSize FlatStyle::sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                                  const QWidget* widget) const
{
    // An empty title gets none of this padding.
    if (type == CT_MenuBarItem && !contents.isEmpty())
        return contents + menuTitlePadding;
    // A plain row with contents 100 wide becomes 156 wide, or 188 with a shortcut. It is 28 high
    // until the font's height passes 20.
    const auto* row = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    if (type != CT_MenuItem || !row)
        return QProxyStyle::sizeFromContents(type, option, contents, widget);
    // Only the height matters here, as the menu stretches its rows to the widest one.
    if (row->menuItemType == QStyleOptionMenuItem::Separator)
        return {markColumn, separatorHeight};
    // The menu itself adds the width of its longest shortcut.
    return {contents.width() + 2 * markColumn + (row->text.contains('\t') ? shortcutGap : 0),
            std::max(rowHeight, row->fontMetrics.height() + 2 * menuPadding)};
}

int FlatStyle::pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const
{
    switch (metric) {
    case PM_ScrollBarExtent:
        return scrollBarExtent;
    case PM_ScrollBarSliderMin:
        return shortestThumb;
    case PM_MenuHMargin:
    case PM_MenuVMargin:
        // The extra pixel is for the frame that `drawPanel` paints inside the menu's own area.
        return menuPadding + 1;
    case PM_MenuBarItemSpacing:
    case PM_SubMenuOverlap:
        // Titles need no spacing, since `menuTitlePadding` already keeps their texts apart.
        return 0;
    case PM_ToolTipLabelFrameWidth:
        return toolTipPadding;
    default:
        return QProxyStyle::pixelMetric(metric, option, widget);
    }
}

int FlatStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                         QStyleHintReturn* details) const
{
    switch (hint) {
    case SH_DialogButtonBox_ButtonsHaveIcons:
    case SH_EtchDisabledText:
        return false;
    case SH_Menu_Scrollable: // a long table of contents would otherwise fill the screen with columns
        return true;
    default:
        return QProxyStyle::styleHint(hint, option, widget, details);
    }
}
