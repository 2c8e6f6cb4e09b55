/*
 * Writes small EPUB and PDF titles to disk, searches them and compares the hits with plain
 * strings. A query goes through find, and marked turns its hits into one row per hit, joined by
 * bars, with the matched terms in brackets, while pagesOf reduces the hits to page labels. Titles
 * written under the default id share one book file and one index path, so a later title in the
 * same test replaces the earlier one. Highlights, bookmarks and the matching of titles and authors
 * are tested without the fixture.
 */
#include "praxion/search/Search.h"
#include "fixtures/PdfBuilder.h"
#include "praxion/LXCollectionUtil.h"
#include "praxion/content/TitleFixture.h"
#include "praxion/support/TestEngine.h"
#include "support/TestEnvironment.h"

using testing::ElementsAre;

namespace {

using Search = TitleFixture;

// A query that matches nothing must still give a collection, an empty one, because value() needs
// one to be there.
LXBookTextCollection find(const std::shared_ptr<TitleContent>& content, const QString& query)
{
    return await(searchTitle(content, query, {}, {})).getTextHits().value();
}

/// The hits' texts, with the terms in brackets.
QString marked(const LXBookTextCollection& hits)
{
    QStringList rows;
    for (const auto token : hits.tokens()) {
        // A row is started even before its text is known, so the number of bars is the number of
        // hits less one, and no hits give an empty string.
        rows << QString();
        // Each pair is plain text and the term that follows it. The text after the last term comes
        // with an empty term and is added without brackets.
        for (const auto& [text, term] : hits.getBookTextTermLocator().locateTermsInText(hits.getText(token)))
            rows.last() += term.isEmpty() ? text : text + '[' + term + ']';
    }
    return rows.join('|');
}

/// For each query.
void expectHits(const std::shared_ptr<TitleContent>& content,
                const std::vector<std::pair<QString, QString>>& expected)
{
    // A failed query doesn't stop the ones after it. The message is cut to 60 characters because
    // one query is 100,000 characters long.
    for (const auto& [query, hits] : expected)
        EXPECT_EQ(marked(find(content, query)), hits) << qPrintable(query.left(60));
}

// Gives one label per hit in the order of the hits, so a page with two hits appears twice.
QStringList pagesOf(const std::shared_ptr<TitleContent>& content, const QString& query)
{
    const LXBookTextCollection hits = find(content, query);
    QStringList pages;
    for (const auto token : hits.tokens())
        pages << content->pageLabel(hits.getBookLocation(token).value());
    return pages;
}

} // namespace

