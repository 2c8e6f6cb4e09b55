/*
 * Keeps clips in a list instead of sounding them, by having AudioOutput make its outputs here for
 * the lifetime of a TestSpeaker. Time passes only inside playUntil(), which plays a slice on each
 * living output, collects the samples and emits the signals that drive the speech code on.
 */
#include "praxion/view/support/TestSpeaker.h"

#include "support/Waiting.h"

class TestSpeaker::Output : public AudioOutput
{
public:
    explicit Output(TestSpeaker& speaker) : m_speaker(speaker) {}

    void enqueue(const AudioClip& clip) override
    {
        if (m_speaker.isBroken)
            callSoon(this, [this] { emit failed(); });
        else
            clips.append(clip);
    }

    void clear() override { clips.clear(); }
    void setSpeed(double speed) override { m_speaker.speed = speed; }

    void playMoment()
    {
        constexpr int momentsInSecond = 50;
        AudioClip& clip = clips.first();
        // A fiftieth of a second, so 441 samples at 22050 Hz; mid() returns fewer at the end of a
        // clip.
        const QList<qint16> moment = clip.samples.mid(clip.start, clip.sampleRate / momentsInSecond);
        m_speaker.samples += moment;
        clip.start += moment.size();
        if (clip.start < clip.samples.size())
            emit reached(clip.id, clip.start);
        else
            emit finished(clips.takeFirst().id);
    }

    QList<AudioClip> clips;

private:
    TestSpeaker& m_speaker;
};

TestSpeaker::TestSpeaker()
{
    AudioOutput::install([this] {
        auto output = std::make_unique<Output>(*this);
        // The caller owns the output, so this pointer turns null once it is deleted.
        m_outputs.append(output.get());
        return output;
    });
}

TestSpeaker::~TestSpeaker()
{
    AudioOutput::install({});
}

void TestSpeaker::playUntil(const std::function<bool()>& condition)
{
    while (!condition()) {
        if (!waitUntil([&] { return isSounding() || condition(); }))
            throw std::runtime_error("Waited in vain for something to play");
        // Goes through a copy, as a signal may lead to a new output, which is appended to
        // m_outputs.
        for (const QPointer<Output>& output : QList(m_outputs)) {
            if (output && !output->clips.isEmpty() && !condition())
                output->playMoment();
        }
        drainEvents();
    }
}

bool TestSpeaker::isSounding() const
{
    return std::ranges::any_of(m_outputs,
                               [](const auto& output) { return output && !output->clips.isEmpty(); });
}
