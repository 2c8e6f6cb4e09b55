/*
 * Prints ranges of small built titles to a PDF, loads the file back and checks its text, its
 * sheets and their pixels. The fixture's print() does the whole round trip and returns the text,
 * while the loaded document stays in the fixture for a closer look. A further call in the same
 * test writes to the same path and loads it anew, so a test has to look at one result before it
 * prints the next.
 */
#include "praxion/PraxionError.h"
#include "praxion/support/TestEngine.h"
#include "praxion/view/SampleBooks.h"
#include "praxion/view/support/TestReader.h"

#include <QPdfDocument>
#include <QPdfSelection>
#include <QPdfWriter>
#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::Not;

namespace {

struct Printing : testing::Test
{
    /// The text of the file, which stays open in `printed`.
    std::string print(const BookPtr& book, int firstId, int lastId)
    {
        const QString path = folder.filePath("printed.pdf");
        const auto view = await(ViewerBookViewController::create(book));
        const int sheets = await(view->print({firstId}, {lastId}, std::make_shared<QPdfWriter>(path)));
        printed.load(path);
        EXPECT_EQ(printed.pageCount(), sheets);
        QString text;
        // The space keeps the words of neighbouring sheets apart, and simplified() trims the last
        // one.
        for (int page = 0; page < sheets; ++page)
            text += printed.getAllText(page).text() + ' ';
        if (const QString snapshots = qEnvironmentVariable("PELLORA_SNAPSHOTS"); !snapshots.isEmpty())
            printed.render(0, {595, 842}).save(snapshots + "/printed-" + book->id() + ".png");
        return text.simplified().toStdString();
    }

    TestEngine engine;
    QTemporaryDir folder;
    QPdfDocument printed;
};

} // namespace

TEST_F(Printing, ARangeAcrossChaptersHoldsTheTextOfJustThosePages)
{
    const BookPtr book = engine.addDownloadedTitle("textbook");
    // Ids count from 0 and include the front matter, so 4 is the page labelled 3 and 6 the one
    // labelled 5.
    const std::string text = print(book, 4, 6); // after i and ii
    for (const char* page : {"This is page 3.", "This is page 4.", "This is page 5."})
        EXPECT_THAT(text, HasSubstr(page));
    for (const char* page : {"This is page 2.", "This is page 6."})
        EXPECT_THAT(text, Not(HasSubstr(page)));

    EXPECT_THROW(print(book, 4, 99), PraxionError);
}

TEST_F(Printing, TheMarginsAfterTheLastWordsTakeNoSheet)
{
    const EpubBuilder epub = EpubBuilder("Tall").chapter(
        "One",
        EpubBuilder::pageBreak("1") + "<p>Words</p><div style='break-before: page; height: 1em'></div>");
    EXPECT_THAT(print(engine.addDownloadedTitle("tall", epub), 0, 0), HasSubstr("Words"));
    EXPECT_EQ(printed.pageCount(), 1);
}

TEST_F(Printing, NoHeadingIsLeftAtTheFootOfASheet)
{
    QString sections = EpubBuilder::pageBreak("1");
    // The remainder gives sections of one to seven lines, so the headings fall at many different
    // heights on the sheets.
    for (int i = 0; i < 30; ++i)
        sections += "<h2>Heading</h2><p>Words" + QString("<br/>words").repeated(i % 7) + "</p>";
    print(engine.addDownloadedTitle("sections", EpubBuilder("Sections").chapter("One", sections)), 0, 0);
    ASSERT_GT(printed.pageCount(), 2);
    for (int page = 0; page < printed.pageCount(); ++page)
        EXPECT_FALSE(printed.getAllText(page).text().trimmed().endsWith("Heading")) << page;
}

TEST_F(Printing, ABoxWhoseWordsAllComeAfterTheRangeIsLeftOut)
{
    const EpubBuilder epub = EpubBuilder("Boxed").chapter(
        "One", EpubBuilder::pageBreak("1") + "<p>Words</p><div style='background: red; padding: 9em'>"
                   + EpubBuilder::pageBreak("2") + "<p>Later</p></div>");
    const BookPtr book = engine.addDownloadedTitle("boxed", epub);
    // Page 0 ends before the box's first words; with page 1 the box has words in range and must be
    // painted.
    for (const int lastPage : {0, 1}) {
        print(book, 0, lastPage);
        const QImage sheet = printed.render(0, {60, 84});
        bool isBoxSeen = false;
        // The scan runs down the middle of the 60 pixels. White has a saturation of 0 and pure red
        // 255, so 200 tells them apart.
        for (int y = 0; y < sheet.height(); ++y)
            isBoxSeen |= sheet.pixelColor(30, y).hsvSaturation() > 200;
        EXPECT_EQ(isBoxSeen, lastPage == 1);
    }
}

TEST_F(Printing, AFixedPageTakesOneSheet)
{
    EXPECT_EQ(print(engine.addDownloadedTitle("leaves", pictureBook()), 1, 2), "Leaf 2 Leaf 3");
    EXPECT_EQ(printed.pageCount(), 2);
}
