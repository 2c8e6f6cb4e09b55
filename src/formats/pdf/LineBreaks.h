#pragma once

#include "formats/pdf/PageReader.h"

namespace formats {

bool isKorean(QChar letter);

/// What stands between the parts of a word that are parted behind `hyphen`. It goes on at `next` in `text`.
QString hyphenAt(const PageLetters& letters, int hyphen, const QString& text, int next,
                 const PageContext& context);

/// A line of a paragraph ends at `end` in `text`, and the next one begins at `start` in `next`, which is the
/// text of another page if it stands overleaf.
struct LineBreak
{
    const QString& text;
    int end;
    const QString& next;
    int start;

    /// Whether there is no blank: in an address or a program's name, at a dash, in scripts that have none
    /// between words, and in a Korean word that the title also has `elsewhere`. `before` is what was read.
    bool isWithoutBlank(QStringView before, const QString& elsewhere) const;

private:
    bool isTightDash(QChar dash, QChar beside) const;
    bool isWithinName(QStringView ending) const;
};

} // namespace formats
