/*
 * Joins a whole-number slider to the view's fractional scale. Moving the knob sets the scale
 * through the coordinator, and the change that comes back moves the slider and its bubble, so both
 * follow zooming done elsewhere too.
 */
#include "features/reader/display/ZoomSlider.h"

#include "core/Colors.h"
#include "features/reader/display/PreferencesCoordinator.h"
#include "praxion/ViewerBookViewController.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/views/BasicSlider.h"

#include <QHBoxLayout>

namespace {

constexpr QSize bubbleSize(40, 20);
constexpr double stepsPerUnit = 100;

// Rounds because a product may fall just short: 1.15 times 100 is slightly under 115 and would be
// cut to 114.
int stepsFor(double scale)
{
    return qRound(scale * stepsPerUnit);
}

BasicLabel* makeEndLabel(const QString& text)
{
    return new BasicLabel(text, Fonts::system(13), Colors::PaletteLightText);
}

} // namespace

ZoomSlider::ZoomSlider(PreferencesCoordinator& preferences, const QString& name, QWidget* parent)
    : QWidget(parent), m_slider(new BasicSlider),
      m_bubble(new BasicLabel({}, Fonts::medium(12), Colors::PaletteAllOnes, this))
{
    const ViewerBookViewController& view = preferences.view();
    m_slider->setAccessibleName(name);
    m_slider->setToolTip(name);
    m_slider->stepsPerUnit = stepsPerUnit;
    m_slider->setRange(stepsFor(view.minScale()), stepsFor(view.maxScale()));
    // In steps of a hundredth, these move the scale by 0.1 and 0.5.
    m_slider->setSingleStep(10);
    m_slider->setPageStep(50);

    m_bubble->setSurface({.background = Colors::PaletteBrandPrimary, .cornerRadius = Metrics::controlRadius});
    m_bubble->setAlignment(Qt::AlignCenter);
    m_bubble->setFixedSize(bubbleSize);

    auto* row = new QHBoxLayout(this);
    // The top margin is the strip in which the bubble moves, as it is not part of the layout.
    row->setContentsMargins(0, bubbleSize.height(), 0, 0);
    row->setSpacing(Spacing::tiny);
    row->addWidget(makeEndLabel(tr("min")));
    row->addWidget(m_slider, 1);
    row->addWidget(makeEndLabel(tr("max")));

    preferences.follow(this, [this, &view] {
        // A fitted page may lie outside the range, and showing its scale must not end the fit.
        const QSignalBlocker quiet(m_slider);
        // The slider limits the value to its range, so a fitted scale of 0.4 with a minimum of 0.5
        // shows as 0.5, in the bubble as well.
        m_slider->setValue(stepsFor(view.scale()));
        updateBubble();
    });
    connect(m_slider, &QSlider::valueChanged, &preferences,
            [&preferences](int value) { preferences.setScale(value / stepsPerUnit); });
}

// The knob's position depends on the slider's width, so the bubble has to be placed again.
void ZoomSlider::resizeEvent(QResizeEvent*)
{
    updateBubble();
}

void ZoomSlider::updateBubble()
{
    m_bubble->setText(tr("%1x").arg(locale().toString(m_slider->value() / stepsPerUnit, 'f', 1)));
    // `QRect::center` rounds down for an even width, hence the 1. With the slider at 30 and a knob
    // centre of 9, the bubble starts at 30 + 9 + 1 - 20 = 20.
    m_bubble->move(m_slider->x() + m_slider->knobRect().center().x() + 1 - bubbleSize.width() / 2, 0);
}
