#include "voices/Scripts.h"

#include <QLocale>

#include <map>

namespace voices {
namespace {

/// Common for a text without letters. Han with kana among it is Japanese, and counts as Hiragana.
QChar::Script scriptOf(const QString& text)
{
    std::map<QChar::Script, int> letters;
    const std::u32string characters = text.toStdU32String();
    const auto isLetter = [&](size_t index) {
        return index < characters.size() && QChar::isLetter(characters[index]);
    };
    for (size_t index = 0; index < characters.size(); ++index) {
        const QChar::Script script = QChar::script(characters[index]);
        // A Greek letter by itself is a symbol, which every voice knows by name.
        const bool isSymbol = script == QChar::Script_Greek && !isLetter(index - 1) && !isLetter(index + 1);
        if (isLetter(index) && script > QChar::Script_Common && !isSymbol)
            ++letters[script == QChar::Script_Katakana ? QChar::Script_Hiragana : script];
    }
    if (letters.empty())
        return QChar::Script_Common;
    const auto most = std::ranges::max_element(letters, {}, [](const auto& entry) { return entry.second; });
    const bool isJapanese = most->first == QChar::Script_Han && letters.contains(QChar::Script_Hiragana);
    return isJapanese ? QChar::Script_Hiragana : most->first;
}

bool isWrittenIn(const QString& language, QChar::Script script)
{
    const QLocale::Language code = QLocale(language).language();
    if (script == QChar::Script_Common)
        return true;
    if (script == QChar::Script_Hiragana)
        return code == QLocale::Japanese;
    // The desktop has each language's own name in each of its scripts. The few without one are written in
    // Latin.
    const auto locales = QLocale::matchingLocales(code, QLocale::AnyScript, QLocale::AnyTerritory);
    return std::ranges::any_of(locales, [script](const QLocale& locale) {
        const QString name = locale.nativeLanguageName();
        return script == (name.isEmpty() ? QChar::Script_Latin : scriptOf(name));
    });
}

/// As Russian is in Cyrillic.
bool isLikeliestIn(QChar::Script script, const QString& language)
{
    const QLocale locale(language);
    return scriptOf(locale.nativeLanguageName()) == script
           && QLocale(QLocale::AnyLanguage, locale.script(), QLocale::AnyTerritory).language()
                  == locale.language();
}

const Voice* deviceVoiceFor(QChar::Script script, const QString& language)
{
    enum Fit { OfTheLanguage, Likeliest, Possible, None };
    const auto fitOf = [script, wanted = QLocale(language).language()](const Voice& voice) {
        if (!isWrittenIn(voice.language, script))
            return None;
        if (QLocale(voice.language).language() == wanted)
            return OfTheLanguage;
        if (isLikeliestIn(script, voice.language))
            return Likeliest;
        // Chinese characters sound different in each language.
        return script == QChar::Script_Han ? None : Possible;
    };
    const auto best = std::ranges::min_element(deviceVoices(), {}, fitOf);
    return fitOf(*best) == None ? nullptr : &*best;
}

} // namespace

bool canSay(const QString& language, const QString& text)
{
    return isWrittenIn(language, scriptOf(text));
}

const Voice* deviceVoiceFor(const QString& text, const QString& language)
{
    return deviceVoiceFor(scriptOf(text), language);
}

QString withoutUnknownLetters(QString text, const QString& language)
{
    std::map<QChar::Script, bool> knownScripts{{QChar::Script_Latin, true}};
    bool isKnown = true;
    for (qsizetype at = 0, length = 1; at < text.size(); at += length) {
        const bool isPair = text[at].isHighSurrogate() && at + 1 < text.size();
        length = isPair ? 2 : 1;
        const char32_t character =
            isPair ? QChar::surrogateToUcs4(text[at], text[at + 1]) : text[at].unicode();
        const QChar::Script script = QChar::script(character);
        if (script > QChar::Script_Common) {
            if (!knownScripts.contains(script))
                knownScripts[script] = deviceVoiceFor(script, language);
            isKnown = knownScripts[script];
        }
        // A letter of no script, such as the mark of a long vowel in Japanese, goes with those before it.
        if (!isKnown && (script > QChar::Script_Common || QChar::isLetter(character)))
            text.replace(at, length, QString(length, u' '));
    }
    return text;
}

} // namespace voices
