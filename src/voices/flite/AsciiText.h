#pragma once

#include <QList>
#include <QString>

namespace voices {

/// A text as a voice that knows only English in ASCII can take it: accents dropped, Greek letters and
/// common signs in words, and no run of letters or punctuation long enough to overflow its buffers.
struct AsciiText
{
    explicit AsciiText(const QString& original);

    QByteArray bytes;
    /// For each byte, the character of the original that it stands for.
    QList<int> origins;
};

} // namespace voices
