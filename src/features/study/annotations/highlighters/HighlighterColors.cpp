/*
 * Maps highlighter colours to QColors and translated names, and paints the round swatch in them.
 * The names are stored untranslated and looked up through namesOf, which has an answer for values
 * outside the enum as well. Swatch::paint draws into a box of any painter, and
 * highlighterSwatchImage runs the same painting into a pixmap.
 */
#include "features/study/annotations/highlighters/HighlighterColors.h"

#include "core/HexColor.h"
#include "ui/support/Icons.h"

#include <QGuiApplication>
#include <QPainter>
#include <QStyle>

namespace {

constexpr QSize sharingIconSize(17, 12);

// QT_TRANSLATE_NOOP marks the strings for translation but leaves them as they are, so the table
// can be constexpr; colorName and defaultHighlighterName translate when called.
struct Names
{
    const char* color;
    const char* highlighter;
};

/// In the order of `LXHighlighterColorEnum`.
constexpr Names names[] = {
    {QT_TRANSLATE_NOOP("Highlighter", "Pink"), QT_TRANSLATE_NOOP("Highlighter", "Peachy Pink")},
    {QT_TRANSLATE_NOOP("Highlighter", "Yellow"), QT_TRANSLATE_NOOP("Highlighter", "Mellow Yellow")},
    {QT_TRANSLATE_NOOP("Highlighter", "Green"), QT_TRANSLATE_NOOP("Highlighter", "Groovy Green")},
    {QT_TRANSLATE_NOOP("Highlighter", "Blue"), QT_TRANSLATE_NOOP("Highlighter", "Baby Blue")},
    {QT_TRANSLATE_NOOP("Highlighter", "Purple"), QT_TRANSLATE_NOOP("Highlighter", "Playful Purple")},
    {QT_TRANSLATE_NOOP("Highlighter", "Red"), QT_TRANSLATE_NOOP("Highlighter", "Rad Red")},
    {QT_TRANSLATE_NOOP("Highlighter", "Orange"), QT_TRANSLATE_NOOP("Highlighter", "Outrageous Orange")},
    {QT_TRANSLATE_NOOP("Highlighter", "Teal"), QT_TRANSLATE_NOOP("Highlighter", "Tenacious Teal")},
    {QT_TRANSLATE_NOOP("Highlighter", "Dark Blue"), QT_TRANSLATE_NOOP("Highlighter", "Brave Blue")},
    {QT_TRANSLATE_NOOP("Highlighter", "Brown"), QT_TRANSLATE_NOOP("Highlighter", "Handsome Hazel")},
};
static_assert(std::size(names) == size_t(LXHighlighterColorEnum::Count));
constexpr Names unknownNames{names[0].color, QT_TRANSLATE_NOOP("Highlighter", "Need Clarification")};

const Names& namesOf(LXHighlighterColorEnum color)
{
    // The cast would turn a negative value into a huge one, so a single comparison catches both
    // ends of the range. Count itself also gets unknownNames.
    return size_t(color) < std::size(names) ? names[size_t(color)] : unknownNames;
}

} // namespace

QColor lightColor(LXHighlighterColorEnum color)
{
    return colorFromHex(hexColor(color));
}

QColor darkColor(LXHighlighterColorEnum color)
{
    return colorFromHex(darkHexColor(color));
}

QString colorName(LXHighlighterColorEnum color)
{
    return QCoreApplication::translate("Highlighter", namesOf(color).color);
}

QString colorName(const QString& hex)
{
    for (size_t index = 0; index < std::size(names); ++index) {
        // Compares the text exactly, so the same colour in another letter case falls through to
        // yellow.
        if (const auto color = LXHighlighterColorEnum(index); hexColor(color) == hex)
            return colorName(color);
    }
    return colorName(LXHighlighterColorEnum::Yellow);
}

QString defaultHighlighterName(LXHighlighterColorEnum color)
{
    return QCoreApplication::translate("Highlighter", namesOf(color).highlighter);
}

QString describeHighlighter(LXHighlighterColorEnum color, bool isShared, const QString& label)
{
    const QString visibility = isShared ? QCoreApplication::translate("Highlighter", "Public") : QString();
    // arg with three strings fills the places in one pass, so a label that contains “%1” stays as
    // it was written.
    return QCoreApplication::translate("Highlighter", "%1 %2 Highlighter %3")
        .arg(colorName(color), visibility, label);
}

QString describeHighlighter(const LXHighlighter& highlighter)
{
    return describeHighlighter(highlighter.getColor(), highlighter.isShared(), highlighter.getLabel());
}

Swatch Swatch::of(const LXHighlighter& highlighter)
{
    return {.color = highlighter.getColor(),
            .isShared = highlighter.isShared() || highlighter.isSubscribed()};
}

void Swatch::paint(QPainter& painter, const QRect& box) const
{
    const auto inset = [&box](qreal by) { return QRectF(box).adjusted(by, by, -by, -by); };
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    if (isSelected) {
        // The ring covers 0 to 1.5 from the edge of the box, and the disc's rim, one wide around
        // 3.5, covers 3 to 4, which leaves a gap of 1.5. On a dark background the ring takes the
        // lighter colour to stand out.
        painter.setPen(QPen(isDarkAppearance() ? lightColor(color) : darkColor(color), 1.5));
        painter.setBrush(Qt::NoBrush);
        painter.drawEllipse(inset(0.75));
    }
    painter.setPen(darkColor(color));
    painter.setBrush(lightColor(color));
    painter.drawEllipse(inset(3.5));
    if (isShared) {
        // The disc is light in both appearances.
        paintIcon(painter, QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, sharingIconSize, box),
                  "sharing_icon", Colors::PaletteSharedHighlight.light());
    }
    painter.restore();
}

QPixmap highlighterSwatchImage(const LXHighlighter& highlighter, int side)
{
    const qreal ratio = qApp->devicePixelRatio();
    // At a ratio of 2, a side of 20 gives 40 by 40 pixels. With the ratio set before the painter
    // starts, paint still works in a box of 20 by 20.
    QPixmap image(QSize(side, side) * ratio);
    image.setDevicePixelRatio(ratio);
    // A new pixmap has undefined contents, so the area around the disc must be cleared.
    image.fill(Qt::transparent);
    QPainter painter(&image);
    Swatch::of(highlighter).paint(painter, {0, 0, side, side});
    return image;
}
