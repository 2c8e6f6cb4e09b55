/*
 * Compares citations in five styles with the expected text, then checks what the citation and link
 * sheets put on the clipboard. The first four tests pass a CitedBook straight to Citation::of()
 * and need neither engine nor window; the last one opens a generated title in a TestEngine. A
 * Citation has three parts, of which title is the one in italics, with before and after around it.
 */
#include "features/reader/citation/CitationViewController.h"
#include "features/reader/citation/CopyURLViewController.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"
#include "ui/support/Driving.h"

#include <QClipboard>
#include <QComboBox>
#include <QMimeData>
#include <gmock/gmock.h>

namespace {

// A book with its citation in each style. The position in expected is cast to CitationStyle, so
// the strings have to keep the order of that enumeration.
struct Case
{
    CitedBook book;
    /// MLA, APA, Chicago, Harvard and ABNT, with italics between asterisks.
    QStringList expected;
};

// Each row adds awkward input. Editions 0 and 1 are both left out, while 3 becomes "3rd ed." or
// "3. ed." A title that ends in a question mark gets no full stop. The date 0101-01-01 counts as
// no date. APA omits a publisher that is also the author. An author of one blank counts as none,
// so the citation begins with the title.
const Case cases[] = {
    {{{"Ada King Lovelace"}, "Engines", 3, "Quill", "2024-05-01", "12", "Pellora"},
     {"Lovelace, Ada King. *Engines*. 3rd ed., Quill, 2024, p. 12. Pellora.",
      "Lovelace, A. K. (2024). *Engines* (3rd ed.). Quill.",
      "Lovelace, Ada King. *Engines*. 3rd ed. Quill, 2024. Pellora.",
      "Lovelace, A.K. (2024) *Engines*. 3rd edn. Quill.",
      "LOVELACE, Ada King. *Engines*. 3. ed. [S. l.]: Quill, 2024. p. 12. E-book."}},
    {{{"Sartre, Jean-Paul", "Vincent van Gogh"}, "Why Paint?", 1, "Quill Inc.", "1999"},
     {"Sartre, Jean-Paul, and Vincent van Gogh. *Why Paint?* Quill Inc., 1999.",
      "Sartre, J.-P., & van Gogh, V. (1999). *Why Paint?* Quill Inc.",
      "Sartre, Jean-Paul, and Vincent van Gogh. *Why Paint?* Quill Inc., 1999.",
      "Sartre, J.-P. and van Gogh, V. (1999) *Why Paint?* Quill Inc.",
      "SARTRE, Jean-Paul; VAN GOGH, Vincent. *Why Paint?* [S. l.]: Quill Inc., 1999. E-book."}},
    {{{"Martin L. King Jr.", "Bo Li", "Cy Ng", "Plato"}, "Voices", 0, "", "2001"},
     {"King, Martin L., Jr., et al. *Voices*. 2001.",
      "King, M. L., Jr., Li, B., Ng, C., & Plato. (2001). *Voices*.",
      "King, Martin L., Jr., Bo Li, Cy Ng, and Plato. *Voices*. 2001.",
      "King, M.L., Jr. et al. (2001) *Voices*.",
      "KING, Martin L., Jr. et al. *Voices*. [S. l.: s. n.], 2001. E-book."}},
    {{.authors = {"Ada Lovelace", "Bo Li"}, .title = "Tides", .date = "0101-01-01", .isEdited = true},
     {"Lovelace, Ada, and Bo Li, editors. *Tides*.", "Lovelace, A., & Li, B. (Eds.). (n.d.). *Tides*.",
      "Lovelace, Ada, and Bo Li, eds. *Tides*. n.d.", "Lovelace, A. and Li, B. (eds.) (no date) *Tides*.",
      "LOVELACE, Ada; LI, Bo (ed.). *Tides*. [S. l.: s. n.], [s. d.]. E-book."}},
    {{{"Tide Institute"}, "Tides", 0, "Tide Institute"},
     {"Tide Institute. *Tides*. Tide Institute.", "Tide Institute. (n.d.). *Tides*.",
      "Tide Institute. *Tides*. Tide Institute, n.d.", "Tide Institute (no date) *Tides*. Tide Institute.",
      "TIDE INSTITUTE. *Tides*. [S. l.]: Tide Institute, [s. d.]. E-book."}},
    {{{" "}, "The Old Atlas", 2, "Quill", "1980"},
     {"*The Old Atlas*. 2nd ed., Quill, 1980.", "*The Old Atlas* (2nd ed.). (1980). Quill.",
      "*The Old Atlas*. 2nd ed. Quill, 1980.", "*The Old Atlas* (1980) 2nd edn. Quill.",
      "THE OLD Atlas**. 2. ed. [S. l.]: Quill, 1980. E-book."}},
};

TEST(CitationTest, EachStyleFollowsItsRules)
{
    for (const auto& [book, expected] : cases) {
        for (int style = 0; style < expected.size(); ++style) {
            const Citation citation = Citation::of(book, CitationStyle(style));
            // The asterisks are added even around an empty title. Without an author, ABNT sets no
            // italics and has the whole title in before, partly in capitals, which is why the last
            // row reads "THE OLD Atlas**."
            EXPECT_EQ(citation.before + '*' + citation.title + '*' + citation.after, expected[style]);
        }
    }
}

TEST(CitationTest, AuthorsThatShareAFieldAreToldApart)
{
    // Each row is one author field and the start of its MLA citation. A comma can mean two things:
    // it separates two people in "Ada Lovelace, Bo Li" but surname and given names in "van der
    // Berg, Ada King". Degrees and mail addresses are dropped, yet "Brown, M.D." keeps its
    // letters, as nothing else could be the given name. The "and" in "Department of Tides and
    // Winds" separates nobody. Three authors are cut to the first and "et al."
    const std::pair<QString, QString> cases[] = {
        {"Ada Lovelace and Bo Li", "Lovelace, Ada, and Bo Li. "},
        {"Ada Lovelace, Bo Li", "Lovelace, Ada, and Bo Li. "},
        {"Ada King Lovelace, Bo Li, & Cy Ng", "Lovelace, Ada King, et al. "},
        {"Lovelace, Ada; Li, Bo", "Lovelace, Ada, and Bo Li. "},
        {"van der Berg, Ada King", "van der Berg, Ada King. "},
        {"King Noel, Ada B.", "King Noel, Ada B. "},
        {"Martin L. King, Jr. and Plato", "King, Martin L., Jr., and Plato. "},
        {"Department of Tides and Winds", "Department of Tides and Winds. "},
        {"The Tide Watchers", "The Tide Watchers. "},
        {"Ada Lovelace, PhD", "Lovelace, Ada. "},
        {"Dr. Ada Lovelace, M.D., Ph.D. and Bo Li, RN", "Lovelace, Ada, and Bo Li. "},
        {"Brown, M.D.", "Brown, M.D. "},
        {"Dr. Seuss", "Seuss, Dr. "},
        {"Ada Lovelace <ada@uni.example>, Bo Li (bo@uni.example)", "Lovelace, Ada, and Bo Li. "},
        {"Ada Lovelace, ada@uni.example", "Lovelace, Ada. "},
        {"The Tide Group; Ada Lovelace; Bo Li", "The Tide Group, et al. "},
    };
    for (const auto& [field, expected] : cases)
        EXPECT_EQ(Citation::of({.authors = {field}, .title = "Tides"}, CitationStyle::Mla).before, expected);
}

TEST(CitationTest, AFileSaysHowItsAuthorsAreListed)
{
    // Authors, their sort names and the expected start. The comma in a sort name shows where a
    // surname of several words begins, and a sort name without one, as for "World Bank", keeps the
    // name in its order. A sort name in another script does not replace the written name, and one
    // that belongs to somebody else, such as "Li, Bo" for Ada Lovelace, is ignored.
    const std::tuple<QStringList, QStringList, QString> cases[] = {
        {{"Gabriel García Márquez"}, {"García Márquez, Gabriel"}, "García Márquez, Gabriel. "},
        {{"World Bank"}, {"World Bank"}, "World Bank. "},
        // Some programs put all names into the first author's.
        {{"Mei Lee", "Ana Gil Paz"}, {"Lee, Mei & Gil Paz, Ana"}, "Lee, Mei, and Ana Gil Paz. "},
        {{"村上春樹"}, {"むらかみ, はるき"}, "村上春樹. "},
        {{"Ada Lovelace"}, {"Li, Bo"}, "Lovelace, Ada. "},
    };
    for (const auto& [authors, sortNames, expected] : cases)
        EXPECT_EQ(
            Citation::of({.authors = authors, .title = "Tides", .sortNames = sortNames}, CitationStyle::Mla)
                .before,
            expected);
}

TEST(CitationTest, LongListsOfAuthorsAreCut)
{
    CitedBook book{.title = "Particles"};
    // A to U makes 21 authors, one more than APA lists in full. It then gives the first 19, up to
    // S, leaves out T and ends with U. Chicago stops after the seventh, G.
    for (char letter = 'A'; letter <= 'U'; ++letter)
        book.authors << QString("Jo %1").arg(letter);
    EXPECT_TRUE(Citation::of(book, CitationStyle::Apa).before.endsWith("S, J., . . . U, J. (n.d.). "));
    EXPECT_TRUE(Citation::of(book, CitationStyle::Chicago).before.endsWith("Jo F, Jo G, et al. "));
}

TEST(CitationTest, TheSheetsCopyTheCitationAndALinkToThePlace)
{
    TestEngine engine;
    ManualScheduler time;
    const auto book = std::make_shared<BookViewModel>(
        engine.addDownloadedTitle("cells", EpubBuilder::textbook("<b>Cells</b> & Co")));
    const auto pages = await(book->book->getPageLabels());
    // The fourth page label supplies the place. value() throws if that label leads nowhere, which
    // ends the test here.
    const LXBookLocation place = pages->getBookLocation(pages->tokens().at(3)).value();
    QWidget window;
    window.resize(900, 600);
    showAndActivate(window);
    const QClipboard& clipboard = *QGuiApplication::clipboard();

    await(CitationViewController::show(&window, book, place, "Pellora 1.0", false));
    auto* styles = window.findChild<QComboBox*>();
    // findText() returns -1 for an entry that is not in the list, so the sheet opened with these
    // arguments does not offer ABNT.
    EXPECT_EQ(styles->findText("ABNT"), -1);
    styles->setCurrentText("Chicago");
    saveSnapshots(*styles->window(), "citation");
    click("Copy Citation");
    // The title contains markup characters on purpose. The plain text carries them unchanged,
    // while the HTML has to escape them inside its italics, or the receiving program would read
    // them as formatting.
    EXPECT_THAT(clipboard.text().toStdString(), testing::HasSubstr("<b>Cells</b> & Co. "));
    EXPECT_THAT(clipboard.mimeData()->html().toStdString(), testing::HasSubstr("<i>&lt;b&gt;Cells"));

    CopyURLViewController::show(&window, book, place);
    time.advance(1s);
    saveSnapshots(*findNamed("Copy URL")->window(), "copy-link");
    click("Copy URL");
    // A round trip: the copied text is parsed into a link and resolved by the book, and must lead
    // to exactly the place the sheet was opened for.
    EXPECT_EQ(book->book->resolve(engine.session().createLink(clipboard.text()).value()), place);
}

} // namespace
