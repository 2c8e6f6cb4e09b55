/*
 * Lays out a player of fixed width: a row of controls and, under it, a bar that slides open when
 * the model needs recentering. Presses go to the model, to the settings window or out as signals,
 * and the model's values come back through subscriptions that set icons, names and tooltips. The
 * same actions are offered as commands, several of which click the buttons and take their enabled
 * state from them. While the settings window is open, the buttons that act on the reading are
 * disabled, and with them those commands.
 */
#include "features/reader/readaloud/TTSControlViewController.h"

#include "core/Colors.h"
#include "features/reader/readaloud/FloatingWindow.h"
#include "features/reader/readaloud/ReadAloudPreferencesViewController.h"
#include "features/reader/readaloud/ReadAloudViewModel.h"
#include "platform/Announcements.h"
#include "ui/buttons/BasicButton.h"
#include "ui/containers/ProgressIndicatorViewController.h"
#include "ui/support/Animate.h"
#include "ui/support/CountedClick.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/views/Divider.h"

#include <QBoxLayout>

namespace {

constexpr int playerWidth = 304;
constexpr int speedButtonWidth = 56;
constexpr int playButtonSide = 40;
constexpr int iconSide = 24;
constexpr int recenterBarHeight = 48;
constexpr auto recenterInterval = 200ms;
constexpr auto recenterSlide = 500ms;

BasicButton* makeImageButton(const QString& image, const QString& name, const QString& toolTip)
{
    BasicButton* button = BasicButton::withImage(image, toolTip);
    // The image was given no size above, so it is set again with one, measured from iconSide.
    button->setImage(image, iconSide - Spacing::tiny);
    button->setImageColor(Colors::PaletteBrighterText);
    button->setAccessibleName(name);
    return button;
}

BasicButton* makeBarButton(const QString& title, const QString& toolTip)
{
    auto* button = new BasicButton(title, BasicButton::Look::Plain);
    button->setTextColor(Colors::PaletteLinkText);
    button->setFont(Fonts::medium(13));
    button->setFixedHeight(Metrics::controlHeight);
    button->setToolTip(toolTip);
    return button;
}

} // namespace

// Members are initialized in the order of their declaration, not of this list. The recenter bar
// must stay declared after its two buttons, since makeRecenterBar() puts them in its layout. The
// buttons get their parents only when they join a layout.
TTSControlViewController::TTSControlViewController(ReadAloudViewModel& model, QWidget* parent)
    : BasicView(parent), m_model(model), m_speedButton(new BasicButton),
      m_skipBackButton(makeImageButton("tts_skip_back", tr("Skip back"), tr("Skip back a block of text"))),
      m_playPauseButton(new BasicButton),
      m_skipForwardButton(
          makeImageButton("tts_skip_forward", tr("Skip forward"), tr("Skip this block of text"))),
      m_settingsButton(
          makeImageButton("settings_icon", tr("Read Aloud Settings"), tr("Read Aloud Settings"))),
      m_closeButton(makeImageButton("x", tr("Close Read Aloud"), tr("Close Read Aloud"))),
      m_recenterButton(makeBarButton(tr("Recenter"), tr("Tap here to re-center your screen with the audio"))),
      m_readFromHereButton(makeBarButton(tr("Read From Here"), tr("Read aloud from the first line in view"))),
      m_recenterBar(makeRecenterBar())
{
    setBackgroundColor(Colors::PaletteDefaultBackground);
    setFixedWidth(playerWidth);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(makeControls());
    column->addWidget(m_recenterBar);

    bindButtons();
    bindViewModel();
    offerCommands();
}

QWidget* TTSControlViewController::makeControls()
{
    m_speedButton->setFont(Fonts::medium(13));
    m_speedButton->setTextColor(Colors::PaletteLibrarySelectTabColor);
    m_speedButton->setBackgroundColor(Colors::PaletteAllOnes);
    m_speedButton->setBorder(Colors::controlBorder);
    // Half the height as radius makes the ends semicircles. The play button below has equal sides,
    // so the same rule makes it a circle: 40 wide, radius 20.
    m_speedButton->setCornerRadius(Metrics::controlHeight / 2.0);
    m_speedButton->setFixedSize(speedButtonWidth, Metrics::controlHeight);

    m_playPauseButton->setBackgroundColor(Colors::PaletteTTSBackgroundColor);
    m_playPauseButton->setTextColor(Colors::PaletteTTSForegroundColor);
    m_playPauseButton->setCornerRadius(playButtonSide / 2.0);
    m_playPauseButton->setFixedSize(playButtonSide, playButtonSide);

    auto* controls = new QWidget;
    controls->setFixedHeight(playButtonSide + 2 * Spacing::tiny); // as tall as the toolbar, which it covers
    auto* row = new QHBoxLayout(controls);
    row->setContentsMargins(Spacing::small, 0, Spacing::small, 0);
    row->setSpacing(Spacing::small);
    row->addWidget(m_speedButton);
    row->addStretch();
    row->addWidget(m_skipBackButton);
    row->addWidget(m_playPauseButton);
    row->addWidget(m_skipForwardButton);
    row->addStretch();
    row->addWidget(m_settingsButton);
    row->addWidget(m_closeButton);

    // Like any player's, these don't mirror: the arrows point the way that time runs.
    controls->setLayoutDirection(Qt::LeftToRight);
    return controls;
}

