/*
 * Stands between one title's speech controller and the views that watch its published values.
 * Commands go down to the controller, whose delegate calls come back mostly through publishState,
 * which works out afresh whether speech is running and whether the page has left it. Settings are
 * restored each time a controller is attached and again on turning on, and choices of voice pass
 * through applyVoice. Turning on subscribes to the reader's scroll and page events; tearing down
 * ends those subscriptions and puts a new controller in place, so settings still have something to
 * act on.
 */
#include "features/reader/readaloud/ReadAloudViewModel.h"

#include "clients/StorageClients.h"
#include "core/AnalyticsLogger.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/model/ScanNotice.h"
#include "features/reader/model/StoredSetting.h"
#include "platform/Dependencies.h"

#include <QLocale>

namespace {

using Status = LXCloudSpeechStatusEnum;

constexpr auto locationInterval = 1s;
constexpr auto speedSettling = 1s;

/// Of the view. A shorter drag is a glance, after which the page follows the speech again.
constexpr double leavingDrag = 0.25;

constexpr QLatin1String readingSpeedKey("readAloud_readingSpeedKey");

// Kept for each book by its id, unlike the reading speed, which is one value for the user.
StoredSetting<bool> contentModeOf(const BookViewModel& book)
{
    return {book.bookid, "readAloud_simplifiedContentFilteringKey"};
}

} // namespace

QString formatReadingSpeed(double speed)
{
    return QLocale().toString(speed, 'f', 1) + 'x';
}

ReadAloudViewModel::ReadAloudViewModel(ReaderViewModel& reader) : m_reader(reader)
{
    attachNewController();
    // The value already restored is dropped, so only later changes are stored.
    simplifiedContentFiltering.removeDuplicates().dropFirst().subscribe(this, [this](bool isOn) {
        if (hasContentModes())
            contentModeOf(*m_reader.bookViewModel).store(isOn);
        applyContentMode();
    });
}

ReadAloudViewModel::~ReadAloudViewModel()
{
    // The controller is destroyed after this body, so it must let go of its delegate while this
    // object is still whole.
    m_speechController->clearDelegate();
}

void ReadAloudViewModel::attachNewController()
{
    m_speechController = m_reader.navigationProtocol.createSpeechController();
    m_speechController->setDelegate(this);
    m_speechController->playbackIsInitiallyPaused(true);
    // Must come before the settings are restored, because applyVoice chooses between AI and device
    // voice by this status.
    cloudSpeechStatus.set(m_speechController->cloudSpeechStatus());
    restoreSettings();
}

void ReadAloudViewModel::turnOn()
{
    if (m_whileOn)
        return;
    m_whileOn = std::make_unique<QObject>();
    restoreSettings(); // they may have been changed for another title
    m_speechController->prepare();
    followReader();
}

void ReadAloudViewModel::tearDown()
{
    // Emptying m_whileOn ends the reader subscriptions before the controller they call is
    // replaced, and makes a second call do nothing.
    if (!std::exchange(m_whileOn, nullptr))
        return;
    m_initialBehavior = true;
    m_scrollingState.reset();
    m_speechController->stopSpeaking();
    m_speechController.reset();
    attachNewController();
    alert.set(std::nullopt);
    showCloudVoiceLoadingIndicator.set(false);
    // No delegate call announces the reset of m_initialBehavior, on which needsRecenter depends.
    publishState();
}

// Settings

void ReadAloudViewModel::restoreSettings()
{
    const BookViewModel& book = *m_reader.bookViewModel;
    const auto& userStore = dependency<LexoraUserStorageEntityClient>();
    const double speed = userStore.hasAttribute(readingSpeedKey) ? userStore.getFloat(readingSpeedKey) : 1;
    // A stored speed of 4 under a maximum of 3 is used as 3, but the stored value is left alone.
    readingSpeed.set(qBound(minimumSpeed(), speed, maximumSpeed()));
    m_speechController->setSpeechRate(readingSpeed.value());

    simplifiedContentFiltering.set(hasContentModes() && contentModeOf(book).value().value_or(false));
    // Called directly because an unchanged value does not get past removeDuplicates, and a new
    // controller has no options yet.
    applyContentMode();

    m_voices = {m_speechController->listAvailableVoices(), m_speechController->getContentLanguage(),
                !book.book->isSideLoaded()};
    applyVoice();
}

