#pragma once

// What passes between `Decoder` and its programs, pellora-decoder and pellora-poppler. This is the only file
// of this folder that the rest of Pellora includes.

#include "platform/process/Packing.h"

#include <QRectF>
#include <QUrl>

#include <algorithm>
#include <cmath>

namespace formats {

/// Begins a request. Beside each are its arguments, and its reply.
///
/// An empty message is answered with another, once the program is ready. *Pixels* are two messages: a
/// `PixelLayout`, and rows of 32 bits a pixel.
enum class Request : quint8 {
    OpenPdf,       ///< (the open file) -> PdfSummary
    PageSizes,     ///< (first page, count) -> a QSizeF for each of them
    PageLabels,    ///< () -> a QString for each page
    Outline,       ///< () -> PdfOutlineEntry, parents first
    PageText,      ///< (page, the one wanted next or -1) -> QString
    PageLetters,   ///< (the same) -> PrintedLetters; for pellora-poppler, which also knows OpenPdf
    TextBetween,   ///< (page, start, end) -> PrintedText
    PageLinks,     ///< (page) -> each PdfLink
    DrawPage,      ///< (page, size) -> pixels
    MeasureBitmap, ///< (data) -> QSize
    DrawPicture,   ///< (data, bounds) -> pixels
    DrawPart,      ///< (data, size, clip) -> pixels
    ReadFormulas,  ///< (a QString for each) -> the same: as formats::readFormulas
};

/// Stands in a page's text for a hyphen at the end of a line, which no line feed follows.
constexpr QChar brokenWord(0xFFFE);
/// Is not seen, and parts no word. Stands where the page has a character of its own for an accent, which the
/// text has on its letter.
constexpr QChar wordJoiner(0x2060);

/// The largest picture that is decoded or sent.
constexpr qint64 mostDecodedPixels = 50'000'000;

/// Of Hebrew or Arabic.
inline bool isLeftward(char32_t character)
{
    constexpr char32_t first = 0x590;
    const QChar::Direction direction = character < first ? QChar::DirL : QChar::direction(character);
    return direction == QChar::DirR || direction == QChar::DirAL;
}

/// Whether it stands above or below a letter of those.
inline bool isPoint(char32_t character)
{
    return QChar::isMark(character) && character >= 0x0590 && character < 0x0700;
}

/// Whether it stands above or below a letter of Latin, Greek or Cyrillic.
inline bool isDiacritic(char32_t character)
{
    constexpr char32_t joiner = 0x034F; // which nobody sees
    return character >= 0x0300 && character < 0x0370 && character != joiner;
}

/// Whether a file may give out a sign of formulas as that character: "θ" as "¹", or "≤" as "f".
inline bool isMistakenFor(char32_t character, char32_t sign)
{
    const bool isLatin = character < 0x80 ? QChar::isLetterOrNumber(character)
                                          : character > 0xA0 && character <= 0xFF && sign != U'μ';
    return isLatin
           && (QChar::script(sign) == QChar::Script_Greek
               || (sign > 0xFF && QChar::category(sign) == QChar::Symbol_Math));
}

/// Whether a character only tells how large the bracket, root or sum before it is. Behind a letter, it may
/// have a meaning.
inline bool isSizeOf(char32_t sign, char32_t character)
{
    return character >= 0xFE00 && character <= 0xFE0D
           && (QChar::isPunct(sign) || QChar::category(sign) == QChar::Symbol_Math);
}

/// As Chinese and Japanese letters and signs do, which are as wide as their type is large.
inline bool fillsSquare(char32_t character)
{
    constexpr std::pair<char32_t, char32_t> blocks[] = {{0x2E80, 0xA4CF}, {0xF900, 0xFAFF},
                                                        {0xFE10, 0xFE1F}, {0xFE30, 0xFE6F},
                                                        {0xFF00, 0xFF60}, {0x20000, 0x3FFFF}};
    return std::ranges::any_of(
        blocks, [&](const auto& block) { return block.first <= character && character <= block.second; });
}

struct PixelLayout
{
    QSize size; ///< empty when nothing could be drawn
    bool hasAlpha = false;

    static auto fields(auto& self) { return std::tie(self.size, self.hasAlpha); }
};

struct PdfSummary
{
    bool isProtected = false;
    int pageCount = 0; ///< 0 for a file that can't be read
    QString title;
    QString author;
    QString date;
    QString subject;

    static auto fields(auto& self)
    {
        return std::tie(self.isProtected, self.pageCount, self.title, self.author, self.date, self.subject);
    }
};

struct PdfOutlineEntry
{
    QString title;
    int depth = 0;
    int page = -1;
    QPointF target; ///< null for the whole page
    // These are not for the decoder to say.
    int offset = 0;  ///< into the page's text
    QString standIn; ///< names an entry without a title

    static auto fields(auto& self)
    {
        return std::tie(self.title, self.depth, self.page, self.target, self.offset, self.standIn);
    }
};

/// A part of a page's text, as Qt Pdf has it.
struct PrintedText
{
    QString characters;
    std::vector<QRectF> runs; ///< the box of each stretch that is drawn in one go, in the order of the text
    /// Behind a glyph that was left out, Qt Pdf gives the runs of characters nearby.
    bool areRunsNearby = false;

    static auto fields(auto& self) { return std::tie(self.characters, self.runs, self.areRunsNearby); }
};

/// Where a letter of a PDF's page is printed, and in which type.
struct Letter
{
    QRectF box;      ///< as high as its line, in points from the top left corner of the page as it is shown
    int font = -1;   ///< among those of the page
    double size = 0; ///< of the type, in points
    int turns = 0;   ///< clockwise, by quarters, from standing upright
    double foot = 0; ///< the height of what it stands on, as if its line ran to the right
    double hang = 0; ///< how far a large sign is drawn above its line, in sizes of the type
    /// How much wider it was drawn than its type is, to fill the place where a program recognised it in a
    /// picture; 0 for a letter that is seen.
    double stretch = 0;

    bool isRecognised() const { return stretch > 0; }
    /// Then only its word's place is known.
    bool isStretched() const { return isRecognised() && std::abs(stretch - 1) > 0.001; }
};

struct PrintedLetter : Letter
{
    char32_t character = 0; ///< 0 if the file names none
    quint32 code = 0;       ///< in its font; 0 if its glyph has others, too
};

/// What poppler tells of a page's letters, which it has in an order of its own. Blanks are left out.
struct PrintedLetters
{
    std::vector<PrintedLetter> letters;
    std::vector<QByteArray> fonts;
    std::vector<QRectF> bars;  ///< thin and level, as between the parts of a fraction
    std::vector<QRectF> walls; ///< thin and upright, as between the columns of a table
    std::vector<QRectF> dots;  ///< or small squares, as browsers draw them before the items of lists
    QSizeF pageSize;           ///< as it is shown

    static auto fields(auto& self)
    {
        return std::tie(self.letters, self.fonts, self.bars, self.walls, self.dots, self.pageSize);
    }
};

/// Where a link lies on its page, and where it leads: to `url`, or else to `target` on `page`.
struct PdfLink
{
    QRectF area;
    QUrl url;
    int page = 0;
    QPointF target; ///< null for the whole page

    static auto fields(auto& self) { return std::tie(self.area, self.url, self.page, self.target); }
};

} // namespace formats
