// Speaks with the voices of espeak-ng.

#include "platform/process/Confinement.h"
#include "voices/values/Speech.h"

#include <espeak-ng/espeak_ng.h>

using namespace voices;

namespace {

struct Recording
{
    Speech speech;
    std::vector<espeak_EVENT> words;
};

int record(short* samples, int count, espeak_EVENT* events)
{
    auto& recording = *static_cast<Recording*>(events->user_data);
    std::copy_n(samples, samples ? count : 0, std::back_inserter(recording.speech.samples));
    for (; events->type != espeakEVENT_LIST_TERMINATED; ++events) {
        if (events->type == espeakEVENT_WORD)
            recording.words.push_back(*events);
    }
    return 0;
}

/// The library counts code points, from 1.
int unitsBefore(const std::u32string& text, int position)
{
    const int count = std::clamp(position - 1, 0, int(text.size()));
    return count + int(std::count_if(text.begin(), text.begin() + count, QChar::requiresSurrogates));
}

std::optional<Speech> speak(const Request& request)
{
    static QString currentVoice;
    if (std::exchange(currentVoice, request.voice) != request.voice
        && espeak_ng_SetVoiceByName(request.voice.toUtf8().constData()) != ENS_OK)
        return std::nullopt;

    // A control character would begin a command to the voice.
    QString plain = request.text;
    std::ranges::replace_if(
        plain, [](QChar each) { return each.category() == QChar::Other_Control; }, u' ');
    const QByteArray text = plain.toUtf8();
    Recording recording{{.sampleRate = espeak_ng_GetSampleRate()}};
    if (espeak_ng_Synthesize(text.constData(), text.size() + 1, 0, POS_CHARACTER, 0, espeakCHARS_UTF8,
                             nullptr, &recording)
        != ENS_OK)
        return std::nullopt;

    Speech& speech = recording.speech;
    const std::u32string codePoints = plain.toStdU32String();
    for (const espeak_EVENT& word : recording.words) {
        speech.addMark({unitsBefore(codePoints, word.text_position),
                        int(qint64(word.audio_position) * speech.sampleRate / 1000)});
    }
    speech.trim();
    return speech;
}

} // namespace

/// Takes the place of the audio library's function. Even when it only hands samples back, espeak-ng looks
/// for a sound server, whose client aborts in a process that may not connect to anything.
extern "C" void* create_audio_device_object(const char*, const char*, const char*)
{
    return nullptr;
}

int main()
{
    confine({.readablePaths = {ESPEAK_FOLDER}});
    espeak_ng_InitializePath(ESPEAK_FOLDER);
    if (espeak_ng_Initialize(nullptr) != ENS_OK
        || espeak_ng_InitializeOutput(ENOUTPUT_MODE_SYNCHRONOUS, 0, nullptr) != ENS_OK)
        return EXIT_FAILURE;
    espeak_SetSynthCallback(record);

    return serveRequests([](const Channel::Message& request, Channel& channel) {
        const auto speech = speak(Request::decode(request.bytes));
        channel.send(speech ? speech->encoded() : QByteArray());
    });
}
