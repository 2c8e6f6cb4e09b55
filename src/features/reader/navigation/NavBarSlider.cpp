/*
 * Keeps a slider and the reader's navigation in step, in both directions. The slider counts stops
 * by index, while the navigation takes and gives positions from 0 to 1; position() and
 * showPosition() convert between them. A drag scrubs as it moves and navigates on release, whereas
 * steps and assistive technology go through jump(), which does both at once. A tooltip over the
 * knob names the place and is closed by a timer or when the pointer leaves the knob.
 */
#include "features/reader/navigation/NavBarSlider.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/navigation/AccessibleNavBarSlider.h"
#include "platform/Text.h"
#include "ui/popups/Popovers.h"
#include "ui/popups/SliderTooltipViewController.h"
#include "ui/support/DelayedFocus.h"

#include <QMouseEvent>

namespace {

constexpr auto enableDelay = 2s;
constexpr auto refocusDelay = 1s;
constexpr auto tooltipTime = 3s;
constexpr auto tooltipTimeAfterScroll = 500ms;
constexpr int narrowestTooltip = 100;

QString locationText(const QString& pageLabel, const QString& chapterTitle)
{
    const QString page = pageLabel.isEmpty() ? QString() : NavBarSlider::tr("Page %1").arg(pageLabel);
    return joinNonEmpty({chapterTitle, page}, " | ");
}

} // namespace

NavBarSlider::NavBarSlider(ReaderViewModel& reader, QWidget* parent) : BasicSlider(parent), m_reader(reader)
{
    AccessibleNavBarSlider::install();
    setAccessibleName(tr("Book location slider"));
    // Without tracking, Qt reports moves only while a button is down, and hovering over the knob
    // would go unnoticed.
    setMouseTracking(true);
    setFocusPolicy(Qt::TabFocus);
    setEnabled(false);
    callAfter(enableDelay, this, [this] { setEnabled(true); });

    followReader();
    followUser();
}

void NavBarSlider::followReader()
{
    const ReaderNavigation& navigation = m_reader.navigation;
    navigation.stops.subscribe(this, [this](const ScrubberStops& stops) {
        // Without stops the range is 0 to 0, not 0 to -1.
        setRange(0, std::max(0, stops.count() - 1));
        // A page step is a tenth of the stops, within limits: 5 stops give 1, 45 give 4 and 300
        // give 10.
        setPageStep(std::clamp(stops.count() / 10, 1, 10));
        // The same position falls on another index once the range has changed.
        showPosition();
    });
    navigation.scrubberValue.subscribe(this, [this] { showPosition(); });
    navigation.scrubbingToastText.subscribe(this, [this](const std::optional<ScrubberStop>& stop) {
        if (stop)
            showTooltipWithTimer(locationText(stop->pageLabel, stop->chapterTitle));
    });
    m_reader.bookReaderDelegate.didEndScrollDragging.subscribe(
        this, [this] { m_clearTooltipTimer.start(tooltipTimeAfterScroll, [this] { closeTooltip(); }); });
}

void NavBarSlider::followUser()
{
    const auto scrub = [this] { m_reader.navigation.scrub(position()); };
    connect(this, &QSlider::sliderPressed, this, scrub);
    connect(this, &QSlider::sliderPressed, this, [this] { m_reader.navigationProtocol.setFocus(); });
    connect(this, &QSlider::sliderMoved, this, scrub);
    connect(this, &QSlider::sliderReleased, this,
            [this] { m_reader.navigation.releaseScrubber(position()); });
    connect(this, &QSlider::actionTriggered, this, &NavBarSlider::step);
}

/// The knob follows a scroll only now and then, so steps count from the reader's place instead.
void NavBarSlider::step(int action)
{
    // Drags arrive here as SliderMove too, but sliderMoved already handles them.
    if (action == SliderMove || isSliderDown())
        return;
    const ReaderNavigation& navigation = m_reader.navigation;
    const int current = navigation.stops.value().indexHolding(navigation.navigationDestination());
    switch (action) {
    case SliderSingleStepAdd:
    case SliderPageStepAdd:
        // Qt moves the slider position before it emits the action, so at the last stop the knob
        // has to be put back by showPosition().
        if (current < maximum())
            jump(current + (action == SliderPageStepAdd ? pageStep() : 1));
        else
            showPosition();
        break;
    case SliderSingleStepSub:
    case SliderPageStepSub:
        // The index may fall below 0, as with 3 - 4 = -1; setValue() in jump() brings it back into
        // the range.
        jump(current - (action == SliderPageStepSub ? pageStep() : 1));
        break;
    default:
        // For actions such as going to either end, Qt has already put the target into
        // sliderPosition().
        jump(sliderPosition());
    }
}

