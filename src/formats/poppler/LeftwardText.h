#pragma once

#include "formats/decoder/Protocol.h"
#include "formats/poppler/PlacedText.h"

#include <memory>
#include <optional>

class PDFDoc;

namespace formats {

class GlyphOutlines;

/// Reads a page's text as poppler does, but for Hebrew and Arabic. Poppler has a point where its font draws
/// it from, which may be beside another letter, and says that its own letter ends there. Of what one glyph
/// stands for, it has the first letter on the left. Here points stand where their ink is, and letters in
/// their order.
class LeftwardText : public PlacedText
{
public:
    explicit LeftwardText(PDFDoc& document);
    ~LeftwardText() override;

    struct Point
    {
        PrintedLetters::Letter letter; ///< as wide as its ink, or as the letter that it belongs to
        QByteArray font;               ///< its name
        size_t next = 0;               ///< among the letters: the one that is drawn after it
        bool isAlone = false;          ///< in its glyph
    };

    /// Of the whole page.
    std::vector<Point> takePoints();

    void drawChar(GfxState* state, double x, double y, double dx, double dy, double originX, double originY,
                  CharCode code, int byteCount, const Unicode* characters, int count) override;
    void beginActualText(GfxState* state, const GooString* text) override;
    void endActualText(GfxState* state) override;

private:
    /// What one glyph or more stand for together: mostly a letter with its points.
    struct Cluster
    {
        explicit Cluster(std::u32string text);

        /// Takes in what reaches from `start` to `end`.
        void add(double start, double end, double y);

        std::u32string text;
        std::vector<Unicode> letters;                    ///< from left to right
        std::vector<std::pair<char32_t, size_t>> points; ///< each with the place of its letter among those
        double left = 0;
        double right = 0;
        double base = 0;
        int byteCount = 0;
    };

    void add(Cluster& cluster, GfxState& state, double x, double y, double width, CharCode code);
    void draw(GfxState& state, const Cluster& cluster);

    PDFDoc& m_document;
    std::unique_ptr<GlyphOutlines> m_outlines;
    std::optional<Cluster> m_cluster; ///< whose glyphs are being drawn
    std::vector<Point> m_points;
    std::vector<QRectF> m_letters; ///< in the order in which they are drawn
};

} // namespace formats
