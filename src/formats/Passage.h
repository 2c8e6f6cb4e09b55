#pragma once

#include "formats/Cfi.h"

#include <QByteArray>

#include <vector>

namespace formats {

/// Says where in the title each character of a passage came from.
class PositionMap
{
public:
    /// From `index` on, the passage's characters follow one another in the source, starting at `source`.
    void addRun(int index, Cfi source);
    void append(const PositionMap& next, int index);

    /// The place just before the character at `index`.
    Cfi before(int index) const;
    /// The place just after the character at `index`, in the same text node.
    Cfi after(int index) const;
    /// Of the characters from `start` until `end`. A PDF may have them in another order than they are read.
    CfiRange rangeOf(int start, int end) const;

    QByteArray toBytes() const;
    static PositionMap fromBytes(const QByteArray& bytes);

private:
    struct Run
    {
        int index;
        Cfi source;
    };

    Cfi placeInRunOf(int index, int shift) const;

    std::vector<Run> m_runs;
};

/// A paragraph, heading, cell or the like, with its white space collapsed.
struct Passage
{
    QString text;
    PositionMap positions;

    void append(const Passage& next, const QString& gap);
};

/// A picture in a title, and what the title says about it.
struct Figure
{
    Cfi location;      ///< of the image element
    QString imagePath; ///< in the archive
    QString captionTitle;
    QString captionBody;
    QString altText;
};

/// What can be searched in one spine item or page, in reading order.
struct SectionContent
{
    std::vector<Passage> passages;
    std::vector<Figure> figures;
};

} // namespace formats
