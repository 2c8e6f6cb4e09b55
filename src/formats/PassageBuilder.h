#pragma once

#include "formats/Passage.h"

namespace formats {

/// Gathers source text into passages as a reader sees them: white space collapsed, invisible marks gone.
class PassageBuilder
{
public:
    /// `start` is the place of the first character of `text`.
    void append(QStringView text, const Cfi& start);
    /// `words` stand for the element at `place`.
    void appendElement(QStringView words, const Cfi& place);
    /// Parts two words where the source has no character for it, as at a line break.
    void appendGap();
    void endPassage();

    std::vector<Passage> finish();

private:
    std::vector<Passage> m_passages;
    Passage m_current;
    bool m_hasGap = false;
};

} // namespace formats
