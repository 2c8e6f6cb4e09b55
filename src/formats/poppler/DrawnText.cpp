#include "formats/poppler/DrawnText.h"

#include "formats/poppler/GlyphOutlines.h"
#include "formats/poppler/SignWidths.h"

#include <poppler/GfxFont.h>
#include <poppler/GfxState.h>
#include <poppler/GlobalParams.h>
#include <poppler/PDFDoc.h>
#include <poppler/UTF.h>

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <span>

namespace formats {
namespace {

QPointF placeOn(const GfxState& state, double x, double y)
{
    QPointF place;
    state.transform(x, y, &place.rx(), &place.ry());
    return place;
}

/// Clockwise, by quarters. Letters that are seen in a mirror stand upright.
int turnsOf(const GfxState& state)
{
    QPointF along, up;
    state.getFontTransMat(&along.rx(), &along.ry(), &up.rx(), &up.ry());
    if (std::abs(along.x()) >= std::abs(along.y()))
        return along.x() < 0 && up.y() > 0 ? 2 : 0;
    return along.y() > 0 ? 1 : 3;
}

constexpr int invisible = 3;          // among the ways to draw text
constexpr double thinnestBlank = 0.1; // in units of the type's size

void reachTo(QRectF& box, QPointF place)
{
    box.setCoords(std::min(box.left(), place.x()), std::min(box.top(), place.y()),
                  std::max(box.right(), place.x()), std::max(box.bottom(), place.y()));
}

/// TeX may draw a line below words, or for a gap to fill in, in short pieces, each of which begins on the
/// last. The corners of a table's cells begin where a line ends.
bool goesOnIn(const QRectF& line, const QRectF& piece)
{
    constexpr double slack = 0.01, leastShared = 0.1;
    return piece.left() > line.left() && piece.left() < line.right() - leastShared
           && std::abs(piece.top() - line.top()) < slack && std::abs(piece.bottom() - line.bottom()) < slack;
}

/// How large the type of a bitmap font is, in units of its own. Small letters and numbers are half as wide,
/// on average.
double sizeOf(const GfxFont& font)
{
    double total = 0, usual = 0;
    int count = 0, usualCount = 0;
    for (int byte = 0; byte < 256; ++byte) {
        const auto [character, width] = glyphAt(font, byte);
        if (width <= 0)
            continue;
        total += width;
        ++count;
        if (QChar::isLower(character) || QChar::isDigit(character)) {
            usual += width;
            ++usualCount;
        }
    }
    return usualCount > 0 ? 2 * usual / usualCount : 2 * total / std::max(count, 1);
}

bool runsRightward(const PrintedLetter& letter)
{
    return QChar::isDigit(letter.character) || QChar::direction(letter.character) == QChar::DirL
           || letter.character == U'%';
}

/// Programs that recognise Hebrew and Arabic draw each word from its right end, also numbers and Latin words.
/// Those are seen to run the other way.
void turnRightward(std::span<PrintedLetter> word)
{
    const auto isLeftwardLetter = [](const PrintedLetter& letter) { return isLeftward(letter.character); };
    for (auto start = word.begin(); start != word.end();) {
        const auto first = std::find_if(start, word.end(), runsRightward);
        start = std::find_if(first, word.end(), isLeftwardLetter);
        const auto end =
            std::find_if(std::reverse_iterator(start), std::reverse_iterator(first), runsRightward).base();
        QRectF room;
        for (auto letter = first; letter != end; ++letter)
            room |= letter->box;
        for (auto letter = first; letter != end; ++letter)
            letter->box.moveLeft(room.left() + room.right() - letter->box.right());
    }
}

/// Whether Qt Pdf takes a word for one that runs leftward: if it has as many parts that do as others.
bool isMostlyLeftward(std::span<const PrintedLetter> word)
{
    int leftward = 0, rightward = 0, last = 0;
    for (const PrintedLetter& letter : word) {
        const int way = isLeftward(letter.character) ? -1 : runsRightward(letter) ? 1 : 0;
        leftward += way < 0 && last >= 0 ? 1 : 0;
        rightward += way > 0 && last <= 0 ? 1 : 0;
        last = way;
    }
    return leftward > 0 && leftward >= rightward;
}

/// Macs name all that a glyph can stand for, such as each kind of blank. TeX may tell how large a bracket is.
std::u32string withoutOthers(std::u32string text)
{
    if (text.size() == 2 && isSizeOf(text[0], text[1]))
        text.pop_back();
    const auto isHyphen = [](char32_t each) {
        return each == U'-' || each == QChar::SoftHyphen || each == U'‐';
    };
    if (std::ranges::all_of(text, isHyphen) || std::ranges::all_of(text, qOverload<char32_t>(QChar::isSpace)))
        text = text.substr(0, 1);
    return text;
}

/// Empty if there is none.
std::string nameOf(const GfxFont& font, CharCode code)
{
    const char* name = font.isCIDFont() || code > 0xFF
                           ? nullptr
                           : static_cast<const Gfx8BitFont&>(font).getCharName(int(code));
    return name ? name : "";
}

/// Many files tell of a sign of a formula nothing but the name of its glyph, and some versions of Ghostscript
/// give it out as another. Macs give some out as nothing, or as their logo.
std::u32string asNamed(const std::string& name, char32_t sign, CharCode code, std::u32string told)
{
    if (told.size() > 1 || name.empty())
        return told;
    const bool isUntold = told.empty() || told[0] == 0 || QChar::category(told[0]) == QChar::Other_PrivateUse;
    if (sign != 0 && (isUntold || told[0] == code))
        return {sign};
    const char32_t named = globalParams->mapNameToUnicodeText(name.c_str());
    return named != 0 && (isUntold || isMistakenFor(told[0], named)) ? std::u32string(1, named) : told;
}

/// A sign that has the name of a character which is drawn in more parts.
struct MisnamedSign
{
    char32_t name;
    int parts; ///< of that character
    char32_t sign;
};

constexpr MisnamedSign misnamedSigns[] = {{U'ð', 2, U'('}, {U'Þ', 2, U')'}, {U'þ', 2, U'+'}, {U'¼', 4, U'='},
                                          {U':', 2, U'.'}, {U';', 2, U','}, {U'=', 2, U'/'}};

/// Many journals are set with fonts that name a sign by its place in TeX's, as in "C21", or else by what has
/// its code in others.
std::u32string asDrawn(GfxState& state, GlyphOutlines& outlines, CharCode code, std::u32string told)
{
    const auto& font = static_cast<const Gfx8BitFont&>(*state.getFont());
    const QByteArrayView name(font.getCharName(int(code)));
    const bool hasSigns = !font.getName()->ends_with("_MI"); // which has Greek letters there
    bool isNumber = false;
    const size_t place = name.startsWith('C') ? name.sliced(1).toUInt(&isNumber) : 0;
    if (isNumber && hasSigns && place <= U' ') {
        const bool isLarge = outlines.shapeOf(state, code).foot < -0.5 * state.getTransformedFontSize();
        return {signsOfTex(isLarge ? TexOrder::Large : TexOrder::Signs).at(place).character};
    }
    for (const auto& [character, parts, sign] : misnamedSigns) {
        if (told == std::u32string(1, character)) {
            const int drawn = outlines.shapeOf(state, code).parts;
            return drawn > 0 && drawn < parts ? std::u32string(1, sign) : told;
        }
    }
    return told;
}

} // namespace

DrawnText::DrawnText(PDFDoc& document) : m_document(document) {}

DrawnText::~DrawnText() = default;

void DrawnText::updateFont(GfxState* state)
{
    constexpr double highest = 1.2; // some fonts tell it in units of their own
    const GfxFont* font = state->getFont().get();
    if (!font)
        return;
    const bool isBitmap = font->getType() == fontType3;
    QByteArray name = QByteArray::fromStdString(font->getName().value_or(std::to_string(font->getID()->num)));
    FormulaFont formulas;
    if (isBitmap)
        formulas = formulaFontByWidths(*font);
    else if (!font->isCIDFont())
        formulas.signs = placedSignsOf(name.toStdString());
    if (isBitmap && formulas.signs)
        name.prepend(formulas.signs->font);
    const auto known = std::ranges::find(m_fonts, name);
    m_font = {.number = int(known - m_fonts.begin()),
              .ascent = std::min(font->getAscent(), highest),
              .descent = font->getDescent(),
              .isDownward = font->getWMode() != 0,
              .isBitmap = isBitmap,
              .misnamesSigns = !font->isCIDFont() && name.contains("+Adv"),
              .signs = formulas.signs};
    if (known == m_fonts.end())
        m_fonts.push_back(name);
    if (m_font.isBitmap) {
        // Browsers draw the letters of their outlines. The units of those tell how large the type is.
        constexpr double largestUnit = 0.002;
        const double* matrix = font->getFontMatrix();
        const double size = formulas.size > 0 ? formulas.size : sizeOf(*font);
        if (size > 0 && std::abs(matrix[0]) > largestUnit)
            m_font.scale = size * std::abs(matrix[3] / matrix[0]);
    }
}

void DrawnText::beginStringOp(GfxState* /*state*/)
{
    const size_t index = m_shows.size();
    if (m_cluster && !m_cluster->show)
        m_cluster->show = index;
    m_shows.push_back({.first = m_letters.size(), .told = m_cluster ? *m_cluster->show : index});
}

void DrawnText::drawChar(GfxState* state, double x, double y, double dx, double dy, double /*originX*/,
                         double /*originY*/, CharCode code, int byteCount, const Unicode* characters,
                         int count)
{
    constexpr size_t mostLetters = 50'000; // nobody reads as many
    if (m_shows.empty() || m_letters.size() > mostLetters)
        return;
    const double space = state->getCharSpace() + (byteCount == 1 && code == ' ' ? state->getWordSpace() : 0);
    double spaceX = 0, spaceY = 0; // behind the letter
    state->textTransformDelta(m_font.isDownward ? 0 : space * state->getHorizScaling(),
                              m_font.isDownward ? space : 0, &spaceX, &spaceY);
    const QPointF start = placeOn(*state, x, y), end = placeOn(*state, x + dx - spaceX, y + dy - spaceY);

    const std::string name = nameOf(*state->getFont(), code);
    const NamedSign sign = m_font.signs ? m_font.signs->at(code) : signNamed(name);
    const bool isPlaced = m_font.signs && sign.character != 0;
    const std::u32string told = withoutOthers({characters, characters + count});
    std::u32string own =
        isPlaced ? std::u32string{sign.character} : asNamed(name, sign.character, code, told);
    if (m_font.misnamesSigns)
        own = asDrawn(*state, outlines(), code, std::move(own));
    if (own.size() == 1 && own.front() == code && QChar::isSpace(code) && isSign(*state, code))
        own.clear();
    const std::u32string& text = m_cluster ? m_cluster->text : own;
    const bool isUsualBlank = count == 1 && !own.empty() && QChar::isSpace(own.front());
    if (isUsualBlank && text == U"\u00AD")
        return; // browsers draw it where a word might have been broken
    PrintedLetter glyph = glyphFrom(*state, start, end, text.empty() ? 0 : text.front());
    glyph.code = text.size() > 1 || isUsualBlank ? 0 : code;
    if (isPlaced && told.size() == 1)
        glyph.code = told.front(); // as Qt Pdf has it
    if (sign.isLarge)
        glyph.hang = outlines().hangOf(*state, code);
    const bool isPointAlone = glyph.turns == 0 && !text.empty() && std::ranges::all_of(text, isPoint);
    const bool isAccent =
        glyph.turns == 0 && !m_font.isBitmap && text.size() == 1 && isDiacritic(text.front());
    double width = std::hypot(end.x() - start.x(), end.y() - start.y());
    const bool takesRoom = width > 0.01;
    if (isPointAlone || isAccent || !takesRoom) {
        const auto [left, right] = inkOf(*state, code);
        const QPointF inkStart = placeOn(*state, x + left, y), inkEnd = placeOn(*state, x + right, y);
        if (isPointAlone || isAccent) {
            glyph.box.setLeft(inkStart.x());
            glyph.box.setRight(inkEnd.x());
        }
        if (!takesRoom) // Qt Pdf then measures the ink, and rounds it down.
            width = 0.99 * std::hypot(inkEnd.x() - inkStart.x(), inkEnd.y() - inkStart.y());
    }
    QPointF along, up;
    state->getFontTransMat(&along.rx(), &along.ry(), &up.rx(), &up.ry());
    // Qt Pdf takes the mean of how far letters are stretched to the side and upward. Recognised ones are.
    const double scaling = state->getHorizScaling() * std::hypot(along.x(), along.y());
    if (takesRoom && scaling > 0) {
        glyph.stretch = scaling / std::hypot(up.x(), up.y());
        width *= (1 + 1 / glyph.stretch) / 2;
    }
    m_shows.back().add(start, width, text.empty() || !QChar::isSpace(text.front()));
    m_shows.back().isMirrored = along.x() * up.y() - along.y() * up.x() > 0;
    m_shows.back().isUnseen = state->getRender() == invisible;
    if (!m_letters.empty() && (start - m_end).manhattanLength() < thinnestBlank * glyph.size)
        reachTo(m_letters.back().box, start);
    m_end = end;

    if (!m_cluster || m_cluster->box.isNull()) {
        const size_t first = m_letters.size();
        for (const char32_t character : text.empty() ? std::u32string(1, 0) : text) {
            if (isPointAlone)
                m_points.push_back(m_letters.size());
            glyph.character = character;
            m_letters.push_back(glyph);
        }
        if (!m_cluster)
            return share(first, glyph.box);
        m_cluster->first = first;
    }
    // The glyph of a point takes no room, and is drawn from anywhere.
    QRectF& box = m_cluster->box;
    if (box.isEmpty())
        box = glyph.box;
    else if (!glyph.box.isEmpty())
        box |= glyph.box;
}

/// What is drawn from `start` to `end`, without its character.
PrintedLetter DrawnText::glyphFrom(const GfxState& state, QPointF start, QPointF end,
                                   char32_t character) const
{
    const QPointF way = end - start;
    const bool fitsSquare = m_font.isBitmap && fillsSquare(character);
    const double size =
        fitsSquare ? std::hypot(way.x(), way.y()) : state.getTransformedFontSize() * m_font.scale;
    const int turns = (turnsOf(state) + (m_font.isDownward ? 1 : 0)) & 3;
    // A line that runs downward goes through the middle of its letters.
    const auto [above, below] = m_font.isDownward ? std::pair(0.5, -0.5)
                                : fitsSquare      ? std::pair(0.88, -0.12)
                                                  : std::pair(m_font.ascent, m_font.descent);
    const QPointF up = std::array{QPointF(0, -1), QPointF(1, 0), QPointF(0, 1), QPointF(-1, 0)}[turns];
    const QPointF along = turns % 2 == 0 ? QPointF(way.x(), 0) : QPointF(0, way.y());
    return {{.box = QRectF(start + above * size * up, start + along + below * size * up).normalized(),
             .font = m_font.number,
             .size = size,
             .turns = turns,
             .foot = -QPointF::dotProduct(start, up)}};
}

GlyphOutlines& DrawnText::outlines()
{
    if (!m_outlines)
        m_outlines = std::make_unique<GlyphOutlines>(m_document);
    return *m_outlines;
}

/// Whether the code of a blank stands for something else, as those of TeX's largest brackets do, and in its
/// bitmap fonts that of "fi". Poppler doesn't know their names.
bool DrawnText::isSign(GfxState& state, CharCode code)
{
    if (m_font.isBitmap)
        return code < U' ';
    if (state.getFont()->isCIDFont())
        return false;
    const char* name = static_cast<const Gfx8BitFont&>(*state.getFont()).getCharName(int(code));
    return name && globalParams->mapNameToUnicodeText(name) == 0 && outlines().inkOf(state, code);
}

std::pair<double, double> DrawnText::inkOf(GfxState& state, CharCode code)
{
    // Most fonts draw a point to the right, to stand in the middle of its letter.
    const double usualReach = 0.33 * state.getFontSize();
    return outlines().inkOf(state, code).value_or(std::pair(usualReach, usualReach));
}

/// Letters of one glyph share its room. A point has that of its letter.
void DrawnText::share(size_t first, const QRectF& box)
{
    const std::span letters = std::span(m_letters).subspan(first);
    if (letters.size() == 1) {
        letters.front().box = box;
        return;
    }
    const auto isLetter = [](const PrintedLetter& letter) { return !isPoint(letter.character); };
    const auto count = std::max<ptrdiff_t>(std::ranges::count_if(letters, isLetter), 1);
    const bool isLeftward = std::ranges::any_of(letters, formats::isLeftward, &PrintedLetter::character);
    ptrdiff_t index = -1;
    for (PrintedLetter& letter : letters) {
        index += isLetter(letter) ? 1 : 0;
        const ptrdiff_t step = std::max<ptrdiff_t>(index, 0);
        const bool isBackward = isLeftward || letter.turns > 1;
        const double share = double(isBackward ? count - 1 - step : step) / double(count);
        letter.box =
            letter.turns % 2 == 0
                ? QRectF(box.x() + share * box.width(), box.y(), box.width() / double(count), box.height())
                : QRectF(box.x(), box.y() + share * box.height(), box.width(), box.height() / double(count));
    }
}

void DrawnText::beginActualText(GfxState* /*state*/, const GooString* text)
{
    Unicode* characters = nullptr;
    const int count = TextStringToUCS4(text->toStr(), &characters);
    std::u32string letters(characters, characters + count);
    gfree(characters);
    if (count > 1) // of a ligature
        std::erase(letters, U'\u00AD');
    if (!letters.empty()) // else nobody is to copy it, such as the numbers of a program's lines
        m_cluster.emplace(std::move(letters));
}

void DrawnText::endActualText(GfxState* /*state*/)
{
    if (const auto cluster = std::exchange(m_cluster, {}); cluster && !cluster->box.isNull())
        share(cluster->first, cluster->box);
}

/// A point may be drawn from beside another letter than its own.
void DrawnText::placePoints()
{
    constexpr int fewest = 5;
    const auto letterOf = [this](size_t point, int step) {
        size_t at = point;
        do
            at += size_t(step); // may wrap around
        while (at < m_letters.size() && !isLeftward(m_letters[at].character));
        const QRectF box = at < m_letters.size() ? m_letters[at].box : QRectF();
        const QPointF way = box.center() - m_letters[point].box.center();
        const double size = m_letters[point].size;
        return std::abs(way.x()) < size && std::abs(way.y()) < size ? box : QRectF();
    };
    // Programs draw each point right before its letter, or right after. Where the ink leaves no doubt, it
    // shows which.
    std::array<int, 2> counts{};
    for (const size_t point : m_points) {
        const double middle = m_letters[point].box.center().x();
        const auto isAtLetter = [&](int step) {
            const QRectF box = letterOf(point, step);
            return box.left() < middle && middle < box.right();
        };
        if (isAtLetter(-1) != isAtLetter(1))
            ++counts[isAtLetter(1) ? 1 : 0];
    }
    const bool areDrawnBefore = counts[1] > counts[0];
    if (counts[areDrawnBefore] < fewest || counts[areDrawnBefore] <= 4 * counts[!areDrawnBefore])
        return;
    for (const size_t point : m_points) {
        if (const QRectF box = letterOf(point, areDrawnBefore ? 1 : -1); !box.isNull()) {
            m_letters[point].box.setLeft(box.left());
            m_letters[point].box.setRight(box.right());
        }
    }
}

std::vector<PrintedLetter> DrawnText::sortedLetters() const
{
    // Qt Pdf shows a blank of many names as the sign that its code would be.
    const auto isSeen = [](const PrintedLetter& letter) {
        return letter.character == 0 || letter.code != 0 || !QChar::isSpace(letter.character);
    };
    const auto areInLine = [](const Show& last, const Show& show) { // as Qt Pdf sees it
        return std::abs(show.start.y() - last.start.y()) <= std::max(last.lastWidth, show.firstWidth) / 2;
    };
    std::vector<PrintedLetter> sorted;
    sorted.reserve(m_letters.size());
    std::vector<const Show*> line;
    std::vector<bool> isTold(m_shows.size());
    size_t last = m_shows.size();
    const auto endLine = [&] {
        for (const Show* show : line) {
            // Qt Pdf tells what several glyphs stand for once more if others were drawn between them.
            const size_t told = show->told, before = sorted.size();
            const size_t end = told + 1 < m_shows.size() ? m_shows[told + 1].first : m_letters.size();
            for (size_t at = m_shows[told].first; told != last && at < end; ++at) {
                if (!isSeen(m_letters[at]))
                    continue;
                sorted.push_back(m_letters[at]);
                if (!show->isUnseen)
                    sorted.back().stretch = 0;
                if (isTold[told])
                    sorted.back().box = {};
            }
            const std::span drawn = std::span(sorted).subspan(before);
            if (show->isMirrored && show->isUnseen)
                turnRightward(drawn);
            if (show->isMirrored && isMostlyLeftward(drawn))
                std::ranges::reverse(drawn); // as Qt Pdf does
            isTold[told] = true;
            last = told;
        }
        line.clear();
    };
    for (const Show& show : m_shows) {
        if (!show.isSeen)
            continue;
        if (!line.empty() && !areInLine(*line.back(), show))
            endLine();
        const auto before = std::find_if(line.rbegin(), line.rend(), [&](const Show* other) {
            return other->start.x() <= show.start.x();
        });
        line.insert(before.base(), &show);
    }
    endLine();
    return sorted;
}

void DrawnText::moveTo(PrintedLetters& printed)
{
    endActualText(nullptr);
    placePoints();
    printed.letters = sortedLetters();
    printed.fonts = std::move(m_fonts);
    printed.bars = std::move(m_bars);
    printed.walls = std::move(m_walls);
    printed.dots = std::move(m_dots);
}

void DrawnText::stroke(GfxState* state)
{
    addShape(*state, state->getTransformedLineWidth());
}

/// Some scanners draw what they recognised first, and then the picture over it.
void DrawnText::drawImage(GfxState* state, Object* file, Stream* data, int width, int height,
                          GfxImageColorMap* colors, bool interpolate, const int* maskedColors, bool isInline)
{
    const bool isOpaque =
        !maskedColors && state->getFillOpacity() == 1 && state->getBlendMode() == gfxBlendNormal;
    if (isOpaque)
        cover(QRectF(placeOn(*state, 0, 0), placeOn(*state, 1, 1)).normalized());
    OutputDev::drawImage(state, file, data, width, height, colors, interpolate, maskedColors, isInline);
}

void DrawnText::cover(const QRectF& box)
{
    constexpr int mostPictures = 1000; // each is compared with all the text before it
    if (m_shows.empty() || ++m_pictureCount > mostPictures)
        return;
    for (Show& show : m_shows)
        show.isUnseen |= box.contains(show.start);
}

/// dvips draws a bar as a picture of one point, which fills all of the picture's room.
void DrawnText::drawImageMask(GfxState* state, Object* file, Stream* data, int width, int height, bool invert,
                              bool interpolate, bool isInline)
{
    if (width == 1 && height == 1) {
        const QRectF box = QRectF(placeOn(*state, 0, 0), placeOn(*state, 1, 1)).normalized();
        addBar(box);
        addWall(box);
        addDot(box);
    }
    OutputDev::drawImageMask(state, file, data, width, height, invert, interpolate, isInline);
}

void DrawnText::addShape(const GfxState& state, double thickness)
{
    constexpr int mostPoints = 50, mostOfBar = 7; // browsers draw a circle as 16 curves
    constexpr double thickest = 2;
    const GfxPath& path = *state.getPath();
    if (path.getNumSubpaths() > 1 && thickness > 0 && thickness < thickest)
        addBars(state);
    if (path.getNumSubpaths() != 1 || path.getSubpath(0)->getNumPoints() > mostPoints || thickness > thickest)
        return;
    const GfxSubpath& line = *path.getSubpath(0);
    QPointF least(DBL_MAX, DBL_MAX), most = -least;
    for (int index = 0; index < line.getNumPoints(); ++index) {
        const QPointF point = placeOn(state, line.getX(index), line.getY(index));
        least = {std::min(least.x(), point.x()), std::min(least.y(), point.y())};
        most = {std::max(most.x(), point.x()), std::max(most.y(), point.y())};
    }
    const QRectF box(least, most);
    if (line.getNumPoints() <= mostOfBar) {
        addBar(box);
        addWall(box);
    }
    addDot(box);
}

/// Those of a formula's fractions may be drawn at once.
void DrawnText::addBars(const GfxState& state)
{
    constexpr int mostFractions = 20;
    const GfxPath& path = *state.getPath();
    if (path.getNumSubpaths() > mostFractions)
        return;
    std::vector<QRectF> bars;
    for (int index = 0; index < path.getNumSubpaths(); ++index) {
        const GfxSubpath& line = *path.getSubpath(index);
        const QPointF start = placeOn(state, line.getX(0), line.getY(0));
        const QPointF end = placeOn(state, line.getLastX(), line.getLastY());
        if (line.getNumPoints() != 2 || start.y() != end.y())
            return;
        bars.push_back(QRectF(start, end).normalized());
    }
    std::ranges::for_each(bars, std::bind_front(&DrawnText::addBar, this));
}

void DrawnText::addDot(const QRectF& box)
{
    constexpr size_t mostDots = 1000;
    constexpr double leastDot = 1.5, largestDot = 12;
    const auto [shorter, longer] = std::minmax({box.width(), box.height()});
    if (shorter > leastDot && longer < largestDot && longer < 1.2 * shorter && m_dots.size() < mostDots)
        m_dots.push_back(box);
}

void DrawnText::addWall(const QRectF& box)
{
    constexpr size_t mostWalls = 1000;
    constexpr double thickest = 2, shortest = 5;
    if (box.width() < thickest && box.height() > shortest && m_walls.size() < mostWalls)
        m_walls.push_back(box);
}

void DrawnText::addBar(QRectF box)
{
    constexpr size_t mostBars = 1000;
    constexpr double thickest = 2, shortest = 2;
    const QRectF before = m_lastLine;
    if (box.width() < shortest && goesOnIn(before, box)) {
        if (!m_bars.empty() && m_bars.back() == before)
            m_bars.pop_back();
        box |= before;
    }
    m_lastLine = box;
    // TeX shows a blank as a line with a tick at either end.
    const bool isBlank = before.height() > before.width() && before.height() < thickest
                         && (before.bottomLeft() - box.bottomLeft()).manhattanLength() < 1;
    if (box.height() < thickest && box.width() > std::max(shortest, 2 * box.height()) && !isBlank
        && m_bars.size() < mostBars)
        m_bars.push_back(box);
}

} // namespace formats
