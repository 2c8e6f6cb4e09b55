/*
 * Opens whole EPUB files from the folders of test books and checks what comes out against known
 * figures, against a strict XML tree or against itself. booksIn lists a folder, and a test goes
 * through the list with the file's name added to its messages. expectedOf supplies the title and
 * counts of a book, with defaults for those that need no entry of their own. Where the books
 * aren't there, the tests are skipped. The hostile folder is judged differently: a book there may
 * be refused with a FormatError, and if it opens, what it shows is searched.
 */
#include "formats/Chapter.h"
#include "formats/Epub.h"
#include "formats/support/StrictDom.h"
#include "support/TestEnvironment.h"

#include <QDir>

using namespace formats;

namespace {

// What a book should report. The defaults describe the smallest one, with a single spine item, one
// entry in the contents and no page labels of its own, so the table has to name just what differs.
struct Expected
{
    QString title;
    int spineItems = 1;
    size_t entries = 1;
    size_t ownPages = 0;
};

/// A book that isn't listed has its file's name for a title, one spine item and one entry.
Expected expectedOf(const QString& name)
{
    // The values follow the order of the fields, and those left out keep their defaults:
    // "georgia-cfi" has 2 spine items, 10 entries and 7 pages, "svg-in-spine" has no pages. Empty
    // braces for the title stand for the file's name.
    static const QHash<QString, Expected> books{
        {"accessible_epub_3", {"Accessible EPUB 3", 22, 47}},
        {"childrens-literature", {"Children's Literature", 3, 31, 92}},
        {"georgia-cfi", {"Georgia", 2, 10, 7}},
        {"linear-algebra", {"A First Course in Linear Algebra", 94, 94}},
        {"moby-dick", {"Moby-Dick", 144, 141}},
        {"page-blanche", {"Page Blanche", 10, 2, 8}},
        {"regime-anticancer-arabic", {"Le Vrai Régime anti-cancer", 3, 3}},
        {"svg-in-spine", {"SVG in Spine", 6, 3}},
        {"wasteland-woff-obf", {"The Waste Land", 1, 6}},
        {"lay-pp-layout-pre-paginated-spreads", {{}, 4, 4}},
        {"lay-pp-spine-overrides_behave-as-global-bis", {{}, 3, 3}},
        {"lay-pp-spine-overrides_image-only-pp", {{}, 2, 2}},
        {"lay-pp-spine-overrides_image-spine-pp", {{}, 2, 2}},
        {"lay-pp-spread-none", {{}, 4, 4}},
        {"lay-pp-xhtml-icb", {{}, 4, 4}},
        {"lay-pp-xhtml-icb_multi_declarations", {{}, 2, 2}},
        {"lay-pp-xhtml-icb_units", {{}, 2, 2}},
        {"lay-rendition-flow-pre-pag", {{}, 4, 1}},
        {"nav-spine_in-spine-hidden-toc-css", {{}, 3, 2}},
        {"nav-spine_in-spine-no-list-style", {{}, 3, 2}},
        {"nav-spine_not-in-spine", {{}, 2, 2}},
        {"pkg-dir-auto_root-rtl", {"CSS: مغامرة جديدة!"}},
        {"pkg-dir_but_not_content", {"\u202bCSS: הרפתקה חדשה!\u202c"}},
        {"pkg-dir_rtl-root-ltr", {"\u202bCSS: הרפתקה חדשה!\u202c"}},
        {"pkg-dir_unset-root-rtl", {"\u202bCSS: مغامرة جديدة!\u202c"}},
        {"pkg-lang_but_not_content", {"Le contenu n'est pas automatiquement français"}},
        {"pkg-spine-duplicate-item-hyperlink", {{}, 4, 2}},
        {"pkg-spine-duplicate-item-ui", {{}, 4, 2}},
        {"pkg-spine-order-svg", {{}, 4, 1}},
        {"pkg-spine-progression-default", {{}, 4, 4}},
        {"pkg-spine-progression_ltr", {{}, 4, 4}},
        {"pub-data-urls_top-level-content", {{}, 2, 2}},
        {"pub-xml-non-validating_comment", {{}, 2, 2}},
    };
    // For a name that isn't in the table, value returns a default Expected, whose empty title is
    // then filled in like that of a listed book without one.
    Expected expected = books.value(name);
    if (expected.title.isEmpty())
        expected.title = name;
    return expected;
}

QFileInfoList booksIn(const QString& folder)
{
    return QDir(testBookPath(folder)).entryInfoList({"*.epub"});
}

} // namespace

