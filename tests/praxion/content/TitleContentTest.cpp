/*
 * Checks what a title tells about itself: its contents, page labels, figures, images and cover,
 * and how its locations compare. Most tests write a textbook through the fixture, sometimes with a
 * changed or added file, then wait for a collection and look up its tokens. Contents are compared
 * as strings of title and page label. The last two tests change the file between loads to see
 * which failures are tried again.
 */
#include "fixtures/PdfBuilder.h"
#include "praxion/LXCollectionUtil.h"
#include "praxion/PraxionError.h"
#include "praxion/content/TitleFixture.h"

using testing::ElementsAre;
using TitleContents = TitleFixture;

namespace {

QStringList titles(const LXTableOfContentsCollection& toc, const QList<LXTableOfContentsToken>& tokens)
{
    QStringList titles;
    // Trimming lets an entry without a page label appear as its bare title.
    for (const auto token : tokens)
        titles << (toc.getTitle(token) + ' ' + toc.getPageLabel(token)).trimmed();
    return titles;
}

} // namespace

TEST(BookLocation, IsOrderedOnlyWithinItsTitle)
{
    const LXBookLocation early("a", "epubcfi(/6/4[id]!/4/2)");
    // Steps compare as numbers: 10 comes after 2, though as text it would come before.
    const LXBookLocation late("a", "epubcfi(/6/4!/4/10/1:3)");

    EXPECT_EQ(early.compare(late), LXLocationOrder::Before);
    EXPECT_EQ(late.compare(early), LXLocationOrder::After);
    // Neither the bracketed id nor the epubcfi wrapper counts in a comparison.
    EXPECT_EQ(early.compare(LXBookLocation("a", "/6/4!/4/2")), LXLocationOrder::Same);
    EXPECT_EQ(early.compare(LXBookLocation("b", early.cfi())), LXLocationOrder::Unordered);
    EXPECT_EQ(early.compare(std::nullopt), LXLocationOrder::Unordered);
    // Text that can't be parsed gives the empty location, without the book id that was passed.
    EXPECT_EQ(LXBookLocation("a", "nonsense"), LXBookLocation());
}

TEST_F(TitleContents, ListsContentsAndPagesThatMeetAtTheSamePlaces)
{
    const auto content = title(EpubBuilder::textbook());
    const auto toc = await(content->loadTableOfContents());
    const auto pages = await(content->getPageLabels());
    const auto chapters = toc.tokensForLevel(LXTableOfContentsKindEnum::Chapter);
    // The second child of the second chapter, Plants.
    const auto roots = toc.getChildren(chapters.at(1)).at(1);

    EXPECT_THAT(titles(toc, chapters), ElementsAre("Preface i", "Plants 1", "Animals 4"));
    EXPECT_THAT(titles(toc, toc.tokens()),
                ElementsAre("Preface i", "Plants 1", "Leaves 2", "Roots 3", "Animals 4", "Birds 5"));
    EXPECT_EQ(toc.getDepth(roots), 2);
    // The two collections are loaded separately, yet an entry and a page that start together must
    // have equal locations.
    EXPECT_EQ(toc.getBookLocation(roots), pages.getBookLocation(pages.tokens().at(4)));
    EXPECT_EQ(pages.getChapterTitle(pages.tokens().last()), "Birds");
    // Tokens outside the collection are answered with nothing.
    EXPECT_FALSE(toc.getBookLocation({-1}) || toc.hasChildren({99}) || pages.getBookLocation({99}));

    const LXBookLocation there = *toc.getBookLocation(roots);
    // The range is a single point. The entry that contains it is kept together with its parent, so
    // the tree stays connected, and the sibling Leaves is dropped.
    const auto part = await(content->loadTableOfContents({{there, there}}));
    EXPECT_THAT(titles(part, part.tokens()), ElementsAre("Plants 1", "Roots 3"));
}