/// The bar is a mask that grows over content of a fixed size.
QWidget* TTSControlViewController::makeRecenterBar()
{
    auto* bar = new QWidget;
    // Fixing the height sets the maximum height too, which showRecenterControls() reads as the
    // start of its slide. Without this line the first slide would start from Qt's huge default
    // maximum.
    bar->setFixedHeight(0);
    bar->hide();

    auto* content = new QWidget(bar);
    // The content is in no layout of the bar, so it keeps its 48 pixels while the bar changes
    // height. With the bar at 24, its upper half shows. The divider is likewise placed by hand, on
    // the top edge, and not in the row.
    content->setFixedSize(playerWidth, recenterBarHeight);
    (new Divider(Qt::Horizontal, content))->resize(playerWidth, 1);
    auto* row = new QHBoxLayout(content);
    row->setContentsMargins(QMargins() + Spacing::small);
    row->addWidget(m_recenterButton, 1);
    row->addWidget(m_readFromHereButton, 1);
    return bar;
}

void TTSControlViewController::bindButtons()
{
    // The window is looked up at the press, since the view may not be in its final window yet when
    // this runs.
    connect(m_closeButton, &BasicButton::pressed, this, [this] { window()->close(); });
    // The receiver is either this view or the model, hence the generic parameters. The action may
    // also be a signal, which Qt then emits in turn: that is how playing and reading from here are
    // passed on to whoever listens.
    const auto bind = [](BasicButton* button, auto* receiver, auto action) {
        button->countedClick().setWaitsForSecondClick(false);
        connect(button, &BasicButton::pressed, receiver, action);
    };
    bind(m_speedButton, this, &TTSControlViewController::showReadAloudSettings);
    bind(m_settingsButton, this, &TTSControlViewController::showReadAloudSettings);
    bind(m_skipBackButton, &m_model, &ReadAloudViewModel::skipBack);
    bind(m_playPauseButton, this, &TTSControlViewController::playOrPauseWanted);
    bind(m_skipForwardButton, &m_model, &ReadAloudViewModel::skipForward);
    bind(m_recenterButton, &m_model, &ReadAloudViewModel::recenter);
    bind(m_readFromHereButton, this, &TTSControlViewController::readFromHereWanted);
}

void TTSControlViewController::bindViewModel()
{
    m_model.isReading.subscribe(this, [this](bool isReading) { updatePlayPauseButton(isReading); });
    // A screen reader says nothing when the button that it is on changes its name.
    m_model.isReading.removeDuplicates().dropFirst().subscribe(this, [this](bool isReading) {
        // Dropping the first value keeps the player from announcing its state as it opens, and
        // removing duplicates keeps it from repeating itself. Without the focus on the button
        // nothing is said.
        if (m_playPauseButton->hasFocus())
            announceForAccessibility(isReading ? tr("Playing") : tr("Paused"));
    });
    // Duplicates are removed after the throttle, so the comparison is between values that got
    // through it. A flag that flips and flips back between two of those starts no new slide.
    m_model.needsRecenter.dropFirst()
        .throttle(recenterInterval)
        .removeDuplicates()
        .subscribe(this, [this](bool show) { showRecenterControls(show); });
    m_model.readingSpeed.subscribe(this, [this](double speed) {
        m_speedButton->setTitle(formatReadingSpeed(speed));
        // This text is also what the faster and slower commands announce, so it has to make sense
        // when spoken alone.
        m_speedButton->setToolTip(tr("Reading Speed: %1").arg(formatReadingSpeed(speed)));
    });

    // It covers the button, which thus keeps the focus.
    auto* loading = new ProgressIndicatorViewController(ProgressType::ThreeDots, m_playPauseButton);
    // The indicator lies over the button and gets the presses meant for it, so it hands them on.
    connect(loading, &ProgressIndicatorViewController::pressed, m_playPauseButton, &BasicButton::takeAction);
    m_model.showCloudVoiceLoadingIndicator.subscribe(loading,
                                                     [loading](bool show) { loading->showProgress(show); });
}