// All queries run against one chapter, so an expected string also asserts that no other paragraph
// matches: a second hit would add a bar and a row.
TEST_F(Search, FoldsCaseAndAccentsAndTakesAnyQuery)
{
    // In the last paragraph the note references 3124 and 4 and the ruby readings must drop out of
    // the text, which leaves "£30,000 a year for 書生".
    const auto content = title(EpubBuilder().chapter(
        "One", "<p>Le CAFÉ, cafe&#x301;s</p><p>Straße ﬁn</p><p>植物の光合成について</p><p>مَدْرَسَة</p>"
               "<p>per mole, ∆H is low</p>"
               "<p>cell <i>w</i>all OR don’t</p><p>year 19 or 1984</p><p>السرطان والسرطان الالتهاب</p>"
               "<p>המים והחיים</p><p>سنة 780م</p><p>کتاب سنة ۷۸</p><p>نمی\u200Cدانید</p>"
               "<p>Vitamin C content</p>"
               "<p>£30,000<a epub:type='noteref' href='#a'>3124</a> a year<sup><a href='#b'>4</a></sup> for "
               "<ruby>書<rp>(</rp><rt>しょ</rt><rp>)</rp>生<rt>せい</rt></ruby></p>"));
    // The last word of a query may be the start of a longer one: "cell-wa" finds "cell wall", but
    // "all" isn't found inside "wall". Numbers must match whole, so "19" skips 1984 and "٧٨" skips
    // 780. Words must be adjacent and in order, so "wall cell" finds nothing. Operators, quotes
    // and column names are plain text: "OR don't" finds those two words, and queries of
    // punctuation alone find nothing.
    expectHits(
        content,
        {
            {"cafe", "Le [CAFÉ], [cafe\u0301s]"},
            {"strasse fin", "[Straße ﬁn]"},
            {"ΔH", "per mole, [∆H] is low"}, // the first is a letter
            {"光合成", "植物の[光合成]について"},
            {"合光", ""},
            {"مدرسة", "[مَدْرَسَة]"},
            {"سرطان", "[السرطان] [والسرطان] الالتهاب"}, // without "the" and "and the"
            {"التهاب", "السرطان والسرطان [الالتهاب]"},
            {"ال", "[السرطان] [والسرطان] [الالتهاب]"},
            {"السرطان الالتهاب", "السرطان [والسرطان الالتهاب]"},
            {"חיים", "המים [והחיים]"},
            {"מים חיים", "[המים והחיים]"},
            {"780", "سنة [780]م"},
            {"كتاب سنه", "[کتاب سنة] ۷۸"}, // letters that have another form in Persian, or at a word's end
            {"٧٨", "کتاب سنة [۷۸]"},
            {"نمیدانید", "[نمی\u200Cدانید]"},
            {"دانید", "[نمی\u200Cدانید]"},
            {"\"cell-wa", "[cell wall] OR don’t"},
            {"wall cell", ""},
            {"all", ""},
            {"OR don't", "cell wall [OR don’t]"},
            {"19", "year [19] or 1984"},
            {"C++", "Vitamin [C] content"},
            {"30,000 a year for 書生", "£[30,000 a year for 書生]"},
            {"words:year NEAR(a b) ^*'; DROP TABLE passage; --", ""},
            {" \"*() ", ""},
            {QString("a ").repeated(50'000), ""},
        });
}

TEST_F(Search, FindsAPowerByAnySpellingButNoNumberForIt)
{
    // Raised and lowered digits are shown as Unicode characters, raised letters after a caret,
    // with parentheses when there are several, as in e^(rt).
    const auto epub =
        title(EpubBuilder().chapter("One", "<p>10<sup>23</sup> cells of CO<sub>2</sub></p><p>year "
                                           "1023</p><p>x<sup>k</sup>, e<sup>rt</sup></p>"));
    const std::pair<QString, QString> cases[] = {
        {"10²³", "[10²³] cells of CO₂"}, {"10^23 cells", "[10²³ cells] of CO₂"},
        {"1023", "year [1023]"},         {"co2", "10²³ cells of [CO₂]"},
        {"x^k", "[x^k], e^(rt)"},        {"e^(rt)", "x^k, [e^(rt)]"},
    };
    // Only the first row is compared. For "1023" it is the second paragraph, which shows that
    // 10²³, standing earlier, was not taken for that number.
    for (const auto& [query, expected] : cases)
        EXPECT_EQ(marked(find(epub, query)).section('|', 0, 0), expected) << qPrintable(query);
}

TEST_F(Search, FindsAnIonWithItsChargeAndWithout)
{
    const auto epub =
        title(EpubBuilder().chapter("One", "<p>the ion SO<sub>4</sub><sup>2−</sup> and Ca<sup>2+</sup></p>"));
    // The sign of the charge stays outside the brackets. "SO4" ends before the raised 2 and "SO42"
    // takes it in, while "Ca" marks the 2 as well although the query has no digit.
    expectHits(epub, {
                         {"ion SO4", "the [ion SO₄]²⁻ and Ca²⁺"},
                         {"SO42", "the ion [SO₄²]⁻ and Ca²⁺"},
                         {"Ca", "the ion SO₄²⁻ and [Ca²]⁺"},
                         {"Ca2+", "the ion SO₄²⁻ and [Ca²]⁺"},
                     });
}

TEST_F(Search, FindsANucleusByItsMass)
{
    const auto epub = title(EpubBuilder().chapter("One", "<p><sup>14</sup><sub>6</sub>C decays</p>"));
    // The lowered 6 between mass and symbol may be left out of the query, yet the brackets still
    // span all of ¹⁴₆C.
    expectHits(epub, {{"14C", "[¹⁴₆C] decays"}, {"¹⁴₆C", "[¹⁴₆C] decays"}});
}

TEST_F(Search, FindsWordsBesideTheNumbersOfVersesAndNotes)
{
    const auto epub = title(EpubBuilder().chapter(
        "One", "<p><sup>1</sup>They came.<sup>2-3</sup>They built a wall<sup>4</sup> of stone.</p>"
               "<p><sup>14</sup>C decays</p>"
               "<p>a gate<a href='#n' style='vertical-align: super'>b</a> of iron</p>"));
    // A raised number before a word doesn't hide the word, and one inside a phrase doesn't break
    // it: "wall of stone" runs across the ⁴. In ¹⁴C the number still counts as part of the term.
    // The raised link "b" is gone from the text altogether, so "gate of iron" is unbroken.
    expectHits(epub, {
                         {"they", "¹[They] came.²⁻³[They] built a wall⁴ of stone."},
                         {"they built", "¹They came.²⁻³[They built] a wall⁴ of stone."},
                         {"wall of stone", "¹They came.²⁻³They built a [wall⁴ of stone]."},
                         {"14C", "[¹⁴C] decays"},
                         {"gate of iron", "a [gate of iron]"},
                     });
}

TEST_F(Search, FindsWordsWhoseSyllablesDotsPart)
{
    const auto epub = title(EpubBuilder().chapter(
        "One", "<p>e·co·lo·gy, pho•to•syn•the•sis, a newton·metre</p><p>Rome•Paris, el col·legi</p>"));
    // The kind of dot doesn't decide: both · and • part syllables in the first paragraph, yet
    // "newton·metre" and "Rome•Paris" are two words each. A word found through its joined
    // syllables is marked whole, dots included, whether or not the query has them.
    expectHits(epub, {
                         {"ecology", "[e·co·lo·gy], pho•to•syn•the•sis, a newton·metre"},
                         {"e·co·lo·gy", "[e·co·lo·gy], pho•to•syn•the•sis, a newton·metre"},
                         {"metre", "e·co·lo·gy, pho•to•syn•the•sis, a newton·[metre]"},
                         {"paris", "Rome•[Paris], el col·legi"},
                         {"collegi", "Rome•Paris, el [col·legi]"},
                         {"col·legi", "Rome•Paris, el [col·legi]"},
                     });
}

TEST_F(Search, GivesExactPlacesInReadingOrder)
{
    const auto epub = title(EpubBuilder::textbook());
    // Token 0 is the first hit. Its range runs from offset 15 to 29 in one text node, the 14
    // letters of the word.
    const auto range = find(epub, "photosynthesis").getTextRange({0}).value();

    EXPECT_EQ(range.startLocation.getCFI(), "epubcfi(/6/4!/4/8/1:15)");
    EXPECT_EQ(range.endLocation.getCFI(), "epubcfi(/6/4!/4/8/1:29)");
    EXPECT_THAT(pagesOf(epub, "photosynthesis"), ElementsAre("1", "4"));
    EXPECT_THAT(pagesOf(title(PdfBuilder::textbook(), "pdf"), "photosynthesis"), ElementsAre("1", "3"));
}

TEST_F(Search, CutsALongPassageIntoExcerptsOfWholeWords)
{
    const QString filler = QString("padding ").repeated(100);
    const auto content =
        title(EpubBuilder().chapter("One", "<p>" + filler + "moss moss " + filler + "moss</p>"));

    // Neighbouring hits share an excerpt, while the one 100 words further on gets its own. The
    // pattern must match the whole string, so it also fixes the context at 27 whole words before
    // and 26 after.
    EXPECT_THAT(
        marked(find(content, "moss")).toStdString(),
        testing::MatchesRegex(R"((padding ){27}\[moss] \[moss]( padding){26}\|(padding ){27}\[moss])"));

    const auto apart = title(EpubBuilder().chapter(
        "One", "<p>Wet moss grows on the stones that lie beneath the trees beside the river, and dry moss "
               "and old moss on walls.</p>"));
    // Excerpts may overlap. The second starts after the first "moss" and repeats the rest, and
    // each brackets all the terms it contains.
    EXPECT_EQ(
        marked(find(apart, "moss")),
        "Wet [moss] grows on the stones that lie beneath the trees beside the river, and dry [moss] and old "
        "[moss] on walls.|grows on the stones that lie beneath the trees beside the river, and dry [moss] "
        "and old [moss] on walls.");

    // These 20,000 letters have no space to cut at, so the length must be limited even without a
    // word boundary.
    const auto endless = title(EpubBuilder().chapter("One", "<p>" + QString("moss").repeated(5000) + "</p>"));
    EXPECT_LT(marked(find(endless, "moss")).size(), 500);
}

TEST_F(Search, FindsFiguresByCaptionOrAltText)
{
    const auto content = title(EpubBuilder::textbook());
    // The first pair sets the element type, so the others can be plain braces. "feathers" must
    // give an empty collection of figures, not a missing one, since the count is read from it.
    for (const auto& [query, count] : {std::pair("veins", 1), {"green leaf", 1}, {"feathers", 0}})
        EXPECT_EQ(await(searchTitle(content, query, {}, {})).getFigures()->tokens().size(), count) << query;
}

TEST_F(Search, RebuildsAnIndexThatIsStaleOrDamagedAndWorksWithoutOne)
{
    EXPECT_EQ(marked(find(title(EpubBuilder().chapter("Old", "")), "old")), "[Old]");
    // The same path now holds another book while the index of the first is still there, so a hit
    // shows that the index was rebuilt.
    EXPECT_EQ(marked(find(title(EpubBuilder().chapter("Newer", "")), "newer")), "[Newer]");

    // The assertion also shows that the earlier search left an index file here. The book stays
    // unchanged, so only the damage can cause the rebuild.
    ASSERT_TRUE(QFile::resize(path("index/book"), 5000));
    EXPECT_EQ(marked(find(reopen(), "newer")), "[Newer]");

    // "book" is a regular file, so nothing can be created beneath it and the search has to manage
    // without a stored index.
    const auto unwritable = std::make_shared<TitleContent>("book", path("book"), path("book/index"));
    EXPECT_EQ(marked(find(unwritable, "newer")), "[Newer]");
}

TEST_F(Search, AcrossTheLibraryKeepsTheOrderAndSkipsWhatHasNothing)
{
    // No file is written for "missing", and "other" has no match. Both are left out of the
    // results, so positions in the results differ from those in this list: results[1] belongs to
    // titles[3].
    const QList titles{title(PdfBuilder::textbook(), "pdf"), reopen("missing"),
                       title(EpubBuilder().chapter("Stones", ""), "other"),
                       title(EpubBuilder::textbook(), "epub")};
    const auto results = await(searchContents(titles, "animals"));

    ASSERT_EQ(results.size(), 2);
    EXPECT_EQ(results[0].getBookIdentifier() + ' ' + results[1].getBookIdentifier(), "pdf epub");
    EXPECT_EQ(titles[3]->pageLabel(*results[1].getTextHits()->getBookLocation({0})), "4");

    std::stop_source stopped;
    // The stop is requested before the search begins, so even titles that match give nothing.
    stopped.request_stop();
    EXPECT_TRUE(await(searchContents(titles, "animals", stopped.get_token())).isEmpty());
}

TEST(BookSearch, FindsHighlightsNotesAndBookmarksAndMergesThemInReadingOrder)
{
    TestEngine engine;
    const BookPtr book = engine.addDownloadedTitle("tides");
    const auto at = [&](int chapter) { return LXBookLocation(book->id(), formats::Cfi(chapter, {4, 6, 1})); };
    const auto highlight = [&](int chapter, const QString& text) {
        return book->createHighlight({at(chapter), {book->id(), at(chapter).cfi().advancedBy(4)}}, text)
            .value();
    };
    // Highlights are made in chapters 2, 0 and 1, so the order expected below can't be the order
    // of creation.
    const auto byText = highlight(2, "Plants feed them");
    const auto byNote = highlight(0, "Welcome");
    highlight(1, "Something else");
    const auto withNotes = highlight(1, "The tide¹ turns.²,³ Then [4] it falls by x² m");
    // This highlight can be found only by its note, since its text is "Welcome", and only if the
    // accent is folded.
    book->highlights().setNoteText(byNote, "Revise plânts");
    book->addUserBookmark(at(1));
    book->addUserBookmark(at(2));

    const auto results = await(book->search("plants", LXSearchOptionEnum::Everything)).value();

    EXPECT_THAT(
        LXCollectionUtil::combinedSortNotes(*results.getAnnotations(), *results.getBookmarks(),
                                            LXCombinedSortOptionEnum::ReadingOrder),
        testing::ContainerEq(QList<LXCombinedToken>{byNote, book->userBookmarks().tokens().at(0), byText}));
    // Note marks don't break a phrase, whether raised as in "tide¹ turns.²,³ Then" or bracketed as
    // in "Then [4] it". The raised 2 in x² remains searchable.
    for (const char* phrase : {"tide turns then", "then it falls", "by x2"}) {
        const auto found = await(book->search(phrase, LXSearchOptionEnum::Everything)).value();
        EXPECT_EQ(found.getAnnotations()->tokens(), QList{withNotes}) << phrase;
    }
}

TEST(TitleSearch, TellsTitleHitsFromAuthorHits)
{
    const QList<TitleDescription> titles{{"a", "Rivers of Zoë", "Kim Stone", "9780306406157", "Delta Press"},
                                         {"b", "Stone Age", "Lee Park"}};
    // Words may come in any order and from both title and author: "kim rivers" needs both and
    // counts as a title hit. The publisher and the ISBN count as title too, and "0-306-4" matches
    // the digits 03064 inside the ISBN without its hyphens. A query with no letters or digits
    // finds nothing.
    const std::pair<QString, QString> cases[] = {{"sto", "a:author b:title"}, {"zoe riv", "a:title"},
                                                 {"kim rivers", "a:title"},   {"0-306-4", "a:title"},
                                                 {"delta", "a:title"},        {"--", ""}};
    for (const auto& [query, expected] : cases) {
        QStringList found;
        for (const auto& result : await(searchDescriptions(titles, query)))
            found << result.getBookIdentifier() + (result.hasTitleHit() ? ":title" : ":author");
        EXPECT_EQ(found.join(' '), expected) << qPrintable(query);
    }
}

TEST_F(Search, KeepsTheOrderOfALongPdfThatIsReadInParts)
{
    PdfBuilder pdf;
    for (int page = 1; page <= 510; ++page)
        pdf.page(QString::number(page), page % 50 == 0 ? "Photosynthesis" : "Soil");
    // The labels must follow page order, in which 50 precedes 100, unlike in a sort by text.
    EXPECT_EQ(pagesOf(title(pdf), "photosynthesis").join(' '), "50 100 150 200 250 300 350 400 450 500");
}

TEST_F(Search, FindsEveryHundredthPageOfTheLargeTextbook)
{
    SKIP_WITHOUT_TEST_BOOKS();
    // Built directly because the book lies outside the temporary folder, which receives only the
    // index.
    const auto content =
        std::make_shared<TitleContent>("large", testBookPath("large-textbook.epub"), path("index"));

    EXPECT_EQ(pagesOf(content, "photosynthesis").join(' '),
              "100 200 300 400 500 600 700 800 900 1000 1100 1200");
    // A number inside a phrase must match whole too, so pages such as 770 are not hits.
    EXPECT_THAT(pagesOf(content, "page 77 of the volume"), ElementsAre("77"));
    EXPECT_EQ(await(content->getFigures()).tokens().size(), 600);
}
