/*
 * Builds a pane from three rows: a speed slider with its labels, a divider and a tip. All of it is
 * put together once, in the constructor, in the column that the base pane owns. After that the
 * number above the slider follows the model's reading speed through a subscription, and the scale
 * asks the slider at each paint where its marks belong.
 */
#include "features/reader/readaloud/SpeedViewController.h"

#include "core/Colors.h"
#include "features/reader/readaloud/ReadAloudSlider.h"
#include "features/reader/readaloud/ReadAloudViewModel.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>
#include <QPainter>

namespace {

constexpr std::array markedSpeeds{0.5, 1.0, 2.0, 3.0, 4.0};
constexpr int tickLength = 6;
constexpr int tipIconSide = 28;

/// The ticks under a slider of the same width.
class SpeedScale : public QWidget
{
public:
    // The pointer is read again at each paint, so the slider has to live as long as the scale is
    // painted.
    explicit SpeedScale(const ReadAloudSlider* slider) : m_slider(slider)
    {
        setFont(Fonts::system(11));
        setFixedHeight(Spacing::large);
        setAccessibilityHidden(this);
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        painter.setPen(Colors::PaletteLightText.resolved());
        for (const double speed : markedSpeeds) {
            // The slider's own x is used here unconverted. That holds while both widgets share a
            // left edge and a width, as they do in the column of addSlider().
            const int x = m_slider->knobRectAt(ReadAloudSlider::valueOf(speed)).center().x();
            painter.fillRect(x, 0, 2, tickLength, Colors::PaletteUnselectedButton.resolved());
            // The box is no wider than the tick, 2 pixels, so the text is centered on the tick and
            // spills over on both sides. Without TextDontClip it would be cut off.
            painter.drawText(QRect(x, 0, 2, height()), Qt::AlignHCenter | Qt::AlignBottom | Qt::TextDontClip,
                             formatReadingSpeed(speed));
        }
    }

private:
    const ReadAloudSlider* m_slider;
};

QBoxLayout* atBothEnds(QWidget* leading, QWidget* trailing)
{
    auto* row = new QHBoxLayout;
    row->addWidget(leading);
    row->addStretch();
    row->addWidget(trailing);
    return row;
}

} // namespace

SpeedViewController::SpeedViewController(ReadAloudViewModel& model, QWidget* parent) : PreferencesPane(parent)
{
    addSlider(model);
    addDivider();
    addTip();
    // Takes up the spare height, so that the rows stay together at the top.
    m_column->addStretch();
}

void SpeedViewController::addSlider(ReadAloudViewModel& model)
{
    const auto endLabel = [](const QString& text) {
        return new BasicLabel(text, Fonts::system(11), Colors::PaletteBrighterText);
    };
    auto* slider = new ReadAloudSlider(model);
    auto* current = new BasicLabel({}, Fonts::semibold(13), Colors::PaletteBrightText);
    model.readingSpeed.subscribe(current,
                                 [current](double speed) { current->setText(formatReadingSpeed(speed)); });

    auto* column = new QVBoxLayout;
    // No gap of its own, so the scale touches the slider; the other gaps are added by hand.
    column->setSpacing(0);
    column->addLayout(
        atBothEnds(new BasicLabel(tr("Speed"), Fonts::bold(12), Colors::PaletteLightText), current));
    column->addSpacing(Spacing::small);
    column->addWidget(slider);
    column->addWidget(new SpeedScale(slider));
    column->addSpacing(Spacing::small);
    column->addLayout(atBothEnds(endLabel(tr("Slower")), endLabel(tr("Faster"))));
    m_column->addLayout(column);
}

void SpeedViewController::addTip()
{
    auto* icon = new TintedImageView("study_tip", tipIconSide, Colors::PaletteBrandPrimary);
    setAccessibilityHidden(icon);
    auto* tip =
        new BasicLabel(tr("Tip: Start read aloud from a specific spot by selecting a word and choosing "
                          "‘Read aloud from here’"),
                       Fonts::system(13), Colors::PaletteBrighterText);
    tip->setWordWrap(true);

    auto* row = new QHBoxLayout;
    row->addWidget(icon);
    row->addWidget(tip, 1);
    m_column->addLayout(row);
}