void NavBarSlider::jump(int index)
{
    // Must come first, since position() reads the slider position that this sets.
    setValue(index);
    m_reader.navigation.scrub(position());
    m_reader.navigation.releaseScrubber(position());
    focusAfter(refocusDelay, this);
}

float NavBarSlider::position() const
{
    return m_reader.navigation.stops.value().positionOf(sliderPosition());
}

void NavBarSlider::showPosition()
{
    // During a drag the user's hand decides, so the reader's updates don't pull the knob away.
    // With a maximum of 9, a value of 0.5 gives 4.5, rounded to 5.
    if (!isSliderDown())
        setValue(qRound(m_reader.navigation.scrubberValue.value() * float(maximum())));
}

void NavBarSlider::setLocationText(const QString& pageLabel, const QString& chapterTitle)
{
    // The description is also the tooltip's text when the pointer comes onto the knob.
    if (const QString text = locationText(pageLabel, chapterTitle); text != accessibleDescription())
        setAccessibleDescription(text);
}

QString NavBarSlider::spokenValue() const
{
    return m_reader.navigation.scrubberAccessibilityValue.value();
}

void NavBarSlider::showTooltipWithTimer(const QString& text)
{
    const bool hasLoaded = m_reader.bookReaderDelegate.didNavigateSubject.value().has_value();
    if (!hasLoaded || text.isEmpty())
        return;
    // A new tooltip starts from the narrowest width again, so its growth lasts for one showing
    // only.
    if (!m_popup || !m_popup->isOpen()) {
        m_tooltip = new SliderTooltipViewController;
        m_tooltip->setMinimumWidth(narrowestTooltip);
        m_popup = new Popovers(
            m_tooltip,
            {.style = PopoversStyle::AppDefined, .sourceView = this, .preferredEdge = Qt::TopEdge});
        // Lets mouse events through to what lies beneath the tooltip.
        m_popup->setAttribute(Qt::WA_TransparentForMouseEvents);
    }

    // It only grows, so that it does not flutter as the titles pass.
    const QMargins margins = m_tooltip->contentsMargins();
    const int width = m_tooltip->setText(text) + margins.left() + margins.right();
    m_tooltip->setMinimumWidth(std::max(width, m_tooltip->minimumWidth()));
    m_popup->show(knobRect().adjusted(0, -2, 0, 2));
    m_clearTooltipTimer.start(tooltipTime, [this] { closeTooltip(); });
}

void NavBarSlider::closeTooltip()
{
    m_clearTooltipTimer.stop();
    if (m_popup)
        m_popup->closePopup();
}

/// A slider takes Page Up for more, but in a book it is Page Down that goes on.
void NavBarSlider::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_PageDown || event->key() == Qt::Key_PageUp)
        triggerAction(event->key() == Qt::Key_PageDown ? SliderPageStepAdd : SliderPageStepSub);
    else
        BasicSlider::keyPressEvent(event);
}

void NavBarSlider::mouseMoveEvent(QMouseEvent* event)
{
    // The base class may move the knob, so its rectangle is read afterwards.
    BasicSlider::mouseMoveEvent(event);
    const QRect knob = knobRect();
    setPointerOnKnob(knob.left() <= event->pos().x() && event->pos().x() <= knob.right());
}

void NavBarSlider::leaveEvent(QEvent*)
{
    setPointerOnKnob(false);
}

void NavBarSlider::setPointerOnKnob(bool isOn)
{
    // Recorded even during a drag, so that the next move compares against where the pointer really
    // was.
    const bool wasOn = std::exchange(m_pointerIsOnKnob, isOn);
    if (isSliderDown())
        return;
    // The tooltip opens on entering the knob only; moves within it don't restart the timer.
    if (!isOn)
        closeTooltip();
    else if (!wasOn)
        showTooltipWithTimer(accessibleDescription());
}
