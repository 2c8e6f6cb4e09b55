#pragma once

#include <QList>
#include <QString>

namespace voices {

/// One voice of one of the two programs that speak. A value.
struct Voice
{
    enum class Program {
        /// Most languages, and plainly a machine.
        Espeak,
        /// English alone, and much easier to follow.
        Flite,
    };

    Program program = Program::Espeak;
    /// What its program knows it by.
    QString key;
    QString name;
    /// Always with a region, such as "en-US".
    QString language;

    QString id() const { return (program == Program::Flite ? "flite." : "espeak.") + key; }
};

/// Those installed, the best first. Starts no program.
const QList<Voice>& deviceVoices();

/// Those that the publisher's service speaks with.
const QList<Voice>& serviceVoices();

/// Null if there is none.
const Voice* findVoice(const QList<Voice>& voices, const QString& id);

} // namespace voices
