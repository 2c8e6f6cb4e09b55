/*
 * Writes clips to the sound server in short pieces, which the Sonic library first stretches to the
 * wanted speed without a change of pitch. Each piece may leave a position in a queue, marked with
 * the count of output samples at which it will be heard. `takeHeard` sets that count against the
 * server's latency and hands out what is due. Errors of the server are thrown as
 * `std::runtime_error`.
 */
#include "platform/audio/PulseStream.h"

#include <pulse/error.h>
#include <pulse/simple.h>
#include <sonic.h>

namespace {

/// Long enough to outlast a busy moment, and short enough for a new speed to be heard at once.
constexpr int bufferMilliseconds = 120;
/// Each write wakes three threads.
constexpr int writeMilliseconds = 40;

// Calls a function that takes a pointer to an error code as its last argument, and throws if the
// code was set.
template <class Function, class... Arguments>
auto checked(Function function, Arguments... arguments)
{
    int error = PA_OK;
    const auto result = function(arguments..., &error);
    if (error != PA_OK)
        throw std::runtime_error(pa_strerror(error));
    return result;
}

pa_simple* connectToServer(int sampleRate)
{
    const pa_sample_spec format{PA_SAMPLE_S16NE, uint32_t(sampleRate), 1};
    const auto bytesOf = [&](int milliseconds) {
        // At 24000 samples a second, 120 ms are 2880 samples of two bytes, so 5760 bytes.
        return uint32_t(pa_usec_to_bytes(milliseconds * 1000, &format));
    };
    constexpr auto serversChoice = uint32_t(-1);
    const pa_buffer_attr buffer{.maxlength = serversChoice,
                                .tlength = bytesOf(bufferMilliseconds),
                                .prebuf = bytesOf(writeMilliseconds),
                                .minreq = bytesOf(writeMilliseconds),
                                .fragsize = serversChoice};
    const QByteArray name = QCoreApplication::applicationName().toUtf8();
    return checked(pa_simple_new, nullptr, name.constData(), PA_STREAM_PLAYBACK, nullptr, "Speech", &format,
                   nullptr, &buffer);
}

/// What to report of the stretch from `start` to where the clip now is. Each second counts too, as a sign of
/// life.
std::optional<qsizetype> landmarkAfter(const AudioClip& clip, qsizetype start)
{
    // The search relies on the landmarks being in order. If several lie in the stretch, the first
    // is reported.
    const auto landmark = std::ranges::lower_bound(clip.landmarks, start);
    if (landmark != clip.landmarks.end() && *landmark < clip.start)
        return *landmark;
    // At 24000 samples a second, a stretch from 23500 to 24460 passes from second 0 to second 1,
    // so 24460 is reported.
    return start / clip.sampleRate == clip.start / clip.sampleRate ? std::nullopt : std::optional(clip.start);
}

} // namespace

PulseStream::PulseStream(int sampleRate)
    : m_sampleRate(sampleRate), m_server(connectToServer(sampleRate), pa_simple_free),
      m_stretcher(sonicCreateStream(sampleRate, 1), sonicDestroyStream)
{}

void PulseStream::writeSome(AudioClip& clip, float speed)
{
    // Counted in samples of the clip: at 24000 a second and double speed, 1920 go in to make about
    // 40 ms of sound.
    const auto wanted = qsizetype(speed * m_sampleRate * writeMilliseconds / 1000);
    const qsizetype start = clip.start;
    QList<qint16> samples = clip.samples.mid(start, wanted);
    clip.start += samples.size();
    const bool isEnd = clip.start >= clip.samples.size();

    sonicSetSpeed(m_stretcher.get(), speed);
    sonicWriteShortToStream(m_stretcher.get(), samples.data(), int(samples.size()));
    // The stretcher holds back samples until more follow; at the end they have to be pushed out.
    if (isEnd)
        sonicFlushStream(m_stretcher.get());
    // The list now serves for the output, which may be longer, shorter or empty.
    samples.resize(sonicSamplesAvailable(m_stretcher.get()));
    sonicReadShortFromStream(m_stretcher.get(), samples.data(), int(samples.size()));

    const qint64 written = m_written;
    write(samples);
    if (isEnd)
        m_unheard.emplace_back(m_written, Position{clip.id, clip.start, true});
    else if (const auto landmark = landmarkAfter(clip, start))
        m_unheard.emplace_back(written + (m_written - written) * (*landmark - start) / (clip.start - start),
                               Position{clip.id, clip.start});
}

void PulseStream::writeSilence()
{
    write(std::vector<qint16>(m_sampleRate * writeMilliseconds / 1000));
}

void PulseStream::flush()
{
    m_unheard.clear();
    // A fresh stretcher, since the old one may still hold sound of the dropped clip.
    m_stretcher.reset(sonicCreateStream(m_sampleRate, 1));
    checked(pa_simple_flush, m_server.get());
}

QList<PulseStream::Position> PulseStream::takeHeard()
{
    if (!hasUnheard())
        return {};
    // The next look comes a write later, so what will be heard before half of that has passed counts now.
    const qint64 latency =
        qint64(checked(pa_simple_get_latency, m_server.get())) - writeMilliseconds * 1000 / 2;
    // A latency of 100 ms counts as 80, which is 1920 samples at 24000 a second; of 50000 written,
    // 48080 count as heard.
    const qint64 heard = m_written - latency * m_sampleRate / 1'000'000;
    QList<Position> positions;
    for (; hasUnheard() && m_unheard.front().first <= heard; m_unheard.pop_front())
        positions.append(m_unheard.front().second);
    return positions;
}

void PulseStream::write(std::span<const qint16> samples)
{
    if (!samples.empty())
        checked(pa_simple_write, m_server.get(), samples.data(), samples.size_bytes());
    m_written += std::ssize(samples);
}
