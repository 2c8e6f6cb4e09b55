#include "ui/buttons/BasicButton.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"
#include "ui/support/CountedClick.h"
#include "ui/support/FocusRing.h"
#include "ui/support/Fonts.h"
#include "ui/support/HoverTracker.h"
#include "ui/support/Icons.h"
#include "ui/support/PlainText.h"
#include "ui/support/Spacing.h"

#include <QKeyEvent>
#include <QPainter>
#include <QStyle>

namespace {

constexpr int ringOutset = 5;
constexpr qreal listEntryRadius = 4;
constexpr qreal disabledOpacity = 0.4;
constexpr qreal hoverWash = 0.08;
constexpr qreal pressedWash = 0.18;

} // namespace

BasicButton::BasicButton(QWidget* parent) : BasicButton({}, Look::Plain, parent) {}

BasicButton::BasicButton(const QString& title, QWidget* parent) : BasicButton(title, Look::Bordered, parent)
{}

BasicButton::BasicButton(const QString& title, Look look, QWidget* parent)
    : QAbstractButton(parent), m_click(new CountedClick(this, CountedClick::ThirdClick::Acts)),
      m_hover(new HoverTracker(this)), m_keys(new KeyCapture(this, KeyCapture::Activation))
{
    setTitle(title);
    setLook(look);
    setIconSize({Metrics::iconSize, Metrics::iconSize});
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    setAcceptsFirst(true);
    setAccessibleRole(this, QAccessible::NoRole);
    showToolTipAsPlainText(this);

    connect(this, &QAbstractButton::clicked, this, &BasicButton::pressed);
    connect(m_click, &CountedClick::clicked, this, &QAbstractButton::click);
    connect(m_click, &CountedClick::downChanged, this, [this](bool down) { setDown(down); });
    connect(m_keys, &KeyCapture::activationHeld, this, [this](bool held) { setDown(held); });
    connect(m_keys, &KeyCapture::released, this, &BasicButton::sendKey);
    connect(m_hover, &HoverTracker::hoverChanged, this, [this] { update(); });
    connect(m_hover, &HoverTracker::entered, this, &BasicButton::enteredTrackingArea);
    connect(m_hover, &HoverTracker::left, this, &BasicButton::leftTrackingArea);
}

BasicButton* BasicButton::withImage(const QString& imageName, const QString& toolTip, QWidget* parent)
{
    auto* button = new BasicButton(parent);
    button->setImage(imageName);
    button->setToolTip(toolTip);
    button->setFixedSize(Metrics::controlHeight, Metrics::controlHeight);
    button->setCornerRadius(FocusRingShape::round);
    button->setCircleOnMouseOver(true);
    return button;
}

template <class T>
void BasicButton::restyle(T& member, const T& value)
{
    member = value;
    update();
}

void BasicButton::setLook(Look look)
{
    m_surface = {};
    m_textColor = Colors::PaletteBrightText;
    m_imageColor = m_mouseOverBackgroundColor = m_mouseOverTextColor = std::nullopt;
    m_padding = Spacing::medium;
    switch (look) {
    case Look::Plain:
        m_padding = Spacing::small;
        break;
    case Look::Bordered:
        m_surface = {
            .background = Colors::PaletteAllOnes, .borderColor = Colors::controlBorder, .borderWidth = 1};
        break;
    case Look::Primary:
    case Look::Destructive:
        m_surface.background = look == Look::Primary ? Colors::PaletteBrandPrimary : Colors::PaletteRedError;
        m_textColor = Colors::PaletteAllOnes;
        break;
    case Look::Link:
        m_textColor = Colors::PaletteLinkText;
        m_padding = Spacing::small;
        break;
    }
    setCornerRadius(Metrics::controlRadius);
    updateGeometry();
}

QString BasicButton::title() const
{
    return unescapeMnemonics(text());
}

void BasicButton::setTitle(const QString& title)
{
    setText(escapeMnemonics(title));
}

void BasicButton::setImage(const QString& name)
{
    restyle(m_image, name);
    setIcon(name.isEmpty() ? QIcon() : namedIcon(name));
}

void BasicButton::setImage(const QString& name, int side)
{
    setImage(name);
    setIconSize({side, side});
}

void BasicButton::setContentAlignment(Qt::Alignment alignment)
{
    restyle(m_alignment, alignment & Qt::AlignHorizontal_Mask);
}

void BasicButton::setHorizontalPadding(int padding)
{
    restyle(m_padding, padding);
    updateGeometry();
}

void BasicButton::setBackgroundColor(DynamicColor color)
{
    restyle(m_surface.background, color);
}

