/*
 * Settles which voice reads a title and turns text into speech with it. The language is fixed at
 * construction and decides the first voice; after that, only choose changes m_current, and it
 * accepts nothing that available does not list at that moment. For each text, speak compares
 * language and script with the current voice, then goes to the service or to a device voice in the
 * background.
 */
#include "praxion/speech/TitleVoices.h"

#include "praxion/library/LibraryBook.h"
#include "voices/Scripts.h"
#include "voices/Synthesizer.h"

using voices::Voice;

namespace {

using Quality = LXSpeechVoiceQualityEnum;

// Only the language code is normalised, and the region is kept: "eng_GB" becomes "eng-GB", its
// code "eng" is known as English, and the answer is "en-GB". A book of another type, or a code
// that Qt does not know, counts as English.
QString languageOf(const BookPtr& book)
{
    const auto* title = dynamic_cast<const LibraryBook*>(book.get());
    QString tag = title ? title->record().language.trimmed().replace('_', '-') : QString();
    const QString code = tag.section('-', 0, 0);
    // Titles also say "eng" or "EN", where voices say "en".
    const QLocale::Language language = QLocale::codeToLanguage(code.toLower());
    if (language == QLocale::AnyLanguage)
        return "en";
    return tag.replace(0, code.size(), QLocale::languageToCode(language));
}

LXSpeechVoice onDevice(const Voice& voice)
{
    return {LXSpeechVoice::deviceSynthId, voice.id(), voice.name, voice.language,
            voice.program == Voice::Program::Flite ? Quality::Enhanced : Quality::Default};
}

LXSpeechVoice atService(const Voice& voice)
{
    return {LXSpeechVoice::serviceSynthId, voice.id(), voice.name, voice.language, Quality::AIEnhanced};
}

/// The best first.
QList<Voice> deviceVoicesFor(const QString& language)
{
    QList<Voice> fitting = voices::deviceVoices();
    // The hyphen ends the code, so "en-GB" looks for "en-" and finds "en-US" too, but not a longer
    // code that merely begins with the same letters.
    fitting.removeIf([prefix = language.section('-', 0, 0) + '-'](const Voice& voice) {
        return !voice.language.startsWith(prefix);
    });
    return fitting;
}

// Empty samples count as a failure, like no speech at all. The second program gets one try, and
// its result stands whatever it is.
std::optional<voices::Speech> speakOnDevice(voices::Synthesizer& synthesizer, const Voice& voice,
                                            const QString& sentence)
{
    const QString text = voices::withoutUnknownLetters(sentence, voice.language);
    const auto speech = synthesizer.speak(voice, text);
    if (speech && !speech->samples.isEmpty())
        return speech;
    // A sentence that one program cannot say is left to the other.
    for (const Voice& other : deviceVoicesFor(voice.language)) {
        if (other.program != voice.program)
            return synthesizer.speak(other, text);
    }
    return speech;
}

} // namespace

// The fallback `first()` is evaluated even if a voice fits, so the device must have at least one
// voice. m_current needs m_language, which is declared before it.
TitleVoices::TitleVoices(const BookPtr& book)
    : m_language(languageOf(book)), m_synthesizer(std::make_shared<voices::Synthesizer>()), m_service(book),
      m_current(onDevice(deviceVoicesFor(m_language).value(0, voices::deviceVoices().first())))
{}

bool TitleVoices::mayUseService() const
{
    const auto status = serviceStatus().value();
    return status != LXCloudSpeechStatusEnum::NotAllowed && status != LXCloudSpeechStatusEnum::NotLicensed;
}

QList<LXSpeechVoice> TitleVoices::available() const
{
    QList<LXSpeechVoice> list;
    std::ranges::transform(voices::deviceVoices(), std::back_inserter(list), onDevice);
    if (mayUseService())
        std::ranges::transform(voices::serviceVoices(), std::back_inserter(list), atService);
    return list;
}

// Voices are matched by id alone, and the entry from the list is stored, not the caller's. An
// unknown id leaves m_current as it was.
bool TitleVoices::choose(const LXSpeechVoice& voice)
{
    const QList<LXSpeechVoice> list = available();
    const auto found = std::ranges::find(list, voice.id(), &LXSpeechVoice::id);
    return found != list.end() && std::exchange(m_current, *found) != *found;
}

bool TitleVoices::mayWorkAhead() const
{
    return m_current.isOnDevice() || serviceStatus().value() == LXCloudSpeechStatusEnum::Usable;
}

bool TitleVoices::canSay(const QString& text) const
{
    return voices::deviceVoiceFor(text, m_language);
}

Job<std::optional<voices::Speech>> TitleVoices::speak(QString text, QString language, std::stop_token stop)
{
    // Regions do not count here: "en-GB" text stays with an "en-US" voice. Another language counts
    // only if the device has a voice for it.
    const bool isOther = QLocale(language).language() != QLocale(m_current.language).language()
                         && !deviceVoicesFor(language).isEmpty();
    const bool fits = !isOther && voices::canSay(m_current.language, text);
    if (fits && !m_current.isOnDevice())
        co_return co_await m_service.speak(m_current.voiceId, text, stop);
    // A voice that fits is on the device by now, since the service's have returned above.
    const Voice* voice = fits ? findVoice(voices::deviceVoices(), m_current.voiceId)
                              : voices::deviceVoiceFor(text, isOther ? language : m_language);
    if (!voice)
        co_return std::nullopt;
    // The task shares ownership of the synthesizer, so it can outlast this object. The stop is
    // looked at once, before speaking starts.
    co_return co_await inBackground([synthesizer = m_synthesizer, voice, text, stop] {
        return stop.stop_requested() ? std::nullopt : speakOnDevice(*synthesizer, *voice, text);
    });
}
