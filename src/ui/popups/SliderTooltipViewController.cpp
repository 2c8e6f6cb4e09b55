/*
 * Shows one line of text whose width follows the text, for use inside a popup that is coloured to
 * match when this widget appears.
 */
#include "ui/popups/SliderTooltipViewController.h"

#include "ui/containers/LayoutHelpers.h"
#include "ui/popups/Popup.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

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
    // An advance of 300 gives 310; one of 595 would give 605 and is held at 600.
    const int width = std::min(m_label->fontMetrics().horizontalAdvance(text) + textPadding, widestText);
    m_label->setText(text);
    m_label->setFixedWidth(width);
    return width;
}

void SliderTooltipViewController::showEvent(QShowEvent*)
{
    // Looked up at each showing, because the widget may not yet be in a popup when it is built.
    if (Popup* popup = Popup::containing(this))
        popup->setBackgroundColor(groundColor);
}
