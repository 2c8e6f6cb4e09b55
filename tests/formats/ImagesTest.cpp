/*
 * Decodes small images made in memory and checks their sizes and single pixels. Bitmaps are
 * encoded by Qt and drawings are put together as SVG text. Several tests then ask whether the
 * middle is blue, which holds if the drawing was understood and nothing was laid over it.
 * Decoder::timeLimit is shared by the whole process, so the test that shortens it has to put it
 * back.
 */
#include "formats/Images.h"

#include "fixtures/EpubBuilder.h"
#include "formats/Decoder.h"

#include <QBuffer>
#include <QTemporaryDir>

using namespace formats;
using namespace std::chrono_literals;

namespace {

QByteArray svg(const QByteArray& content, const QByteArray& size = R"(viewBox="0 0 100 100")")
{
    return R"(<svg xmlns="http://www.w3.org/2000/svg" )" + size + '>' + content + "</svg>";
}

QByteArray imageElement(const QByteArray& address)
{
    return R"(<image width="100" height="100" href=")" + address + R"("/>)";
}

QByteArray dataUrl(const QByteArray& type, const QByteArray& data)
{
    return "data:image/" + type + ";base64," + data.toBase64();
}

QByteArray blueBitmap(const char* format)
{
    QImage image(16, 16, QImage::Format_RGB32);
    image.fill(Qt::blue);
    QBuffer buffer;
    image.save(&buffer, format);
    return buffer.data();
}

bool isBlueInTheMiddle(const QByteArray& data)
{
    const QImage image = decodeImage(data, {200, 200});
    // A failed decode gives an invalid colour, whose blue is 0, so the answer is false. The bounds
    // of 240 and 16 leave room for what JPEG loses.
    const QColor color = image.isNull() ? QColor() : image.pixelColor(image.rect().center());
    return color.blue() > 240 && color.red() < 16;
}

const QByteArray blueSquare = R"(<rect width="100" height="100" fill="blue"/>)";

} // namespace

TEST(Images, DecodesEachKindOfBitmapAndDrawsAllOfSvg)
{
    for (const char* format : {"png", "jpeg", "webp", "bmp", "tiff"})
        EXPECT_TRUE(isBlueInTheMiddle(blueBitmap(format))) << format;
    EXPECT_EQ(measureBitmap(blueBitmap("webp")), QSize(16, 16));

    // A part that is ignored shows in the middle: without its clip, the second rectangle, black by
    // default, would cover the blue square, and without its filter the third drawing would stay
    // black.
    for (
        const QByteArray& drawing :
        {svg(R"(<style>g > rect:first-child { fill: blue }</style><g><rect width="100" height="100"/></g>)"),
         svg(blueSquare + R"(<clipPath id="c"><rect width="9" height="9"/></clipPath>
                              <rect width="100" height="100" clip-path="url(#c) "/>)"),
         svg(R"(<filter id="f"><feFlood flood-color="blue"/></filter><rect width="100" height="100" filter="url(#f) "/>)"),
         svg(R"(<text x="20" y="80" font-size="100" font-family="DejaVu Sans" fill="blue">█</text>)"),
         svg(R"(<rect width="10" height="10" fill="blue"/>)", R"(width="10" height="10")"),
         svg(imageElement(dataUrl("png", blueBitmap("png")))),
         svg(imageElement(dataUrl("jpeg", blueBitmap("jpeg"))))})
        EXPECT_TRUE(isBlueInTheMiddle(drawing)) << drawing.left(200).toStdString();
}

TEST(Images, LettersThatRunPastADrawingsEdgeAreShown)
{
    const auto widthWith = [](const QByteArray& x) {
        const QByteArray bar =
            R"(y="60" font-size="20" font-family="DejaVu Sans Mono" fill="blue">██</text>)";
        // The height limit of 100 keeps one unit to a pixel. Two blocks of size 20 are about 24
        // wide: from 90 they end near 114, while from 40 they end near 64 and widen nothing.
        const QImage image = decodeImage(svg("<text x=\"" + x + "\" " + bar), {1000, 100});
        const int middle = image.height() / 2;
        return std::pair(image.width(), image.pixelColor(image.width() - 2, middle) == Qt::blue);
    };
    EXPECT_EQ(widthWith("40"), std::pair(100, false));
    EXPECT_EQ(widthWith("90"), std::pair(114, true));
    EXPECT_EQ(widthWith("300"), std::pair(100, false)) << "kept out of sight";
}

TEST(Images, ATransparentCoverLiesOnWhite)
{
    QImage cover(40, 60, QImage::Format_ARGB32);
    cover.fill(Qt::transparent);
    EXPECT_EQ(decodeOwnPng(encodePng(cover), {20, 30}).pixelColor(10, 10), Qt::white);
}

TEST(Images, ADrawingReachesNoLocalFile)
{
    const QTemporaryDir folder;
    const QByteArray photo = folder.filePath("photo.png").toUtf8();
    ASSERT_TRUE(QImage::fromData(EpubBuilder::png({8, 8}, Qt::red)).save(photo));

    // A red photo that was loaded would cover the blue square. The third drawing names an endless
    // file, which a reader would never finish.
    for (const QByteArray& drawing :
         {svg(blueSquare + imageElement("file://" + photo)),
          svg(blueSquare + imageElement(dataUrl("png", svg(imageElement(photo))))),
          R"(<?xml-stylesheet type="text/css" href="/dev/zero"?>)" + svg(blueSquare)})
        EXPECT_TRUE(isBlueInTheMiddle(drawing)) << drawing.toStdString();
}

TEST(Images, OneThatTakesTooLongFailsAndTheNextIsDecoded)
{
    const QByteArray slow =
        svg(R"(<filter id="f"><feTurbulence baseFrequency="0.9" numOctaves="9"/></filter>)"
            + QByteArray(R"(<rect width="100" height="100" filter="url(#f) "/>)").repeated(5000));
    // The usual limit is kept so that the next decode, and later tests, do not run with one
    // second.
    const auto usual = Decoder::timeLimit.exchange(1s);
    EXPECT_TRUE(decodeImage(slow, {1000, 1000}).isNull());
    Decoder::timeLimit = usual;
    EXPECT_TRUE(isBlueInTheMiddle(svg(blueSquare)));
}

TEST(Images, APartOfAnEnlargedDrawingIsSharpAndOfABitmapIsInItsPlace)
{
    const QByteArray drawing = svg(R"(<rect x="50" width="50" height="100" fill="blue"/>)");
    const QRect clip(7900, 3000, 200, 50);
    // At 160 pixels a unit the edge at 50 falls on 8000, column 100 of a part that starts at 7900.
    const QImage sharp = decodeImagePart(drawing, {16'000, 16'000}, clip);
    ASSERT_EQ(sharp.size(), clip.size());
    EXPECT_EQ(sharp.pixelColor(99, 25), Qt::white);
    EXPECT_EQ(sharp.pixelColor(100, 25), Qt::blue);

    // One of the 400 pixels now spans 40, which may blur the edge, so colours are read 40 columns
    // to either side.
    const QImage soft = decodeImagePart(encodePng(decodeImage(drawing, {400, 400})), {16'000, 16'000}, clip);
    ASSERT_EQ(soft.size(), clip.size());
    EXPECT_EQ(soft.pixelColor(60, 25), Qt::white);
    EXPECT_EQ(soft.pixelColor(140, 25), Qt::blue);
}
