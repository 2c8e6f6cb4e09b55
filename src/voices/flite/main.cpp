// Speaks with the English voices of flite, which odd text can make overflow its heap.

#include "platform/process/Confinement.h"
#include "voices/flite/AsciiText.h"
#include "voices/values/Speech.h"

#include <QHash>
#include <flite/flite.h>

#include <memory>

// The voices' libraries come without headers. Each call after the first answers the same voice.
extern "C" {
cst_voice* register_cmu_us_awb(const char* folder);
cst_voice* register_cmu_us_rms(const char* folder);
cst_voice* register_cmu_us_slt(const char* folder);
}

using namespace voices;

namespace {

/// In seconds; none for a token that makes no sound.
std::optional<float> startOf(const cst_item* token)
{
    for (const cst_item* word = item_daughter(token); word; word = item_next(word)) {
        if (const cst_item* sound = path_to_item(word, "R:SylStructure.daughter1.daughter1.R:Segment"))
            return ffeature_float(sound, "p.end");
    }
    return std::nullopt;
}

void markWords(Speech& speech, const cst_utterance* utterance, const AsciiText& text)
{
    qsizetype position = 0;
    for (const cst_item* token = relation_head(utt_relation(utterance, "Token")); token;
         token = item_next(token)) {
        const QByteArrayView name = item_feat_string(token, "name");
        const qsizetype found = text.bytes.indexOf(name, position);
        if (found < 0 || name.isEmpty())
            continue;
        position = found + name.size();
        if (const auto seconds = startOf(token))
            speech.addMark({text.origins[found], int(*seconds * speech.sampleRate)});
    }
}

std::optional<Speech> speak(const Request& request)
{
    static const QHash<QString, cst_voice* (*)(const char*)> voices{
        {"awb", register_cmu_us_awb}, {"rms", register_cmu_us_rms}, {"slt", register_cmu_us_slt}};
    const auto voice = voices.value(request.voice);
    if (!voice)
        return std::nullopt;
    const AsciiText text(request.text);
    if (std::ranges::none_of(text.bytes, [](char byte) { return QChar::isLetterOrNumber(byte); }))
        return Speech();

    std::srand(1); // the breath in a voice is noise, and the same text should give the same sound
    const std::unique_ptr<cst_utterance, decltype(&delete_utterance)> utterance(
        flite_synth_text(text.bytes.constData(), voice(nullptr)), delete_utterance);
    const cst_wave* wave = utterance ? utt_wave(utterance.get()) : nullptr;
    if (!wave)
        return std::nullopt;
    Speech speech{wave->sample_rate, {wave->samples, wave->samples + wave->num_samples}};
    markWords(speech, utterance.get(), text);
    speech.trim();
    return speech;
}

} // namespace

int main()
{
    confine({});
    flite_init();
    return serveRequests([](const Channel::Message& request, Channel& channel) {
        const auto speech = speak(Request::decode(request.bytes));
        channel.send(speech ? speech->encoded() : QByteArray());
    });
}
