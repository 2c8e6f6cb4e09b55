/*
 * Checks what reaches the screen: how hex colours are read, how text is shaped, whether colours
 * contrast enough and how the installed style draws controls. The contrast tests reach the two
 * sides of a DynamicColor through member pointers, so each pair has to hold in light and in dark.
 * The others lay out text, show widgets or ask the style for geometry after installTheme().
 * Appearance is shared by the process, so the test that changes it sets it back.
 */
#include "core/Theme.h"

#include "core/BrandImages.h"
#include "core/Colors.h"
#include "core/HexColor.h"
#include "platform/Appearance.h"
#include "support/Waiting.h"

#include <QApplication>
#include <QMenuBar>
#include <QMouseEvent>
#include <QPainterPath>
#include <QStyleOptionSlider>
#include <QTextLayout>

using namespace Colors;

TEST(HexColor, ReadsByLengthAndNeverFails)
{
    const std::pair<QString, QRgb> cases[] = {
        {"#EAF7FC", 0xFFEAF7FC},
        {" #eaf7fc \n", 0xFFEAF7FC},
        {"C1EBC3", 0xFFC1EBC3},
        {"#08F", 0xFF0088FF},
        {"80FF0000", 0x80FF0000},
        {"#FF000080", 0xFF000080},
        {"0x123456", 0x00123456},
        {"", 0},
        {"#", 0},
        {"12345", 0},
        {"1234567", 0},
        {"ZZZZZZ", 0xFF000000},
        {"12ZZZZ", 0xFF000012},
        {"FF FF FF", 0x000000FF},
        {"1e\u0301Z", 0xFF0011EE},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(colorFromHex(text), QColor::fromRgba(expected)) << qPrintable(text);
}

TEST(Theme, TheInterfaceShowsTextAsItWasWritten)
{
    installTheme();
    const auto glyphsOf = [](const QString& text) {
        QTextLayout layout(text, QApplication::font());
        layout.beginLayout();
        layout.createLine();
        layout.endLayout();
        return layout.glyphRuns().value(0).glyphIndexes();
    };
    // If the font joined characters, such as "->" into an arrow, the glyphs of the whole would
    // differ from those of the parts.
    EXPECT_EQ(glyphsOf("1x2"), glyphsOf("1") + glyphsOf("x") + glyphsOf("2"));
    EXPECT_EQ(glyphsOf("->"), glyphsOf("-") + glyphsOf(">"));

    // Accents stand above tall letters, too.
    const auto heightOf = [](const QString& text) {
        QPainterPath outline;
        outline.addText({}, QApplication::font(), text);
        return outline.boundingRect().height();
    };
    // An accent drawn across the letter would add hardly any height; the factor of 1.2 asks for
    // one that is clearly above it.
    EXPECT_GT(heightOf("θ̂"), 1.2 * heightOf("θ"));
    EXPECT_GT(heightOf("M̂"), 1.2 * heightOf("M"));
}

TEST(Theme, TextIsLegibleOnEverySurfaceInBothAppearances)
{
    // A pair with a known ratio tests contrastRatio() first, since the rest relies on it. The
    // limit of 4.5 below is the WCAG minimum for text of normal size.
    ASSERT_NEAR(contrastRatio(Qt::white, QColor(0x767676)), 4.54, 0.01);
    const auto expectLegible = [](DynamicColor text, DynamicColor surface) {
        for (const auto side : {&DynamicColor::light, &DynamicColor::dark}) {
            const QColor ink = (text.*side)(), paper = (surface.*side)();
            EXPECT_GE(contrastRatio(ink, paper), 4.5) << qPrintable(ink.name() + " on " + paper.name());
        }
    };
    for (const auto surface :
         {PaletteAllOnes, PaletteDefaultBackground, PaletteLightDarkBackground, PaletteTOCBackground,
          PaletteNavbarAndButtonsBackground, PaletteDeleteBackground, PaletteDarkItemBorder, ThemeColor1A}) {
        for (const auto text : {PaletteBrighterText, PaletteBrightText, PaletteNormalText, PaletteLightText,
                                PaletteUnselectedButton, PaletteNavbarAndButtonsForeground, PaletteLinkText,
                                PaletteRedError, ThemeColor7A, success, warning})
            expectLegible(text, surface);
    }
    // The roles turn round here: PaletteAllOnes, a surface above, is now the text on a coloured
    // fill.
    for (const auto fill :
         {PaletteBrandPrimary, PaletteBrandSecondary, PaletteHoverBackgroundColor,
          PaletteLibrarySelectTabColor, PaletteRemoveFromDevice, ThemeColor5A, ThemeColor9C})
        expectLegible(PaletteAllOnes, fill);
    expectLegible(PaletteTTSForegroundColor, PaletteTTSBackgroundColor);
}

TEST(Theme, TheEdgeAndTheFocusOfAControlStandOutOnEverySurface)
{
    for (const auto surface : {PaletteAllOnes, PaletteDefaultBackground, PaletteLightDarkBackground,
                               PaletteTOCBackground, PaletteNavbarAndButtonsBackground, ThemeColor1A}) {
        for (const auto side : {&DynamicColor::light, &DynamicColor::dark}) {
            const QColor paper = (surface.*side)();
            const QColor ring = (focusRing.*side)();
            // The ring may be translucent, so it is blended with the surface before comparing: a
            // channel of 55 at half opacity over 255 is seen as 155.
            const auto over = [&](int (QColor::*part)() const) {
                return int(std::lerp((paper.*part)(), (ring.*part)(), ring.alphaF()));
            };
            const QColor seen(over(&QColor::red), over(&QColor::green), over(&QColor::blue));
            EXPECT_GE(contrastRatio(seen, paper), 3) << qPrintable(paper.name());
            EXPECT_GE(contrastRatio((controlBorder.*side)(), paper), 3) << qPrintable(paper.name());
        }
    }
}

TEST(Theme, AWidgetOnScreenFollowsAChangeOfAppearance)
{
    // The colour is noted only while painting and nothing here calls update(), so a new value in
    // painted proves that the change of appearance caused a repaint.
    struct Swatch : QWidget
    {
        void paintEvent(QPaintEvent*) override { painted = fill; }
        DynamicColor fill = PaletteBrandPrimary;
        QColor painted;
    } swatch;
    installTheme();
    swatch.show();
    ASSERT_TRUE(waitUntil([&] { return swatch.painted == QColor(0x14607A); }));

    Appearance::shared().setPreference(Appearance::Preference::Dark);
    EXPECT_TRUE(waitUntil([&] { return swatch.painted == QColor(0x7CC4DC); }));
    EXPECT_EQ(swatch.palette().color(QPalette::Window), PaletteDefaultBackground.dark());
    Appearance::shared().setPreference(Appearance::Preference::System);
}

TEST(Theme, AScrollBarsThumbRunsFromEndToEnd)
{
    installTheme();
    for (const auto direction : {Qt::LeftToRight, Qt::RightToLeft}) {
        QStyleOptionSlider bar;
        bar.direction = direction;
        bar.rect = {0, 0, 200, 12};
        bar.maximum = 1000;
        const auto thumbAt = [&](int position) {
            // From right to left the highest value lies at the left end, so the position is
            // mirrored and thumbAt(0) means the left end in both directions. A thumb of 40 in a
            // bar of 200 then ends at 160.
            bar.sliderPosition = (direction == Qt::LeftToRight) ? position : bar.maximum - position;
            return QApplication::style()->subControlRect(QStyle::CC_ScrollBar, &bar,
                                                         QStyle::SC_ScrollBarSlider);
        };
        EXPECT_EQ(thumbAt(0), QRect(0, 0, 40, 12));
        EXPECT_EQ(thumbAt(bar.maximum), QRect(160, 0, 40, 12));
    }
}

TEST(Theme, APointerOnOneMenuTitleLeavesTheOthersAsTheyWere)
{
    installTheme();
    QMenuBar bar;
    QAction* file = bar.addMenu("&File")->menuAction();
    QAction* edit = bar.addMenu("&Edit")->menuAction();
    bar.show();
    const auto pictureOf = [&](QAction* title) { return bar.grab(bar.actionGeometry(title)).toImage(); };
    const QImage before = pictureOf(file);
    const QPointF onEdit = bar.actionGeometry(edit).center();
    QMouseEvent move(QEvent::MouseMove, onEdit, onEdit, Qt::NoButton, Qt::NoButton, Qt::NoModifier);
    // sendEvent() delivers the move before it returns, so the second picture already shows its
    // effect.
    QCoreApplication::sendEvent(&bar, &move);
    EXPECT_EQ(pictureOf(file), before);
}

TEST(BrandImages, AreDrawnFromTheResources)
{
    EXPECT_EQ(defaultBookCover().deviceIndependentSize(), QSizeF(300, 400));
    // The logo keeps its square shape: a box of 200 by 64 gives an image of 64 by 64.
    const QImage logo = brandImage("logo", {200, 64}).toImage();
    EXPECT_EQ(logo.size(), QSize(64, 64));
    EXPECT_EQ(logo.pixelColor(32, 32).alpha(), 255);
    EXPECT_TRUE(brandImage("absent", {64, 64}).isNull());
}
