#pragma once

// Small ways to make text that Qt lacks.

#include <QCollator>
#include <QStringList>

#include <algorithm>

/// The parts that are not empty, with `separator` between them.
inline QString joinNonEmpty(QStringList parts, const QString& separator)
{
    parts.removeAll(QString());
    return parts.join(separator);
}

/// "true" or "false", for the log and for analytics.
inline QString textOf(bool flag)
{
    return flag ? QStringLiteral("true") : QStringLiteral("false");
}

/// Orders names as people do: "Term 2" before "Term 10".
inline QCollator naturalOrder()
{
    // The C locale's collator compares neither numbers nor letters of either case.
    QCollator collator(QLocale().language() == QLocale::C ? QLocale(QLocale::English) : QLocale());
    collator.setNumericMode(true);
    return collator;
}

/// For scripts that leave no spaces between words.
inline bool isWordByItself(char32_t character)
{
    if (character < 0x0E00)
        return false;
    constexpr char32_t longVowelMark = 0x30FC;
    constexpr QChar::Script unspaced[] = {
        QChar::Script_Han, QChar::Script_Hiragana, QChar::Script_Katakana, QChar::Script_Thai,
        QChar::Script_Lao, QChar::Script_Khmer,    QChar::Script_Myanmar};
    return character == longVowelMark || std::ranges::count(unspaced, QChar::script(character)) > 0;
}