bool ReadAloudViewModel::hasContentModes() const
{
    return m_reader.bookViewModel->book->contentKind() == LXContentKindEnum::Epub;
}

void ReadAloudViewModel::applyContentMode()
{
    m_speechController->setFilterOptions(LXBookSpeechFilterOptions::all(simplifiedContentFiltering.value()));
}

void ReadAloudViewModel::setReadingSpeed(double wanted)
{
    // A wanted 1.26 becomes 12.6 steps, then 13, then 1.3. The limits are applied after rounding,
    // so rounding cannot carry the speed beyond them.
    const double speed =
        qBound(minimumSpeed(), std::round(wanted * stepsPerUnit) / stepsPerUnit, maximumSpeed());
    // Also ends the circle in which publishing a speed moves the slider, which calls back here.
    if (speed == readingSpeed.value())
        return;
    dependency<LexoraUserStorageEntityClient>().setFloat(speed, readingSpeedKey);
    m_speechController->setSpeechRate(speed);
    readingSpeed.set(speed);
    // A dragged slider comes through here at every step, so logging waits for the speed to settle.
    m_speedLogging.start(speedSettling, [speed] {
        logEvent(AnalyticsEvent::tts_speed, {{"selected_speed", speed}});
    });
}

// Voices

bool ReadAloudViewModel::canUseAIVoices() const
{
    // Slow and metered connections count as usable; a NetworkWarning may still ask before they are
    // used.
    const Status status = cloudSpeechStatus.value();
    return status == Status::Usable || status == Status::SlowConnection
           || status == Status::MeteredConnection;
}

void ReadAloudViewModel::applyVoice()
{
    // If the chosen voice is not in the list, the controller keeps the one it has, and listeners
    // are told all the same.
    if (const auto voice =
            m_voices.voice(usesAIVoice() ? m_voices.aiReadingVoice() : m_voices.readingVoice()))
        m_speechController->setVoice(*voice);
    m_voicesChanged.send();
}

void ReadAloudViewModel::selectLanguage(const LanguageItem& language)
{
    m_voices.selectLanguage(language);
    applyVoice();
}

void ReadAloudViewModel::setReadingVoice(const QString& id)
{
    m_voices.setReadingVoice(id);
    applyVoice();
}

void ReadAloudViewModel::selectAIVoice(const QString& id)
{
    if (const auto warning = NetworkWarning::dueFor(cloudSpeechStatus.value(), id))
        return alert.set(warning);
    m_voices.setAIReadingVoice(id);
    applyVoice();
}

void ReadAloudViewModel::voiceListUpdated()
{
    m_voices.updateVoices(m_speechController->listAvailableVoices());
    applyVoice();
}

void ReadAloudViewModel::cloudSpeechStatusChanged(Status status)
{
    cloudSpeechStatus.set(status);
    if (status == Status::Usable)
        NetworkWarning::resetNetworkWarnings();
    // Only a title being read is interrupted; a silent one is asked about at its next play.
    if (isReading.value() && warnBeforePlaying())
        pauseSpeaking();
    // The new status may switch usesAIVoice either way, and so the voice that should be set.
    applyVoice();
}

bool ReadAloudViewModel::warnBeforePlaying()
{
    const auto warning = usesAIVoice() ? NetworkWarning::dueFor(cloudSpeechStatus.value()) : std::nullopt;
    if (warning)
        alert.set(warning);
    return warning.has_value();
}

