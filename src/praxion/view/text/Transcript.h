#pragma once

#include "formats/SectionText.h"
#include "praxion/view/Renderer.h"

#include <QCoreApplication>

/// A section as a screen reader gets it: its text, cut into lines, with cues such as "Heading level 2"
/// put in, since plain text is all that can be passed on. An immutable value, slow to make.
/// Offsets count in this text, cues included.
class Transcript
{
    Q_DECLARE_TR_FUNCTIONS(Transcript)

public:
    using Extent = formats::TextExtent;

    enum class Unit { Character, Word, Sentence, Line, Paragraph };

    /// Something that a key steps to, with its cue.
    struct Landmark : Extent
    {
        using Kind = LandmarkKind;

        Kind kind = Kind::Heading;
        /// A link's address, or a picture's path. A recording and a summary are links without one.
        QString value;
        /// A picture's own words.
        QString description;
    };

    Transcript() = default;
    Transcript(std::shared_ptr<const formats::SectionText> source, const QList<PageLink>& links = {});

    int section() const { return m_source->spineIndex(); }
    const QString& text() const { return m_text; }
    QString textOf(Extent extent) const { return m_text.mid(extent.start, extent.length()); }
    int size() const { return int(m_text.size()); }

    /// With the white space that follows it. At the text's end, the last one; but no character.
    Extent unitAt(int offset, Unit unit) const;
    int lineNumberAt(int offset) const;
    /// The notes and captions that follow one another around `offset`, if it is in one.
    std::optional<Extent> notesAt(int offset) const;

    /// In reading order. A table is marked by its first row.
    const std::vector<Landmark>& landmarks() const { return m_landmarks; }
    const Landmark* landmarkAt(int offset, Landmark::Kind kind) const;

    /// A cue lies at the place of what it introduces.
    formats::Cfi placeAt(int offset) const { return m_source->placeAt(toSource(offset)); }
    formats::CaretPlace caretAt(int offset) const { return m_source->caretAt(toSource(offset)); }
    formats::CfiRange rangeOf(Extent extent) const;
    /// Before any cue there.
    int offsetOf(const formats::Cfi& place) const { return fromSource(m_source->offsetOf(place)); }
    int offsetOf(const formats::CaretPlace& caret) const { return fromSource(m_source->offsetOf(caret)); }
    Extent extentOf(const formats::CfiRange& range) const;
    /// Either end of a range whose other end is in another section.
    formats::Cfi rangeStartAt(int offset) const;
    formats::Cfi rangeEndAt(int offset) const;

private:
    struct Cue : Extent
    {
        int sourceOffset = 0;
    };
    class Writer;

    int toSource(int offset) const;
    int fromSource(int sourceOffset) const;
    void breakIntoLines();
    Extent lineAt(int offset) const;
    Extent paragraphAt(int offset) const;

    std::shared_ptr<const formats::SectionText> m_source = std::make_shared<formats::SectionText>();
    QString m_text;
    std::vector<Cue> m_cues;
    std::vector<int> m_lineStarts{0};
    std::vector<Landmark> m_landmarks;
};