TEST(RealBooks, AreReadOutInBlocksThatLeadBackToTheirPlaces)
{
    SKIP_WITHOUT_TEST_BOOKS();
    for (const QFileInfo& file : booksIn("samples")) {
        const auto book = Publication::open(file.filePath());
        // Twelve sections of a book at most, which keeps the long ones, such as the 144 of
        // "moby-dick", from taking over the run.
        for (int index = 0; index < std::min(book->sectionCount(), 12); ++index) {
            const SectionText text = book->readText(index);
            for (const TextBlock& block : text.blocks()) {
                // From the block to its range in the source and back to offsets: the same words
                // must return, apart from blanks at the ends.
                ASSERT_EQ(text.textOf(text.extentOf(text.rangeOf(block))).trimmed().toStdString(),
                          text.textOf(block).toStdString())
                    << qPrintable(file.fileName()) << ", " << index;
            }
        }
    }
}

TEST(RealBooks, GiveTheirTitleSpineContentsAndPages)
{
    SKIP_WITHOUT_TEST_BOOKS();
    for (const QFileInfo& file : booksIn("samples") + booksIn("conformance")) {
        SCOPED_TRACE(qPrintable(file.fileName()));
        const Expected expected = expectedOf(file.completeBaseName());
        const Epub epub(file.filePath());
        const Navigation navigation = epub.readNavigation();

        EXPECT_EQ(epub.metadata().title, expected.title);
        EXPECT_EQ(epub.sectionCount(), expected.spineItems);
        EXPECT_EQ(navigation.contents.size(), expected.entries);
        // Pages count just where the labels are the book's own; otherwise 0 is compared, whatever
        // the list of pages holds.
        EXPECT_EQ(navigation.hasOwnPageLabels ? navigation.pages.size() : 0, expected.ownPages);
        for (const ContentsEntry& entry : navigation.contents)
            EXPECT_TRUE(entry.location && !entry.title.isEmpty()) << qPrintable(entry.title);
    }
}

TEST(RealBooks, PutEveryPassageWhereABrowserWouldFindIt)
{
    SKIP_WITHOUT_TEST_BOOKS();
    for (const QFileInfo& file : booksIn("samples") + booksIn("conformance")) {
        const Epub epub(file.filePath());
        for (int index = 0; index < epub.sectionCount(); ++index) {
            SCOPED_TRACE(qPrintable(file.fileName() + ' ' + epub.package().spine[index].path));
            const Chapter chapter = epub.chapter(index);
            const StrictDom dom(chapter.toXml());
            // Passages can't be compared with a tree that didn't parse, so the test stops here
            // instead of going on.
            ASSERT_TRUE(dom.isWellFormed());
            EXPECT_TRUE(dom.agreesWith(chapter.content().passages));
        }
    }
}

TEST(RealBooks, HonourThePublishersOwnCfisAndObfuscation)
{
    SKIP_WITHOUT_TEST_BOOKS();
    const Epub georgia(testBookPath("samples/georgia-cfi.epub"));
    const Cfi page = georgia.readNavigation().pages.at(0).location;
    // The place comes from the book's own list of pages, so the text found there shows whether its
    // CFI is followed to the right letter.
    EXPECT_EQ(StrictDom(georgia.chapter(page.spineIndex()).toXml()).textAt(page).left(4), " and");

    const Epub poem(testBookPath("samples/wasteland-woff-obf.epub"));
    EXPECT_EQ(poem.resource("EPUB/OldStandard-Regular.obf.woff").value().data.left(4), "wOFF");
    EXPECT_FALSE(poem.readCover({100, 100}).isNull());
}

TEST(RealBooks, HostileOnesAreRefusedOrHarmless)
{
    SKIP_WITHOUT_TEST_BOOKS();
    QStringList refused;
    for (const QFileInfo& file : booksIn("hostile")) {
        SCOPED_TRACE(qPrintable(file.fileName()));
        try {
            const Epub epub(file.filePath());
            QByteArray shown = epub.metadata().title.toUtf8();
            // A path in the manifest may yield no resource. An empty one then answers for the
            // type, and the data is fetched just where the type names XML, as those of XHTML and
            // SVG do.
            for (const QString& path : epub.package().manifest.keys())
                shown += epub.resource(path).value_or(Resource()).mediaType.contains("xml")
                             ? epub.resource(path)->data
                             : "";
            // Text that multiplies itself through entities would pass this limit, even if the file
            // is small.
            EXPECT_LT(shown.size(), 1'000'000);
            EXPECT_FALSE(shown.contains("SCRIPT RAN") || shown.contains("root:"));
            EXPECT_FALSE(epub.readNavigation().contents.empty());
            EXPECT_TRUE(epub.readCover({100, 100}).isNull());
            for (int index = 0; index < epub.sectionCount(); ++index)
                EXPECT_TRUE(epub.readSection(index).figures.empty());
        } catch (const FormatError&) {
            // A FormatError from any step above counts as a refusal, not just one from opening the
            // book.
            refused << file.baseName();
        }
    }
    // QDir lists files by name, so the order is fixed. The match is exact: a further book that is
    // refused fails the test as well.
    EXPECT_THAT(refused, testing::ElementsAre("empty", "not-a-zip", "truncated"));
}
