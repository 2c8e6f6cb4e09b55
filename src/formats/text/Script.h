#pragma once

#include <QString>

namespace formats {

/// What stands above or below its line, as it is written where all letters stand on it: "10²³", "CO₂", "x^k",
/// "e^(rt)". The page script writes what is copied in the same way.
struct Script
{
    enum class Height { Raised, Lowered };

    /// `before` and `after` are the text on either side, or as much of it as is known.
    static Script of(Height height, const QString& text, const QString& before, const QString& after);

    /// As many titles write it above the line, for want of a sign.
    static constexpr QChar degree = u'o';

    /// Null if Unicode has no such character.
    static QChar lifted(QChar character, Height height);
    /// The text, or a part of it, with as many characters as before.
    QString lifted(QString part) const;

    Height height = Height::Raised;
    bool isLifted = false;
    /// The signs before and after the text, for which the title has no characters.
    QString opening = {};
    QString closing = {};
    /// A dash is a minus but between the numbers of notes.
    bool isOfNotes = false;
};

} // namespace formats