TEST_F(TitleContents, PutsEntriesInReadingOrderAndTellsTheCoverApart)
{
    // The entries are deliberately out of reading order, and gone.xhtml names no file in the book.
    // That entry is kept, but goes last and has no page label.
    const auto content = title(EpubBuilder::textbook().file("book/nav.xhtml", R"(<nav><ol>
        <li><a href="c1.xhtml">Cover</a></li><li><a href="c3.xhtml">Late</a></li>
        <li><a href="gone.xhtml">Nowhere</a></li><li><a href="c2.xhtml">Early</a></li></ol></nav>)"));
    const auto toc = await(content->loadTableOfContents());

    EXPECT_THAT(titles(toc, toc.getChildren({})), ElementsAre("Cover i", "Early 1", "Late 4", "Nowhere"));
    EXPECT_EQ(toc.getKind(toc.tokens().first()), LXTableOfContentsKindEnum::Cover);
    // Chapters count from 0 here, so 2 is c3.xhtml.
    EXPECT_EQ(content->chapterTitle({"book", formats::Cfi(2, {4, 8})}), "Late");
}

TEST_F(TitleContents, AnswersOnlyForItsOwnLocations)
{
    const auto content = title(EpubBuilder::textbook());
    // The lookups below return without waiting, so the labels are loaded first.
    await(content->getPageLabels());

    EXPECT_EQ(content->pageLabel(content->createLocation("epubcfi(/6/4!/4/6/1:3)").value()), "1");
    // Step 8 is the fourth item in the reading order, and the textbook has three chapters.
    EXPECT_FALSE(content->createLocation("epubcfi(/6/8)"));
    EXPECT_EQ(content->pageLabel({"other", formats::Cfi(1)}) + content->chapterTitle({}), "");
}

TEST_F(TitleContents, GivesFiguresWithTheirImagesAndSections)
{
    const auto content =
        title(EpubBuilder::textbook()
                  .resource("map.svg", R"(<svg viewBox="0 0 80 20"><rect width="9" height="9"/></svg>)")
                  .chapter("Maps", R"(<figure><img src="map.svg"/></figure>)"));
    const auto figures = await(content->getFigures());
    const auto toc = await(content->loadTableOfContents());
    // All entries are passed in, but only those with figures form groups. The leaf goes to the
    // nested entry Leaves, not to its parent Plants.
    const auto groups = LXCollectionUtil::groupFiguresByTOC(toc, toc.tokens(), figures, figures.tokens());

    ASSERT_EQ(groups.size(), 2);
    EXPECT_THAT(titles(toc, {groups[0].tocToken, groups[1].tocToken}), ElementsAre("Leaves 2", "Maps 6"));
    const auto leaf = groups[0].figureTokens.at(0);
    const auto map = groups[1].figureTokens.at(0);
    EXPECT_EQ(figures.captionTitle(leaf), "Figure 1.1");
    EXPECT_EQ(QImage::fromData(await(figures.loadImage(leaf))->getPNGData()).size(), QSize(120, 80));
    EXPECT_TRUE(await(figures.loadImage(map))->isSvg());
    // The drawing is only 20 units high, so its thumbnail is scaled up.
    EXPECT_EQ(await(figures.loadThumbnail(map))->getHeight(), 100);
    EXPECT_FALSE(await(content->getImage("../../etc/passwd")));
}

TEST_F(TitleContents, SaysWhyAFileCannotBeReadAndTriesAgain)
{
    // Nothing has been written yet, so the first load finds no file.
    const auto content = reopen();
    const auto failsWith = [](qint32 code) {
        return testing::Throws<PraxionError>(testing::Property(&PraxionError::code, code));
    };
    const auto load = [&] { await(content->loadTableOfContents()); };

    EXPECT_THAT(load, failsWith(PraxionError::NotOnDevice));
    QFile::resize(EpubBuilder::textbook().write(path("book")), 100);
    EXPECT_THAT(load, failsWith(PraxionError::Unreadable));
    QFile::remove(path("book"));
    EpubBuilder::textbook().write(path("book"));
    // The same object is used throughout, so an earlier failure must not be remembered once the
    // file is readable.
    EXPECT_NO_THROW(load());
}

TEST_F(TitleContents, ACoverThatFailedIsNotTriedAgainUntilTheFileChanges)
{
    ASSERT_TRUE(QDir().mkpath(path("index")));
    EXPECT_FALSE(await(title(PdfBuilder().endlessPage("1"))->loadCover()));

    testing::internal::CaptureStderr();
    // A new object for the same file must know of the failure, so the record can't live in the
    // first object. Empty error output is the sign that the page was not drawn again.
    EXPECT_FALSE(await(reopen()->loadCover()));
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");

    // Writing another PDF to the same path changes the file, which makes the cover load again.
    EXPECT_TRUE(await(title(PdfBuilder::textbook())->loadCover()));
}
