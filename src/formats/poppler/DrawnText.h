#pragma once

#include "formats/decoder/Protocol.h"

#include <poppler/OutputDev.h>

#include <memory>
#include <optional>
#include <utility>

class PDFDoc;

namespace formats {

class GlyphOutlines;
struct PlacedSigns;

/// Takes down the letters of a page in the order in which the file draws them, and the bars between them. All
/// in points from the page's top left corner.
class DrawnText : public OutputDev
{
public:
    explicit DrawnText(PDFDoc& document);
    ~DrawnText() override;

    /// Of the whole page. What is drawn in one line comes from left to right, as Qt Pdf has it.
    void moveTo(PrintedLetters& printed);

    bool upsideDown() override { return true; }
    bool useDrawChar() override { return true; }
    bool interpretType3Chars() override { return false; }

    // Poppler would draw patterns tile by tile, and shades in hundreds of stripes.
    bool useTilingPatternFill() override { return true; }
    bool tilingPatternFill(GfxState*, Gfx*, Catalog*, GfxTilingPattern*, const double*, int, int, int, int,
                           double, double) override
    {
        return true;
    }
    bool useShadedFills(int) override { return true; }
    bool functionShadedFill(GfxState*, GfxFunctionShading*) override { return true; }
    bool axialShadedFill(GfxState*, GfxAxialShading*, double, double) override { return true; }
    bool radialShadedFill(GfxState*, GfxRadialShading*, double, double) override { return true; }
    bool gouraudTriangleShadedFill(GfxState*, GfxGouraudTriangleShading*) override { return true; }
    bool patchMeshShadedFill(GfxState*, GfxPatchMeshShading*) override { return true; }

    void updateFont(GfxState* state) override;
    void beginStringOp(GfxState* state) override;
    void drawChar(GfxState* state, double x, double y, double dx, double dy, double originX, double originY,
                  CharCode code, int byteCount, const Unicode* characters, int count) override;
    void beginActualText(GfxState* state, const GooString* text) override;
    void endActualText(GfxState* state) override;
    void stroke(GfxState* state) override;
    void fill(GfxState* state) override { addShape(*state, 0); }
    void eoFill(GfxState* state) override { addShape(*state, 0); }
    void drawImage(GfxState* state, Object* file, Stream* data, int width, int height,
                   GfxImageColorMap* colors, bool interpolate, const int* maskedColors,
                   bool isInline) override;
    void drawImageMask(GfxState* state, Object* file, Stream* data, int width, int height, bool invert,
                       bool interpolate, bool isInline) override;

private:
    struct Font
    {
        int number = 0;
        double scale = 1; ///< by which its letters are larger than the file says
        double ascent = 0;
        double descent = 0;
        bool isDownward = false;
        bool isBitmap = false;
        bool misnamesSigns = false;
        const PlacedSigns* signs = nullptr; ///< if all its names are those of letters
    };

    /// What one operator draws.
    struct Show
    {
        size_t first = 0; ///< of its letters
        size_t told = 0;  ///< the one whose letters stand for it, too
        QPointF start;
        double firstWidth = 0; ///< of a glyph, or of its ink if it takes no room
        double lastWidth = 0;
        bool isMirrored = false; ///< as recognised words of Hebrew and Arabic are
        bool isUnseen = false;   ///< as all recognised words are, over a picture of them or below it
        bool isBegun = false;
        bool isSeen = false; ///< Qt Pdf skips blanks that are drawn by themselves

        void add(QPointF place, double width, bool showsInk)
        {
            if (!std::exchange(isBegun, true)) {
                start = place;
                firstWidth = width;
            }
            lastWidth = width;
            isSeen |= showsInk;
        }
    };

    /// What several glyphs stand for together.
    struct Cluster
    {
        std::u32string text;
        std::optional<size_t> show; ///< the first that draws it
        size_t first = 0;           ///< of its letters
        QRectF box;
    };

    PrintedLetter glyphFrom(const GfxState& state, QPointF start, QPointF end, char32_t character) const;
    GlyphOutlines& outlines();
    bool isSign(GfxState& state, CharCode code);
    std::pair<double, double> inkOf(GfxState& state, CharCode code);
    void share(size_t first, const QRectF& box);
    void placePoints();
    std::vector<PrintedLetter> sortedLetters() const;
    void cover(const QRectF& box);
    void addShape(const GfxState& state, double thickness);
    void addBars(const GfxState& state);
    void addBar(QRectF box);
    void addWall(const QRectF& box);
    void addDot(const QRectF& box);

    PDFDoc& m_document;
    std::unique_ptr<GlyphOutlines> m_outlines;
    std::vector<QByteArray> m_fonts;
    Font m_font;
    std::vector<PrintedLetter> m_letters;
    int m_pictureCount = 0;       ///< of those after some text
    QPointF m_end;                ///< of the last one, on its line
    std::vector<size_t> m_points; ///< those of the letters that are points drawn by themselves
    std::vector<Show> m_shows;
    std::optional<Cluster> m_cluster; ///< that is being drawn
    std::vector<QRectF> m_bars;
    std::vector<QRectF> m_walls;
    std::vector<QRectF> m_dots;
    QRectF m_lastLine;
};

} // namespace formats
