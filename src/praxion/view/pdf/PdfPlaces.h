#pragma once

#include "formats/pdf/PageLayout.h"
#include "praxion/view/Writing.h"

#include <QList>

#include <functional>
#include <optional>
#include <set>
#include <span>

/// Where the text of one page of a PDF stands, in points from the top left corner of the page as it is shown,
/// and what stands at a point. Offsets count in the page's text. A value.
class PdfPlaces
{
public:
    /// A line as it is read.
    struct Line
    {
        QRectF box;     ///< of its ink
        QRectF initial; ///< a letter before it that reaches beside the next lines
        /// As of a line that runs up or down the page.
        bool isUpright = false;
        bool isText = true; ///< and no note, head or foot
        bool isFootnote = false;
        bool isAside = false; ///< a footnote, or a figure within a paragraph

        /// Unlike what stands beside the text or below it.
        bool isMarkedWithText() const { return isText || (isAside && !isFootnote); }
        bool isTextOrAside() const { return isText || isAside; }
        bool isAny() const { return true; }
        bool isInCellOf(const Line& other) const { return row == other.row && cell == other.cell; }

        int row = 0;  ///< as formats::PageLine::Cell::row, or below 0 as formats::PageLine::formula
        int cell = 0; ///< as formats::PageLine::Cell::column
        QString words;
        size_t first = 0; ///< among the letters
        size_t end = 0;
        size_t column = 0; ///< among the page's
    };

    /// Lines of the text below one another, or of what stands around it.
    struct Column
    {
        QRectF box;
        QRectF room; ///< with what is free beside it
    };

    PdfPlaces() = default;
    PdfPlaces(const formats::PageLetters& page, formats::PageLayout layout);

    const QString& text() const { return m_text; }
    const std::vector<Line>& lines() const { return m_lines; }
    /// One step along the line as it is read: its script and a turned page both have a say.
    QPointF directionOf(const Line& line) const;

    /// Around what `range` takes in of each line.
    QList<QRectF> boxesOf(const formats::CfiRange& range) const;
    /// Around the first letter from `offset` on; null if none is left.
    QRectF letterFrom(int offset) const;
    /// A box without width.
    QRectF caretBox(const formats::CaretPlace& caret) const;

    /// The gap between two characters that a pointer at `point` means; none on a page without text.
    std::optional<formats::CaretPlace> gapAt(QPointF point) const;
    /// Where a drag begins and ends.
    std::optional<std::pair<formats::CaretPlace, formats::CaretPlace>> draggedOver(QPointF from,
                                                                                   QPointF to) const;
    /// The ends of the formula around `caret`, if there is one that is read as several lines; else `caret`
    /// twice.
    std::pair<formats::CaretPlace, formats::CaretPlace> allOfFormula(const formats::CaretPlace& caret) const;
    /// How much is marked before it, to compare it with others on the page. Footnotes come after the text.
    int depthOf(const formats::CaretPlace& caret) const;
    /// The first character that is read after it, and the last before it: beyond the text if there is none.
    int characterAfter(const formats::CaretPlace& caret) const;
    int characterBefore(const formats::CaretPlace& caret) const;
    bool isInText(const formats::CaretPlace& caret) const;
    /// On the other side of the notes that are read right after it, or before it if `step` is -1.
    formats::CaretPlace pastNotes(const formats::CaretPlace& caret, int step) const;
    /// The whole line that `point` lies on, or beside.
    QRectF lineAround(QPointF point) const;
    /// Where the first line starts that lies below and to the right of `corner`.
    std::optional<int> lineBelow(QPointF corner) const;
    /// What a link to `corner` means: that line, or the footnote or figure that stands before it.
    std::optional<int> targetAt(QPointF corner) const;
    /// Empty if there are none.
    formats::TextExtent lettersIn(const QRectF& area) const;

    /// Either end of the caret's line.
    std::optional<formats::CaretPlace> edgeOfLine(const formats::CaretPlace& caret, bool isEnd) const;
    /// The same place in the line before or after it.
    std::optional<formats::CaretPlace> besideInLine(const formats::CaretPlace& caret, int step) const;
    Writing writingAt(const formats::CaretPlace& caret) const;

private:
    /// Lines that were scanned askew are level in here. These lead in and out.
    QPointF levelled(QPointF point) const { return {point.x(), point.y() - m_slant * point.x()}; }
    QRectF levelled(const QRectF& box) const { return box.translated(0, -m_slant * box.center().x()); }
    QRectF asScanned(const QRectF& box) const { return box.translated(0, m_slant * box.center().x()); }

    /// With the accents and points that belong to it.
    struct Letter
    {
        int first = 0; ///< of its characters, as they are read
        int last = 0;
        QRectF box;
        size_t line = 0;
    };

    /// Right before or after a letter.
    struct Spot
    {
        size_t letter = 0;
        bool isAfter = false;

        size_t gap() const { return letter + (isAfter ? 1 : 0); }
        bool operator==(const Spot&) const = default;
    };

    std::pair<Spot, Spot> endsOfDrag(QPointF from, QPointF to) const;
    std::pair<Spot, Spot> endsInOneLine(QPointF from, QPointF to) const;
    const Line* firstBelow(QPointF corner, bool Line::*kind) const;
    void append(const formats::PageLine& line, const formats::PageLetters& page);
    std::vector<QRectF> stretchesOf(const std::set<size_t>& letters) const;
    QRectF caretOf(const Spot& spot) const;
    double distance(size_t line, QPointF point) const;
    const QRectF& columnOf(size_t line) const { return m_columns[m_lines[line].column].box; }
    /// The one that a pointer means, of those that are meant. There has to be such a line. Between two
    /// columns it is in the one on the side of `rest`, the column that the drag's other end is in.
    size_t lineAt(QPointF point, const QRectF& rest, bool (Line::*isMeant)() const) const;
    size_t lineAt(QPointF point, bool (Line::*isMeant)() const = &Line::isAny) const
    {
        return lineAt(point, {point, QSizeF()}, isMeant);
    }
    size_t inItsRow(size_t line, QPointF point) const;
    size_t nearestLine(QPointF point, const std::function<bool(const Line&)>& isMeant) const;
    /// How far a pointer is above or below it; 0 where it is beside it.
    double wayOff(size_t line, QPointF point) const;
    /// The same in the row of `line`.
    size_t partAt(size_t line, QPointF point) const;
    bool isLevel(size_t line, QPointF point) const;
    Spot spotIn(size_t line, QPointF point) const;
    /// Null if there is none.
    const Line* lastOfText() const;
    bool isBelowText(size_t line, QPointF point) const;
    Spot spotDraggedTo(size_t line, QPointF point) const;
    Spot spotBelowText(size_t line, QPointF point) const;
    int depthOf(const Spot& spot) const;
    Spot edgeOfCell(const Spot& spot, const Spot& other, bool isEnd) const;
    Spot outermost(const Spot& spot, QPointF point, QPointF other, bool isEnd) const;
    /// One that is read as several lines, or else a sum or the like. Empty if there is none.
    std::span<const Letter> formulaAround(size_t letter) const;
    std::optional<Spot> spotOf(const formats::CaretPlace& caret) const;
    double wayAt(size_t letter) const;
    formats::CaretPlace placeOf(const Spot& spot) const;

    QString m_text;
    double m_slant = 0; ///< as formats::PageLetters::slant
    formats::PageLayout m_layout;
    std::vector<Letter> m_letters; ///< in reading order
    std::vector<Line> m_lines;
    std::vector<Column> m_columns;
    std::vector<int> m_letterOf; ///< of each character; -1 if it is not seen
};