void TTSControlViewController::offerCommands()
{
    using enum Command;
    // The command announces the closing, while a press of the close button just closes.
    m_commands.add(CloseReadAloud, [this] {
        window()->close();
        announceForAccessibility(tr("Closed Player"));
    });
    m_commands.add(ShowReadAloudSettings, [this] { showReadAloudSettings(); });
    m_commands.add(
        PlayOrPauseReadAloud, [this] { m_playPauseButton->click(); },
        [this] {
            // The menu item is named after the button, "Play" or "Pause", so
            // updatePlayPauseButton() changes both. It is disabled along with the button while the
            // settings are open.
            return CommandState{.title = m_playPauseButton->accessibleName(),
                                .enabled = m_playPauseButton->isEnabled()};
        });

    const auto offerWhileReading = [this](Command command, BasicButton* button) {
        m_commands.add(
            command, [button] { button->click(); },
            [this, button] {
                // Visibility matters for the recenter button: with its bar hidden the button is
                // not visible either, and the command is off even during reading.
                return CommandState::enabledIf(m_model.isReading.value() && button->isEnabled()
                                               && button->isVisible());
            });
    };
    offerWhileReading(SkipReadAloudBack, m_skipBackButton);
    offerWhileReading(SkipReadAloudForward, m_skipForwardButton);
    offerWhileReading(RecenterReadAloud, m_recenterButton);

    // One step up or down, with the limit at which the command turns off. The limit is read once,
    // when the command is added, while the speed is read at each use. The announcement is taken
    // from the speed button's tooltip and not worked out from the step.
    const auto offerStep = [this](Command command, double step, double limit) {
        const auto perform = [this, step] {
            m_model.setReadingSpeed(m_model.readingSpeed.value() + step);
            announceForAccessibility(m_speedButton->toolTip());
        };
        m_commands.add(command, perform, [this, limit] {
            return CommandState::enabledIf(m_model.readingSpeed.value() != limit);
        });
    };
    offerStep(ReadAloudFaster, ReadAloudViewModel::speedStep, m_model.maximumSpeed());
    offerStep(ReadAloudSlower, -ReadAloudViewModel::speedStep, m_model.minimumSpeed());
}

void TTSControlViewController::focusPlayPauseButton()
{
    m_playPauseButton->setFocus();
}

void TTSControlViewController::updatePlayPauseButton(bool isReading)
{
    m_playPauseButton->setImage(isReading ? "tts_pause" : "tts_play_web", iconSide);
    m_playPauseButton->setAccessibleName(isReading ? tr("Pause") : tr("Play"));
    m_playPauseButton->setToolTip(isReading ? tr("Pause reading aloud") : tr("Start reading aloud"));
}

void TTSControlViewController::showRecenterControls(bool show)
{
    // Qt moves the focus to some other widget when the one that has it is hidden. Handing it to
    // the play button first makes the place predictable.
    if (!show && m_recenterBar->isAncestorOf(focusWidget()))
        focusPlayPauseButton();
    // The slide starts at the height that the bar has now, so a change of mind midway makes no
    // jump: closing from 30 runs from 30 to 0, not from 48.
    const int from = m_recenterBar->maximumHeight();
    const int to = show ? recenterBarHeight : 0;
    m_recenterAnimation = animate(this, recenterSlide, QEasingCurve::InOutQuad, [=, this](double progress) {
        m_recenterBar->setFixedHeight(qRound(std::lerp(from, to, progress)));
        // An opening bar is visible from the first step. A closing one stays visible until
        // progress reaches 1, or its slide would not be seen.
        m_recenterBar->setVisible(show || progress < 1);
    });
}

void TTSControlViewController::showReadAloudSettings()
{
    // There is one settings window at a time; asking again brings it to the front.
    if (m_settings)
        return m_settings->bringForward();

    const QString title = tr("Read Aloud Settings");
    m_settings = new FloatingWindow(new ReadAloudPreferencesViewController(m_model), title, this);
    // These two commands don't depend on any button being enabled, so they go on working while the
    // buttons are off.
    forwardCommands(m_settings, this, {Command::ReadAloudFaster, Command::ReadAloudSlower});
    // The opener is noted now, because setControlsEnabled(false) below clears the focus. On
    // closing, the pointer is reset first, so that the next request makes a new window. The
    // controls are enabled before the focus goes back, since a disabled widget can't take it.
    connect(m_settings, &QDialog::finished, this, [this, opener = window()->focusWidget()] {
        m_settings = nullptr;
        setControlsEnabled(true);
        if (opener)
            opener->setFocus();
        // The cast requires that the player's top-level window is a FloatingWindow.
        static_cast<FloatingWindow*>(window())->returnKeyboard();
    });
    m_settings->placeBelowParent();
    m_settings->bringForward();
    setControlsEnabled(false);
}

void TTSControlViewController::setControlsEnabled(bool enabled)
{
    // Or the focus would hop from button to button, and a screen reader would name each.
    if (!enabled && focusWidget())
        focusWidget()->clearFocus();
    // The settings and close buttons are left out: with the settings open, one still brings them
    // to the front and the other still closes the player.
    for (BasicButton* button : {m_speedButton, m_skipBackButton, m_playPauseButton, m_skipForwardButton,
                                m_recenterButton, m_readFromHereButton})
        button->setEnabled(enabled);
}
