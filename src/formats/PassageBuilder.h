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
    /// Signs for which the source has no characters: those before the next word, and those after the last.
    void open(const QString& signs) { m_gap += signs; }
    void close(const QString& signs);
    /// What the page puts before the first words of the list's item at `place`.
    void openItem(const QString& marker, const Cfi& place);
    void closeItem() { m_marker.clear(); }
    void endPassage();
    /// The last one goes on.
    void resumePassage();

    std::vector<Passage> finish();

private:
    std::vector<Passage> m_passages;
    Passage m_current;
    /// Comes before the next word.
    QString m_gap;
    QString m_marker;
    Cfi m_item;
};

} // namespace formats
