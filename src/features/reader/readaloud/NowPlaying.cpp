/*
 * Links the model of the reading with the desktop's media controls in both directions. Reading
 * state and speed go out through subscriptions, while requests from the controls, and the computer
 * going to sleep, come back as calls on the model. Title and authors are set at once, and the
 * cover follows when it has loaded.
 */
#include "features/reader/readaloud/NowPlaying.h"

#include "features/covers/CoverPicture.h"
#include "features/reader/readaloud/ReadAloudViewModel.h"
#include "praxion/LXBookMetadata.h"

namespace {

constexpr QSize artworkSize(256, 256);

} // namespace

NowPlaying::NowPlaying(ReadAloudViewModel& model, const BookViewModelPtr& book)
    : MediaControls(model.minimumSpeed(), model.maximumSpeed())
{
    // A title may have no metadata, and is then shown without authors.
    const auto metadata = book->book->metadata();
    setTrack(book->book->title(), metadata ? metadata->getAuthors() : QStringList());
    showCover(book);
    model.isReading.subscribe(
        this, [this](bool isReading) { setState(isReading ? State::Playing : State::Paused); });
    model.readingSpeed.subscribe(this, [this](double speed) { setRate(speed); });

    connect(this, &MediaControls::playRequested, &model, &ReadAloudViewModel::playPauseButtonTapHandler);
    connect(this, &MediaControls::pauseRequested, &model, &ReadAloudViewModel::pauseSpeaking);
    connect(this, &MediaControls::nextRequested, &model, &ReadAloudViewModel::skipForward);
    connect(this, &MediaControls::previousRequested, &model, &ReadAloudViewModel::skipBack);
    connect(this, &MediaControls::rateRequested, &model, &ReadAloudViewModel::setReadingSpeed);
    connect(&m_sleep, &SleepMonitor::aboutToSleep, &model, &ReadAloudViewModel::pauseSpeaking);
}

Job<> NowPlaying::showCover(BookViewModelPtr book)
{
    // The picture is awaited, so the constructor does not wait for it. `book` is taken by value
    // because a reference could dangle by the time the job resumes.
    setArtwork((co_await loadCoverPicture(this, book, artworkSize)).toImage());
}
