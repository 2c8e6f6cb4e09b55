/*
 * Shows progress through a deck as a ring around two contents stacked in one grid cell. Each of
 * the two public methods sets the visible content, tool tip, accessible name and percentage
 * together, so they can follow each other in either order.
 */
#include "features/study/review/ReviewProgressView.h"

#include "core/Colors.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QGridLayout>

namespace {

constexpr int side = 80;
constexpr int checkMarkSize = 32;
constexpr int largestFontSize = 18;

} // namespace

ReviewProgressView::ReviewProgressView(QWidget* parent)
    : PercentCircleView(parent), m_position(new BasicLabel({}, {}, Colors::PaletteBrandPrimary)),
      m_checkMark(new TintedImageView("check", checkMarkSize, Colors::PaletteBrighterText))
{
    setFixedSize(side, side);
    setRingWidths(6, 7);
    setFillColor(Colors::ThemeColor5B);
    m_position->setAlignment(Qt::AlignCenter);

    auto* layers = new QGridLayout(this);
    layers->setContentsMargins({});
    // The ring's own accessible name says the same in words, so its contents are kept from being
    // read as well.
    for (QWidget* content : QWidgetList{m_position, m_checkMark}) {
        setAccessibilityHidden(content);
        layers->addWidget(content, 0, 0, Qt::AlignCenter);
    }
}

void ReviewProgressView::showPosition(int number, int count)
{
    const QString text = QString("%1/%2").arg(number).arg(count);
    // The text is measured at the largest size and the font scaled down by what is too wide: twice
    // the room gives 18 / 2 = 9.
    const int width = QFontMetrics(Fonts::system(largestFontSize)).horizontalAdvance(text);
    m_position->setFont(
        Fonts::system(std::min(largestFontSize, largestFontSize * (side - Spacing::large) / width)));
    m_position->setText(text);
    m_position->show();
    m_checkMark->hide();

    const QString spoken = tr("Card %1 of %2").arg(number).arg(count);
    setToolTip(spoken);
    setAccessibleName(spoken);
    // Whole-number division rounds down, so card 1 of 3 gives 33 and then 0.33, while the last
    // card gives exactly 1. `count` must not be zero.
    const int wholePercent = number * 100 / count;
    animatePercent(wholePercent / 100.0);
}

void ReviewProgressView::showComplete()
{
    m_position->hide();
    m_checkMark->show();
    setToolTip({});
    setAccessibleName(tr("All cards shown"));
    animatePercent(1);
}