void ReadAloudViewModel::handleAlertAction(bool isAccepted)
{
    // Copied first, since clearing the alert would lose it.
    const auto warning = alert.value();
    alert.set(std::nullopt);
    // On refusal nothing was changed, but the signal lets a view that already shows the refused
    // voice go back to the real choice.
    if (!warning || !isAccepted)
        return m_voicesChanged.send();

    warning->markAsSeen();
    // A warning without a voice id came from an attempt to play; one with an id came from choosing
    // that voice.
    if (warning->voiceId.isEmpty())
        return startSpeaking();
    m_voices.setAIReadingVoice(warning->voiceId);
    applyVoice();
}

void ReadAloudViewModel::cloudVoiceFailedFromLocation(const LXBookLocation& location)
{
    // Capturing by reference works because the function is run before this call returns.
    fallBackToDeviceVoice([&] { m_speechController->playFromLocation(location); });
}

void ReadAloudViewModel::cloudVoiceFailedFromRange(const LXBookTextRange& range)
{
    fallBackToDeviceVoice([&] { m_speechController->playTextRange(range); });
}

/// The preference stays, so the AI-enhanced voice returns with the service.
void ReadAloudViewModel::fallBackToDeviceVoice(const std::function<void()>& play)
{
    // Sets the voice on the controller directly: applyVoice would pick the AI voice again while
    // the status is still usable. With no device voice, nothing is played.
    if (const auto voice = m_voices.voice(m_voices.readingVoice())) {
        m_speechController->setVoice(*voice);
        m_speechController->playbackIsInitiallyPaused(false);
        play();
    }
}

// Playing

void ReadAloudViewModel::playPauseButtonTapHandler()
{
    if (isReading.value())
        pauseSpeaking();
    else if (!warnBeforePlaying())
        startSpeaking();
}

void ReadAloudViewModel::prepareToPlay()
{
    // Only the first play turns following on. Later ones leave it as it is, so resuming does not
    // pull back a page the student has moved.
    if (std::exchange(m_initialBehavior, false))
        m_speechController->setAutomaticallyScroll(true);
    m_speechController->playbackIsInitiallyPaused(false);
}

void ReadAloudViewModel::startSpeaking()
{
    prepareToPlay();
    // A paused controller still counts as speaking, so this resumes where it waits; otherwise
    // speech begins at the top of the page.
    if (m_speechController->isSpeaking())
        m_speechController->resumeSpeaking();
    else
        m_speechController->playFromPageStart();
    explainSilence();
    logForTitle(AnalyticsEvent::tts_play);
}

Job<> ReadAloudViewModel::explainSilence()
{
    const QString notice = co_await noticeForScan(m_reader.bookViewModel->book);
    // Tested after the wait, during which read aloud may have been turned off.
    if (notice.isEmpty() || !m_whileOn)
        co_return;
    m_speechController->stopSpeaking();
    errorMessages.send(notice);
}

void ReadAloudViewModel::pauseSpeaking()
{
    if (!isReading.value())
        return;
    m_speechController->pauseSpeaking();
    logForTitle(AnalyticsEvent::tts_pause);
}

void ReadAloudViewModel::playFromLocation(const LXBookLocation& location)
{
    prepareToPlay();
    // Overrides what prepareToPlay has just set: with a warning up, speech takes its place but
    // waits there, and accepting the warning resumes it.
    m_speechController->playbackIsInitiallyPaused(warnBeforePlaying());
    m_speechController->playFromLocation(location);
}

void ReadAloudViewModel::playFromScrollLocation()
{
    m_speechController->playbackIsInitiallyPaused(warnBeforePlaying());
    m_speechController->playFromScrollLocation();
    m_speechController->setAutomaticallyScroll(true);
    logForTitle(AnalyticsEvent::tts_play_from_location);
}

void ReadAloudViewModel::recenter()
{
    m_speechController->scrollToHighlight();
    m_speechController->setAutomaticallyScroll(true);
    logForTitle(AnalyticsEvent::tts_recenter);
}

