#pragma once

#include "praxion/annotations/LetterText.h"

#include <map>
#include <memory>
#include <optional>

/// Sections of a title as one run of letters and digits without case, which is what a selection and the
/// title's text have in common, with the way back to places in the title.
class TitleLetters
{
public:
    /// Of the letters.
    using Stretch = formats::TextExtent;

    /// What pages may show or not: most have notes, and a selection leaves out the readings of words. It took
    /// them in once, though, and style sheets can hide the one and show the other. A printed page's head and
    /// foot are asides too: they stand elsewhere once it is set anew.
    enum class Extras { Notes, Asides };
    explicit TitleLetters(Extras extras) : m_extras(extras) {}

    /// Stands for a whole formula, which a selection spells in its own way.
    static constexpr QChar formula = QChar::ObjectReplacementCharacter;

    static QString of(QStringView text);

    /// In reading order; there may be gaps.
    void append(std::shared_ptr<const formats::SectionText> section);

    const QString& all() const { return m_letters; }
    LetterText text() const { return {m_letters, m_breaks}; }
    QStringView at(Stretch stretch) const;
    bool isWholeWords(Stretch stretch) const;

    /// Whether both ends lie in sections that were appended.
    bool has(const formats::CfiRange& range) const;

    /// The first letter at or after `place`.
    int indexOf(const formats::Cfi& place) const;
    Stretch stretchOf(const formats::CfiRange& range) const;

    /// As it is written, with all that is no letter but the blanks around it.
    QString textIn(const formats::CfiRange& range) const;

    formats::Cfi placeOf(int letter) const;
    /// For a stretch that is not empty. Takes in the punctuation that `words` begin and end with.
    formats::CfiRange rangeOf(Stretch stretch, QStringView words) const;

    /// What is so far from `letter` here as `range` is from `otherLetter` in another edition, if both say the
    /// same: a sign or a picture has no letters of its own.
    std::optional<formats::CfiRange> besideLetter(int letter, const TitleLetters& other, int otherLetter,
                                                  const formats::CfiRange& range) const;

private:
    struct Section
    {
        std::shared_ptr<const formats::SectionText> text;
        Stretch letters;
    };

    bool isLeftOut(const formats::TextSpan& span) const;
    const formats::SectionText& textAt(int index) const;
    int letterFrom(const Section& section, int offset) const;
    int startOf(int section) const;

    const Extras m_extras;
    QString m_letters;
    std::vector<Break> m_breaks;
    /// Where each letter stands in its section's text.
    std::vector<int> m_offsets;
    std::map<int, Section> m_sections;
};
