#include "voices/Voice.h"

#include <QDirIterator>
#include <QLocale>

namespace voices {
namespace {

/// Whether what espeak-ng has for a language is no speech that anyone could follow: it reads Chinese tones as
/// English numbers, names Japanese characters and Konkani vowels instead of saying them, leaves out the
/// vowels of Hebrew, and takes Thai and Burmese letters in the order in which they are written.
bool isGarbled(const QString& language)
{
    static const QStringList garbled{"zh", "ja", "kok", "he", "th", "my"};
    return garbled.contains(language.section('-', 0, 0));
}

/// Empty for a language that the desktop could not name.
QString tagWithRegion(const QString& tag)
{
    static const QRegularExpression region("^([a-z]{2}|[0-9]{3})$",
                                           QRegularExpression::CaseInsensitiveOption);
    const QStringList parts = tag.split('-');
    const QLocale::Language language = QLocale::codeToLanguage(parts.first());
    const QLocale likeliest(language);
    if (language == QLocale::AnyLanguage || likeliest.language() != language)
        return {};
    return QLocale::languageToCode(language) + '-'
           + (parts.value(1).contains(region) ? parts[1].toUpper()
                                              : QLocale::territoryToCode(likeliest.territory()));
}

/// A voice's file has a line "name <words>", and one "language <tag> [priority]" for each that it speaks.
Voice readEspeakVoice(const QDir& folder, const QString& path)
{
    Voice voice{Voice::Program::Espeak, folder.relativeFilePath(path)};
    QFile file(path);
    file.open(QIODevice::ReadOnly);
    while (!file.atEnd() && (voice.name.isEmpty() || voice.language.isEmpty())) {
        const QString line = QString::fromUtf8(file.readLine()).section("//", 0, 0).simplified();
        if (line.startsWith("name "))
            voice.name = line.section(' ', 1);
        else if (line.startsWith("language ") && voice.language.isEmpty())
            voice.language = tagWithRegion(line.section(' ', 1, 1));
    }
    return voice;
}

QList<Voice> readDeviceVoices()
{
    const QDir folder(ESPEAK_FOLDER "/lang");
    QList<Voice> voices;
    for (QDirIterator files(folder.path(), QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        Voice voice = readEspeakVoice(folder, files.next());
        if (!voice.language.isEmpty() && !isGarbled(voice.language))
            voices.append(std::move(voice));
    }
    // A language's plain voice has the shortest name, such as "fr" beside "fr-BE".
    std::ranges::sort(voices, {}, [](const Voice& voice) { return voice.key.section('/', -1); });
    voices.prepend({Voice::Program::Flite, "awb", "Angus", "en-US"});
    return voices;
}

} // namespace

const QList<Voice>& deviceVoices()
{
    static const QList<Voice> voices = readDeviceVoices();
    return voices;
}

const QList<Voice>& serviceVoices()
{
    static const QList<Voice> voices{{Voice::Program::Flite, "rms", "Robin", "en-US"},
                                     {Voice::Program::Flite, "slt", "Stella", "en-US"}};
    return voices;
}

const Voice* findVoice(const QList<Voice>& voices, const QString& id)
{
    const auto found = std::ranges::find(voices, id, &Voice::id);
    return found == voices.end() ? nullptr : &*found;
}

} // namespace voices