void BasicButton::setBorder(DynamicColor color, qreal width)
{
    m_surface.borderColor = color;
    restyle(m_surface.borderWidth, width);
}

void BasicButton::setCornerRadius(qreal radius)
{
    restyle(m_surface.cornerRadius, radius);
    if (m_ringFollowsCorners)
        FocusRing::of(this).setShape(
            {.radius = std::max(8.0, radius + ringOutset), .outset = QMargins() + ringOutset});
}

void BasicButton::setTextColor(DynamicColor color)
{
    restyle(m_textColor, color);
}

void BasicButton::setImageColor(std::optional<DynamicColor> color)
{
    restyle(m_imageColor, color);
}

void BasicButton::setMouseOverBackgroundColor(std::optional<DynamicColor> color)
{
    restyle(m_mouseOverBackgroundColor, color);
}

void BasicButton::setMouseOverTextColor(std::optional<DynamicColor> color)
{
    restyle(m_mouseOverTextColor, color);
}

void BasicButton::setCircleOnMouseOver(bool on)
{
    restyle(m_circleOnMouseOver, on);
}

void BasicButton::setUseMouseOverFocus(bool on)
{
    restyle(m_useMouseOverFocus, on);
}

void BasicButton::setDimsWhenDisabled(bool dims)
{
    restyle(m_dimsWhenDisabled, dims);
}

void BasicButton::setSelected(bool selected)
{
    m_surface = {.background = selected ? Colors::PaletteBrandSecondary : Colors::PaletteDeleteBackground};
    m_textColor = selected ? Colors::PaletteAllOnes : Colors::PaletteBrighterText;
    m_mouseOverBackgroundColor = Colors::PaletteBrandSecondary;
    m_mouseOverTextColor = Colors::PaletteAllOnes;
    setContentAlignment(Qt::AlignLeading);
    setCornerRadius(listEntryRadius);
    setFont(Fonts::system(14));
    setFixedHeight(Metrics::controlHeight);
    setToolTip(title());
    setAccessibleSelected(this, selected);
}

void BasicButton::setOn(bool on)
{
    setCheckable(true);
    setChecked(on);
}

void BasicButton::setAcceptsFirst(bool accepts)
{
    // A click leaves the focus where it is: in the page, or in the field being edited.
    setFocusPolicy(accepts ? Qt::TabFocus : Qt::NoFocus);
}

void BasicButton::setUseBasicFocusMe(bool shows)
{
    FocusRing::of(this).setEnabled(shows);
}

void BasicButton::setFocusRingShape(const FocusRingShape& shape)
{
    m_ringFollowsCorners = false;
    FocusRing::of(this).setShape(shape);
}

bool BasicButton::isHovered() const
{
    return m_hover->isHovered();
}

QSize BasicButton::sizeHint() const
{
    const int height = std::max(Metrics::controlHeight,
                                std::max(fontMetrics().height(), iconSize().height()) + Spacing::small);
    if (text().isEmpty())
        return {height, height};
    const int titleWidth = qCeil(QFontMetricsF(font()).horizontalAdvance(title()));
    return {2 * m_padding + imageWidth() + titleWidth, height};
}

/// With the gap to the title.
int BasicButton::imageWidth() const
{
    if (icon().isNull())
        return 0;
    return iconSize().width() + (text().isEmpty() ? 0 : Spacing::small);
}

bool BasicButton::showsMouseOver() const
{
    return isEnabled() && (isHovered() || (m_useMouseOverFocus && hasFocus()));
}

QColor BasicButton::currentTextColor() const
{
    return showsMouseOver() ? m_mouseOverTextColor.value_or(m_textColor) : m_textColor;
}

QColor BasicButton::currentImageColor() const
{
    if (!m_imageColor || (showsMouseOver() && m_mouseOverTextColor))
        return currentTextColor();
    return *m_imageColor;
}

void BasicButton::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter.setLayoutDirection(layoutDirection());
    painter.setPen(currentTextColor());
    if (!isEnabled() && m_dimsWhenDisabled)
        painter.setOpacity(disabledOpacity);
    painter.save();
    paintBackground(painter);
    painter.restore();
    if (m_textColor == Colors::PaletteAllOnes) // dimming the fill has lowered the contrast already
        painter.setOpacity(1);
    paintContent(painter);
}

