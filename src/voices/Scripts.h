#pragma once

#include "voices/Voice.h"

namespace voices {

/// Whether `language`, such as "en-US", is written in the script of most of the text. A voice of any other
/// would pass over the words in silence, or spell them out.
bool canSay(const QString& language, const QString& text);

/// The device's best voice that can, of `language` if possible. Null if there is none.
const Voice* deviceVoiceFor(const QString& text, const QString& language);

/// The text with a space for each letter that no voice on the device knows, such as a Chinese one in an
/// English sentence. Any voice would only say what script it is, time and again.
QString withoutUnknownLetters(QString text, const QString& language);

} // namespace voices
