/*
 * Splits playback between the output, on its owner's thread, and a `Player`, whose detached thread
 * does all that may block on the sound server. Orders go to the player under a mutex; news comes
 * back as queued calls, which the output checks against its list of unfinished clips. A watchdog
 * restarts with each accepted report and gives the player up when none comes in time. After a
 * failure, the next `enqueue` makes a new player and thread.
 */
#include "platform/audio/PulseOutput.h"

#include "platform/audio/PulseStream.h"

#include <condition_variable>
#include <thread>

using namespace std::chrono_literals;

namespace {

// How long unfinished clips may go without a report before the server counts as hung.
constexpr auto patience = 5s;
/// An open stream keeps the sound card awake.
constexpr auto idleTime = 10s;

} // namespace

/// The thread's side. Shared by the thread and the output, either of which may go first.
class PulseOutput::Player : public std::enable_shared_from_this<Player>
{
public:
    /// What the output asks of the thread.
    struct Orders
    {
        // Null once the output has let go, which ends the thread.
        PulseOutput* output = nullptr;
        std::deque<AudioClip> clips;
        bool mustFlush = false;
        float speed = 1;
    };

    void change(const std::function<void(Orders&)>& how)
    {
        const std::scoped_lock lock(m_mutex);
        how(m_orders);
        m_changed.notify_one();
    }

    void run()
    {
        try {
            while (takeOrders())
                play();
        } catch (const std::runtime_error& error) {
            qWarning() << "The sound server failed:" << error.what();
            tell([](PulseOutput& output) { output.fail(); });
        }
    }

private:
    /// Waits until there is something to do. False once the output has let go.
    bool takeOrders()
    {
        std::unique_lock lock(m_mutex);
        const auto hasWork = [this] {
            return !m_orders.output || m_orders.mustFlush || !m_orders.clips.empty() || m_clip
                   || (m_stream && m_stream->hasUnheard());
        };
        if (!m_changed.wait_for(lock, idleTime, hasWork)) {
            // Closing the stream may block on the server, and the main thread needs this lock in
            // `change`.
            lock.unlock();
            m_stream.reset();
            lock.lock();
            m_changed.wait(lock, hasWork);
        }
        m_mustFlush = std::exchange(m_orders.mustFlush, false);
        // Done before the next clip is taken, so that one enqueued after `clear` outlives the
        // flush.
        if (m_mustFlush)
            m_clip.reset();
        if (!m_clip && !m_orders.clips.empty()) {
            m_clip = std::move(m_orders.clips.front());
            m_orders.clips.pop_front();
        }
        m_speed = m_orders.speed;
        return m_orders.output != nullptr;
    }

    void play()
    {
        if (m_mustFlush && m_stream)
            m_stream->flush();
        const bool hasUnheard = m_stream && m_stream->hasUnheard();
        const bool fits = m_clip && m_stream && m_stream->sampleRate() == m_clip->sampleRate;
        // What has been written must be heard before a stream of another rate replaces this one,
        // or before the thread rests. Silence keeps the stream going until then.
        if (hasUnheard && !fits) {
            m_stream->writeSilence();
        } else if (m_clip) {
            if (!fits)
                m_stream.emplace(m_clip->sampleRate);
            m_stream->writeSome(*m_clip, m_speed);
            if (m_clip->start >= m_clip->samples.size())
                m_clip.reset();
        } else {
            return;
        }
        for (const PulseStream::Position& heard : m_stream->takeHeard())
            tell([heard](PulseOutput& output) { output.report(heard.clip, heard.sample, heard.isEnd); });
    }

    void tell(std::function<void(PulseOutput&)> news)
    {
        const std::scoped_lock lock(m_mutex);
        // The output cannot go away while the lock is held, since its destructor needs it to let
        // go.
        if (PulseOutput* output = m_orders.output) {
            const auto deliver = [output, news, self = weak_from_this()] {
                // By the time this runs, `fail` may have dropped this player, and its news must
                // not be taken for that of its successor.
                if (output->m_player && output->m_player == self.lock())
                    news(*output);
            };
            QMetaObject::invokeMethod(output, deliver, Qt::QueuedConnection);
        }
    }

    std::mutex m_mutex;
    std::condition_variable m_changed;
    Orders m_orders;

    // The thread's own.
    std::optional<PulseStream> m_stream;
    std::optional<AudioClip> m_clip;
    bool m_mustFlush = false;
    float m_speed = 1;
};

PulseOutput::PulseOutput()
{
    m_watchdog.setSingleShot(true);
    m_watchdog.setInterval(patience);
    connect(&m_watchdog, &QTimer::timeout, this, &PulseOutput::fail);
}

PulseOutput::~PulseOutput()
{
    if (m_player)
        m_player->change([](Player::Orders& orders) { orders = {}; });
}

void PulseOutput::enqueue(const AudioClip& clip)
{
    if (!m_player) {
        m_player = std::make_shared<Player>();
        m_player->change(
            [this](Player::Orders& orders) { orders = {.output = this, .speed = float(m_speed)}; });
        // The thread shares the ownership of the player, so it can outlive the output.
        std::thread(&Player::run, m_player).detach();
    }
    m_player->change([&](Player::Orders& orders) { orders.clips.push_back(clip); });
    m_unfinished.append(clip.id);
    // A new clip is no sign of life from the server, so it does not prolong a wait that has begun.
    if (!m_watchdog.isActive())
        m_watchdog.start();
}

void PulseOutput::clear()
{
    m_unfinished.clear();
    m_watchdog.stop();
    if (m_player) {
        // The speed and the output stay, as the same thread goes on to play later clips.
        m_player->change([](Player::Orders& orders) {
            orders.clips.clear();
            orders.mustFlush = true;
        });
    }
}

void PulseOutput::setSpeed(double speed)
{
    m_speed = speed;
    if (m_player)
        m_player->change([speed](Player::Orders& orders) { orders.speed = float(speed); });
}

void PulseOutput::report(int clip, qsizetype sample, bool isEnd)
{
    // This was on its way when `clear` dropped the clip.
    if (!m_unfinished.contains(clip))
        return;
    m_watchdog.start();
    if (!isEnd)
        return emit reached(clip, sample);
    // Removed before the signal, so that a slot which enqueues or clears finds the list up to
    // date.
    m_unfinished.removeOne(clip);
    if (m_unfinished.isEmpty())
        m_watchdog.stop();
    emit finished(clip);
}

void PulseOutput::fail()
{
    // Read first, because `clear` empties the list.
    const bool wasPlaying = !m_unfinished.isEmpty();
    clear();
    // The old thread may still hang in a call; it ends when it next looks at its orders.
    std::exchange(m_player, nullptr)->change([](Player::Orders& orders) { orders = {}; });
    if (wasPlaying)
        emit failed();
}