void BasicButton::paintBackground(QPainter& painter)
{
    Surface surface = m_surface;
    if (showsMouseOver() && m_mouseOverBackgroundColor)
        surface.background = *m_mouseOverBackgroundColor;
    surface.paint(painter, rect());

    if (m_circleOnMouseOver && showsMouseOver())
        paintCircle(painter, Colors::PaletteCircleOver);

    const bool hasOwnHover = m_circleOnMouseOver || m_mouseOverBackgroundColor || m_mouseOverTextColor;
    if (!isDown() && (!showsMouseOver() || hasOwnHover))
        return;
    const DynamicColor wash = DynamicColor(currentTextColor()).withAlpha(isDown() ? pressedWash : hoverWash);
    if (m_circleOnMouseOver)
        paintCircle(painter, wash);
    else
        Surface{.background = wash, .cornerRadius = m_surface.cornerRadius}.paint(painter, rect());
}

void BasicButton::paintContent(QPainter& painter)
{
    // The padding gives way before the title is cut.
    const QFontMetricsF metrics(font());
    const int wanted = imageWidth() + qCeil(metrics.horizontalAdvance(title()));
    const int padding =
        text().isEmpty() ? 0
                         : std::clamp((width() - wanted) / 2, std::min(m_padding, Spacing::tiny), m_padding);
    const QRect inside = rect().adjusted(padding, 0, -padding, 0);
    const QRect content = QStyle::alignedRect(layoutDirection(), m_alignment,
                                              {std::min(wanted, inside.width()), height()}, inside);

    const QRect imageBox =
        QStyle::alignedRect(layoutDirection(), Qt::AlignLeading | Qt::AlignVCenter, iconSize(), content);
    paintImage(painter, imageBox);

    const QRect titleBox = QStyle::alignedRect(layoutDirection(), Qt::AlignTrailing,
                                               {content.width() - imageWidth(), height()}, content);
    // The title keeps its own direction, or "2 cards" would become "cards 2" in a mirrored window.
    painter.setLayoutDirection(title().isRightToLeft() ? Qt::RightToLeft : Qt::LeftToRight);
    painter.drawText(
        titleBox,
        QStyle::visualAlignment(layoutDirection(), Qt::AlignLeading | Qt::AlignVCenter).toInt()
            | Qt::TextSingleLine | Qt::TextDontClip,
        wanted <= inside.width() ? title() : metrics.elidedText(title(), Qt::ElideRight, titleBox.width()));
    painter.setLayoutDirection(layoutDirection());
}

void BasicButton::paintImage(QPainter& painter, const QRect& box) const
{
    if (!m_image.isEmpty() && icon().name() == m_image)
        paintIcon(painter, box, m_image, currentImageColor());
    else
        icon().paint(&painter, box, Qt::AlignCenter, QIcon::Normal, isChecked() ? QIcon::On : QIcon::Off);
}

void BasicButton::paintCircle(QPainter& painter, DynamicColor color) const
{
    const int side = std::min(width(), height()) - 4;
    Surface{.background = color, .cornerRadius = FocusRingShape::round}.paint(
        painter, QStyle::alignedRect(layoutDirection(), Qt::AlignCenter, {side, side}, rect()));
}

QRect BasicButton::mirrored(const QRect& box) const
{
    return QStyle::visualRect(layoutDirection(), rect(), box);
}

void BasicButton::setHeightFollowsWidth(bool follows)
{
    // A fixed height would hold the button to its hint, whatever its width.
    QSizePolicy policy(sizePolicy().horizontalPolicy(),
                       follows ? QSizePolicy::Preferred : QSizePolicy::Fixed);
    policy.setHeightForWidth(follows);
    setSizePolicy(policy);
}

void BasicButton::mouseMoveEvent(QMouseEvent* event)
{
    QWidget::mouseMoveEvent(event); // the counted click tracks the pointer
}

void BasicButton::keyPressEvent(QKeyEvent* event)
{
    // Outside a group of radio buttons, arrows belong to the list or page around the button.
    const bool isGrouped = autoExclusive() || group();
    isGrouped ? QAbstractButton::keyPressEvent(event) : QWidget::keyPressEvent(event);
}

void BasicButton::focusInEvent(QFocusEvent* event)
{
    QAbstractButton::focusInEvent(event);
    emit focusChange(true);
}

void BasicButton::focusOutEvent(QFocusEvent* event)
{
    QAbstractButton::focusOutEvent(event);
    emit focusChange(false);
}

void BasicButton::sendKey(Qt::Key key)
{
    switch (key) {
    case Qt::Key_Space:
        return click();
    case Qt::Key_Tab:
        return emit tabPressed();
    case Qt::Key_Backtab:
        return emit backTabPressed();
    case Qt::Key_Left:
        return emit leftArrowPressed();
    case Qt::Key_Right:
        return emit rightArrowPressed();
    case Qt::Key_Up:
        return emit upArrowPressed();
    case Qt::Key_Down:
        return emit downArrowPressed();
    default:
        break;
    }
}