void ReadAloudViewModel::logForTitle(AnalyticsEvent event) const
{
    logEvent(event, {{"lxbid", m_reader.bookViewModel->bookid}});
}

// Following the page

void ReadAloudViewModel::followReader()
{
    const BookReaderDelegate& events = m_reader.bookReaderDelegate;
    const QObject* owner = m_whileOn.get();
    events.willBeginScrollZoom.subscribe(owner,
                                         [this] { m_speechController->setAutomaticallyScroll(false); });
    events.willBeginScrollDragging.subscribe(
        owner, std::bind_front(&ReadAloudViewModel::readerWillBeginDragging, this));
    events.didEndScrollDragging.subscribe(owner,
                                          std::bind_front(&ReadAloudViewModel::readerDidEndDragging, this));
    events.swipedToChangePage.subscribe(owner, [this] { stopReadAloudAutoScroll(); });
    events.didEndMove.subscribe(owner, [this] { stopReadAloudAutoScroll(); });
    events.didMoveCaret.subscribe(owner, [this] {
        if (isReading.value()) // while paused, the caret is free, and Play leads back to the voice
            stopReadAloudAutoScroll();
    });
    events.locationDidChange()
        .throttle(locationInterval)
        .subscribe(owner, std::bind_front(&ReadAloudViewModel::followReaderLocation, this));
}

void ReadAloudViewModel::followReaderLocation(const LXBookLocation& location)
{
    // Before the first play the page decides where speech waits; afterwards page moves no longer
    // reposition it.
    if (!m_initialBehavior)
        return;
    m_speechController->playbackIsInitiallyPaused(true);
    m_speechController->playFromLocation(location);
}

void ReadAloudViewModel::readerWillBeginDragging(const QPointF& offset)
{
    // A second start without an end keeps the first record. Taken again, it would find following
    // already off and forget that it had been on.
    if (m_scrollingState)
        return;
    m_scrollingState = Drag{offset, m_speechController->getAutomaticallyScroll()};
    m_speechController->setAutomaticallyScroll(false);
}

void ReadAloudViewModel::readerDidEndDragging(const BookReaderDelegate::DragEnd& end)
{
    const auto drag = std::exchange(m_scrollingState, std::nullopt);
    if (!drag)
        return;
    // In a view of 400 by 800 the limits are 100 and 200. A drag of 150 down resumes following;
    // one of 210 down, or of 100 sideways, does not.
    const QPointF moved = end.offset - drag->start;
    const QSizeF limit = end.visibleSize * leavingDrag;
    if (drag->wasFollowing && std::abs(moved.x()) < limit.width() && std::abs(moved.y()) < limit.height())
        m_speechController->setAutomaticallyScroll(true);
    // Needed when following stays off: the controller's flag does not change then, yet
    // needsRecenter may have to.
    publishState();
}

void ReadAloudViewModel::stopReadAloudAutoScroll()
{
    // Pages that the controller turns by itself raise reader events too, and must not count as the
    // student leaving.
    if (!m_speechController->isSpeaking() || m_speechController->isTurningPage())
        return;
    // Offsets on different pages say nothing about how far a drag has gone.
    if (m_scrollingState)
        m_scrollingState->wasFollowing = false;
    m_speechController->setAutomaticallyScroll(false);
    publishState();
}

void ReadAloudViewModel::publishState()
{
    // Setting only on a difference spares watchers the repeats, as many delegate calls end here.
    const auto publish = [](Published<bool>& flag, bool value) {
        if (flag.value() != value)
            flag.set(value);
    };
    // During a drag the controller's flag is off for the time being, so the state from before the
    // drag is used, and needsRecenter does not flicker at each touch.
    const bool follows =
        m_scrollingState ? m_scrollingState->wasFollowing : m_speechController->getAutomaticallyScroll();
    publish(isReading, m_speechController->isSpeaking() && !m_speechController->isPaused());
    publish(needsRecenter, !m_initialBehavior && !follows);
}
