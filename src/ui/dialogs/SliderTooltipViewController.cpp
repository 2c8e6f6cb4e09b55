/*
 * Shows one centred line of text in a box sized to fit it, and colours the popup around it.
 */
#include "ui/dialogs/SliderTooltipViewController.h"

#include "ui/containers/LayoutHelpers.h"
#include "ui/controls/BasicLabel.h"
#include "ui/controls/Fonts.h"
#include "ui/controls/Spacing.h"
#include "ui/dialogs/Popup.h"

namespace {

constexpr auto groundColor = DynamicColor::opaque(0x343538);
constexpr int textPadding = 10;
constexpr int widestText = 600;

} // namespace

SliderTooltipViewController::SliderTooltipViewController(QWidget* parent)
    : QWidget(parent), m_label(new BasicLabel)
{
    m_label->setFont(Fonts::system(13));
    m_label->setAlignment(Qt::AlignCenter);
    m_label->setMaxLines(1);
    m_label->setTextColor(Colors::colorFFFFFF);
    setContentsMargins(QMargins() + Spacing::tiny);
    addFullViewConstraints(m_label, this);
}

int SliderTooltipViewController::setText(const QString& text)
{
    // A text 80 wide gives 90, and one of 700 stops at 600. The result is returned so that the
    // caller knows the label's width.
    const int width = std::min(m_label->fontMetrics().horizontalAdvance(text) + textPadding, widestText);
    m_label->setText(text);
    m_label->setFixedWidth(width);
    return width;
}

void SliderTooltipViewController::showEvent(QShowEvent*)
{
    // The popup is looked up on showing, since the constructor runs before this view can be inside
    // one.
    if (Popup* popup = Popup::containing(this))
        popup->setBackgroundColor(groundColor);
}
