/*
 * Checks what Chapter makes of a page: the markup it writes with toXml(), the passages, figures
 * and anchors with their places, and the running text of text(). Most tests are tables of small
 * pages, built by page() and compared with the words expected. Where styles or folded formulas
 * matter, the test calls applyStyles(), applyDisplay() or foldFormulas() between building the
 * chapter and looking at it. StrictDom reads the written markup anew, to show that it is well
 * formed and that a place leads to the same text there.
 */
#include "formats/Chapter.h"
#include "formats/Decoder.h"
#include "formats/support/StrictDom.h"

#include <QStringEncoder>

#include <clocale>

using formats::Cfi;
using formats::Chapter;

namespace {

// The head is written even when it is empty, so the body is step 4 and its first element 4/2 in
// the places that tests name for such pages.
QByteArray page(const QByteArray& body, const QByteArray& head = {})
{
    return R"(<html xmlns="http://www.w3.org/1999/xhtml"><head>)" + head + "</head><body>" + body
           + "</body></html>";
}

// Joins the passages with a bar, so that a table shows where one ends and the next begins.
QString textOf(const Chapter& chapter)
{
    QStringList texts;
    for (const auto& passage : chapter.content().passages)
        texts << passage.text;
    return texts.join('|');
}

} // namespace

TEST(Chapter, StyleGetsThePresentNamesOfItsProperties)
{
    // Values change along with names: "horizontal" becomes "all", while "none" stays. The last
    // case has the prefix in the middle of a name, where it must not be touched.
    const std::pair<const char*, const char*> cases[] = {
        {"-epub-hyphens : none;color:red", "hyphens : none;color:red"},
        {"-epub-text-combine: horizontal", "text-combine-upright: all"},
        {"-epub-text-combine-horizontal: none", "text-combine-upright: none"},
        {"x-epub-hyphens: none", "x-epub-hyphens: none"},
    };
    for (const auto& [former, present] : cases) {
        // Each declaration is tried in an attribute and in a style sheet, with a sentence beside
        // them that looks like a property and has to stay as it is.
        const QByteArray xml = Chapter(page(QByteArray("<p style='") + former + "'>-epub-x: y</p>",
                                            QByteArray("<style>p {") + former + "}</style>"),
                                       "c.xhtml")
                                   .toXml();
        EXPECT_TRUE(xml.contains(QByteArray("style=\"") + present + "\">-epub-x: y<")) << xml.toStdString();
        EXPECT_TRUE(xml.contains(QByteArray("<style>p {") + present + "}<")) << xml.toStdString();
    }
}

TEST(Chapter, ReadsAnyMarkupIntoATreeThatABrowserAgreesWith)
{
    // Some rules behind the table: blanks collapse, soft hyphens vanish, and printed page numbers
    // are no text. A declared ISO-8859-1 gives way to UTF-8 where the bytes are that, and
    // otherwise 0x92 to 0x94 are read as quotation marks; but Shift_JIS is believed even for C2
    // B1, which would be valid UTF-8 too. An entity with plain text is replaced, while one that
    // refers to others or to a file yields nothing, hence "ours.". The 200,000 nested divisions
    // would exhaust the stack of a reader that calls itself for each level.
    const std::pair<QByteArray, QString> cases[] = {
        {page("<p>\r\n  caf&eacute;&nbsp;<!-- <p> -->&#x1F600; <![CDATA[<a&b>]]><?pi?> end</p>"),
         "café 😀 <a&b> end"},
        {page("<p>pho&shy;to<i>syn</i>thesis<br/>next</p><p hidden=''>no</p><div>a<p>b</p>c</div>"),
         "photosynthesis next|a|b|c"},
        {page("<p>A cell is <select><option>big</option><option>small</option></select></p>"),
         "A cell is big small"},
        {page("<p>a<span epub:type='pagebreak'>12</span>b <ruby>漢<rt>kan</rt></ruby></p>"), "ab 漢"},
        {page("<p>pe<i class='pagenum'>iv</i>o<i id='Page_5'><a id='p5'>5</a></i>ple</p>"
              "<h1><b class='pagetitle'>IV</b></h1>"),
         "people|IV"},
        {page("<p><a epub:type='backlink' href='#n'>7</a> Tides. <a class='footnote-back' "
              "href='#n'>↩︎</a></p>"),
         "7 Tides."},
        {page("<p>\xEF\xBB\xBFx</p><p>R&D &bogus; \x01&#0;&#13;z</p>"), "x|R&D &bogus; \uFFFD z"},
        {page("<p a='1' a='2' u:v='3' xmlns:bad='a b'><o:p>word</o:p></p>"), "word"},
        {"<HTML><title/><BODY><P CLASS=x>Unclosed <b>tägs &nbsp; & more<p>1 < 2",
         "Unclosed tägs & more|1 < 2"},
        {"<p>no root</p><p>at all</p>", "no root|at all"},
        {"just text", "just text"},
        {"", ""},
        {"<?xml version='1.0' encoding='ISO-8859-1'?>" + page("<p>\x93na\xEFve\x94</p>"), "“naïve”"},
        {"<?xml version='1.0' encoding='UTF-8'?>" + page("<p>na\xEFve \u201Ccaf\u00E9\u201D</p>"),
         "naïve “café”"},
        {"<?xml version='1.0' encoding='Shift_JIS'?>" + page("<p>\x93\xFA\x96\x7B</p>"), "日本"},
        {"<?xml version='1.0' encoding='Shift_JIS'?>" + page("<p>\xC2\xB1</p>"), "\uFF82\uFF71"},
        {"<meta charset='ISO-8859-1'/><p>It\u2019s na\u00EFve</p>", "It\u2019s naïve"},
        {"<meta charset='ISO-8859-1'/><p>It\x92s na\xEFve</p>", "It\u2019s naïve"},
        {QStringEncoder(QStringEncoder::Utf16BE,
                        QStringEncoder::Flag::WriteBom)(QString(page("<p>wïde</p>"))),
         "wïde"},
        {"<!DOCTYPE html [<!ENTITY own 'ours'><!ENTITY two '&own;&own;'><!ENTITY out SYSTEM '/etc/passwd'>]>"
             + page("<p>&own;&two;&out;.</p>"),
         "ours."},
        {page(QByteArray("<div>").repeated(200'000) + "deep" + QByteArray("</div>").repeated(200'000)),
         "deep"},
    };
    for (const auto& [markup, text] : cases) {
        // The trace is cut, since the deepest case is over two million bytes long.
        SCOPED_TRACE(markup.left(200).toStdString());
        const Chapter chapter(markup, "c.xhtml");
        const StrictDom dom(chapter.toXml());
        EXPECT_EQ(textOf(chapter), text);
        // Ends the test here, because places cannot be looked up in markup that does not parse.
        ASSERT_TRUE(dom.isWellFormed());
        EXPECT_TRUE(dom.agreesWith(chapter.content().passages));
    }
}

TEST(Chapter, AFormulaThatHadNoTimeIsReadOnceThereIsSome)
{
    // No other test here uses this formula, so no earlier result can stand in for it. Both
    // readings build a new chapter from the same bytes.
    const auto read = [] {
        return Chapter(page(R"(<p><span class="math">\(\beth^{73}\)</span></p>)"), "c.xhtml").text().text();
    };
    // With no time at all the formula stays TeX. The usual limit is put back before anything is
    // checked, and the second reading shows that the failure was not remembered.
    const auto usual = formats::Decoder::timeLimit.exchange(std::chrono::milliseconds(0));
    const QString late = read();
    formats::Decoder::timeLimit = usual;
    EXPECT_TRUE(late.contains("beth"));
    EXPECT_FALSE(read().contains("beth"));
}

TEST(Chapter, ADivisionIsThePagesOwnWhateverNamespaceItClaims)
{
    const QByteArray xml =
        Chapter(page("<div xmlns='http://exporter/' class='p'><a href='#x'>one</a></div>"), "c.xhtml")
            .toXml();
    // The one declaration left is that of the html element. A division in a foreign namespace
    // would be an unknown element to a browser, and its link would not work.
    EXPECT_EQ(xml.count(" xmlns="), 1) << xml.toStdString();
}

TEST(Chapter, CountsOffsetsInUtf16AcrossCollapsedSpaceAndComments)
{
    // The chapter's index 2 gives /6/6. The script counts as a step although it has no text, so
    // the paragraph is 4/4 and not 4/2.
    const Chapter chapter(page("<script>x</script><p>😀   one<!-- c --> <b>two</b>\n three</p>"), "c.xhtml",
                          2);
    const formats::Passage passage = chapter.content().passages.at(0);
    // The positions go through bytes and back first, so the checks also cover the stored form.
    const auto positions = formats::PositionMap::fromBytes(passage.positions.toBytes());

    ASSERT_EQ(passage.text, "😀 one two three");
    // The face takes two UTF-16 units, so offset 3 is the "o" of "one". In the source three blanks
    // stand before it instead of one: 2 + 3 = 5.
    EXPECT_EQ(positions.before(3).toString(), "epubcfi(/6/6!/4/4/1:5)");
    // Offset 9 is the last letter of "two", so the place after it is at 3 in the text of the b
    // element.
    EXPECT_EQ(positions.after(9).toString(), "epubcfi(/6/6!/4/4/2/1:3)");
    // The text behind b begins with a line break and a blank, which collapse into one; "three"
    // therefore starts at 2.
    EXPECT_EQ(positions.before(11).toString(), "epubcfi(/6/6!/4/4/3:2)");
}

TEST(PositionMap, NamesARangeThatThePdfHasInAnotherOrder)
{
    formats::PositionMap positions;
    // The three characters of the text stand at 9, 8 and 7 in the PDF. The range runs from the
    // lowest to one past the highest, 7 to 10, so its start does not come after its end.
    for (int index = 0; index < 3; ++index)
        positions.addRun(index, Cfi::inPdf(4, 9 - index));
    EXPECT_EQ(positions.rangeOf(0, 3), (formats::CfiRange{Cfi::inPdf(4, 7), Cfi::inPdf(4, 10)}));
}

TEST(Chapter, IsDisarmed)
{
    // Whatever must not come through carries the same word, so one search of the output covers all
    // of it. The style sheet kept.css shows that the head is not simply thrown away.
    const QByteArray head = "<meta http-equiv='refresh' content='0'/><base href='//EVIL'/>"
                            "<link rel='preconnect' href='//EVIL'/><link rel='stylesheet' href='kept.css'/>";
    // A browser ignores case, a leading blank and a tab in the scheme of an address, so "
    // Java&#9;Script:" is javascript: to it.
    const QByteArray body = "<h:script xmlns:h='http://www.w3.org/1999/xhtml' src='EVIL'>EVIL</h:script>"
                            "<p onclick='EVIL'><a href=' Java&#9;Script:EVIL'>x</a></p><iframe "
                            "srcdoc='EVIL'/><audio autoplay='EVIL'/>"
                            "<svg><script>EVIL</script><a xlink:href='javascript:EVIL'/></svg>";
    const QByteArray styling = "<?xml-stylesheet type='text/xsl' href='EVIL'?>";
    // The second markup has an unclosed br and is no XML, so the same is asked of pages that have
    // to be read leniently.
    for (const QByteArray& markup : {styling + page(body, head), page(body + "<br>", head)}) {
        EXPECT_THAT(Chapter(markup, "c.xhtml").toXml().toStdString(),
                    testing::AllOf(testing::HasSubstr("kept.css"), testing::Not(testing::HasSubstr("EVIL")),
                                   testing::Not(testing::HasSubstr("refresh"))));
    }
}

TEST(Chapter, TakesNoWritingThatNobodyWouldKeep)
{
    const Chapter chapter(page("<p contenteditable=''>My <input value='a'/></p><textarea>b</textarea>"),
                          "c.xhtml");
    // Fields keep their value and become read-only, while an editable paragraph just loses the
    // attribute and is text like any other.
    EXPECT_THAT(chapter.toXml().toStdString(),
                testing::AllOf(testing::HasSubstr("<input value=\"a\" readonly"),
                               testing::HasSubstr("<textarea readonly"),
                               testing::Not(testing::HasSubstr("contenteditable"))));
}

// Phrases that are placed one by one may have no blanks between them in the markup, so the styles
// have to tell where words end. A margin of 2em parts them, 4px does not, and a lone first letter
// stays with its word despite half an em of padding.
TEST(Chapter, PartsPhrasesThatOnlyTheirStylesPart)
{
    const QByteArray placed = "<i style='position: absolute'>";
    const QByteArray styles = "<style>.raised { vertical-align: super } "
                              "dt .classifier:before { margin: 0 0.5em; content: ':' }</style>";
    // In the first case one piece ends with a blank of its own, so the pieces are taken to carry
    // their blanks, and "light" joins "house". In the second none has one, and each piece is a
    // word. In the third "Rule 4" would break the sentence and follows as a passage of its own.
    const std::pair<QByteArray, const char*> cases[] = {
        {placed + "light</i>" + placed + "house </i>" + placed + "keeper</i>", "lighthouse keeper"},
        {placed + "On</i>" + placed + "the</i>" + placed + "sea</i>", "On the sea"},
        {"in" + placed + "Rule 4</i>the" + placed + "5</i>sea", "in the 5 sea\nRule 4"},
        {"<i style='display: block'>The sea,</i><i style='display: block'>the sea</i>", "The sea, the sea"},
        {"<i style='float: left'>O</i>nce", "Once"},
        {"<i style='display: block'>戻る</i>本書", "戻る 本書"},
        {"<b style='display: inline-block; width: 6em'>Hamlet</b>To be", "Hamlet To be"},
        {"a)<i style='margin-right: 2em'/>Read (<i style='margin: 0 4px'>aloud</i>).", "a) Read (aloud)."},
        {"SEN<i class='classifier'>sensor, m<i class='classifier raised'>2</i></i>", "SEN sensor, m²"},
        {"<b style='padding-right: .5em'>O</b>nce", "Once"},
        {"<code style='padding: 2px 5px'>Thread</code>s", "Threads"},
        {"</p><div style='vertical-align: top; font-size: small'>10</div><p>", "10"},
    };
    for (const auto& [markup, text] : cases) {
        Chapter chapter(page("<p>" + markup + "</p>", styles), "c.xhtml");
        chapter.applyStyles({});
        EXPECT_EQ(chapter.text().text(), text);
        QStringList passages;
        for (const formats::Passage& passage : chapter.content().passages)
            passages << passage.text;
        // The passages and the running text have to agree, with a line break where one passage
        // ends.
        EXPECT_EQ(passages.join('\n'), text);
    }
}

// A selector counts only where its whole chain fits. Nothing here is inside .listing, so "Figure
// two" stays in its sentence, while .side does match and its note is moved out. Likewise "nav
// .steps" leaves the numbers of the list outside nav alone, and the inner list is lettered by the
// child selector.
TEST(Chapter, KeepsPhrasesInTheirSentenceThatStylesMoveOnlyElsewhere)
{
    const QByteArray body = "<p>See <i class='tag'>Figure two</i> or <i class='side'>a note</i> here.</p>"
                            "<ol class='steps'><li>Stir.<ol><li>Wait.</li></ol></li></ol>"
                            "<nav><ol><li>Tides</li></ol></nav>";
    Chapter chapter(page(body,
                         "<style>.listing .tag, .side { position: absolute } nav .steps { list-style: none } "
                         "ol > li ol:not([type]) { list-style-type: lower-alpha }"
                         "</style>"),
                    "c.xhtml");
    chapter.applyStyles({});
    QStringList passages;
    for (const formats::Passage& passage : chapter.content().passages)
        passages << passage.text;
    EXPECT_THAT(passages,
                testing::ElementsAre("See Figure two or here.", "a note", "1. Stir.", "a. Wait.", "Tides"));
}

TEST(Chapter, HasNoTextThatItsStylesKeepOffThePage)
{
    const QByteArray body =
        "<div class='box wide' id='top'><h3>Sea</h3><p class='x'>Salt</p></div><p>Air</p>";
    // The cascade decides, not the order alone: ".wide .x" has two classes and beats ".x", and
    // !important beats the id in "#top p". The block for amzn-kf8 does not apply, so the later
    // "display: none" of .x holds and "Salt" is gone.
    const std::pair<QByteArray, QString> cases[] = {
        {"div.box > h3, .y { display: none }", "Salt Air"},
        {"@font-face { src: url(a) } p:nth-child(2n+1) { color: red } #top { color: red; display:none }",
         "Air"},
        {"h3 + p { display: none !important } #top p { display: block }", "Sea Air"},
        {".x { display: none } .wide .x { display: inline }", "Sea Salt Air"},
        {"p, .box h3 { display: none } div.wide > h3 { display: inline }", "Sea"},
        // What may come into sight stays.
        {".x { display: none } .box:hover .x { display: block }", "Sea Salt Air"},
        {"h3:first-child, .box::before { display: none }", "Sea Salt Air"},
        {"@media print { .x { display: none } } @media (max-width: 9em) { h3 { display: none } }",
         "Sea Salt Air"},
        {"@media amzn-kf8 { .x { color: red; } .x { display: block } } .x { display: none }", "Sea Air"},
    };
    for (const auto& [css, expected] : cases) {
        Chapter chapter(page(body, "<style>" + css + "</style>"), "c.xhtml");
        chapter.applyDisplay({});
        // simplified() turns the line breaks between passages into blanks, so one expected text
        // serves both checks.
        EXPECT_EQ(chapter.text().text().simplified(), expected) << css.toStdString();
        QStringList found;
        for (const formats::Passage& passage : chapter.content().passages)
            found << passage.text;
        EXPECT_EQ(found.join(' '), expected) << css.toStdString();
    }
}

TEST(Chapter, IsNotFilledByWhatItsStylesPutBeforeEachParagraph)
{
    // Builds 20,000 counter names, which the second style sheet makes each of as many paragraphs
    // count up.
    const QByteArray names = [] {
        QByteArray all;
        for (int counter = 0; counter < 20'000; ++counter)
            all += " n" + QByteArray::number(counter);
        return all;
    }();
    // Either sheet is small, but multiplies: 500,000 characters before each of 20,000 paragraphs
    // would be 10,000 million, and the counters would take 400 million steps. The paragraphs have
    // to keep their own text without that being carried out.
    for (const QByteArray& css : {"p::before { content: '" + QByteArray("word ").repeated(100'000) + "' }",
                                  "body { counter-reset:" + names + " } p { counter-increment:" + names
                                      + " } p::before { content: counter(n1) }"}) {
        Chapter chapter(page(QByteArray("<p>x</p>").repeated(20'000), "<style>" + css + "</style>"),
                        "c.xhtml");
        chapter.applyDisplay({});
        EXPECT_EQ(chapter.content().passages.back().text, "x");
    }
}

// A mark such as the "1" leads to a note that the page hides and a browser would not show. The
// note may be hidden itself, by something around it, or within the sentence; in each case it is
// read after the sentence, on a line of its own.
TEST(Chapter, ShowsAHiddenNoteThatAMarkLeadsTo)
{
    const QByteArray sentence =
        "<p>The well<a epub:type='noteref' href='#n'>1</a> is <i>very</i> %1deep.</p>";
    const std::pair<QByteArray, QByteArray> cases[] = {
        {"", "<aside id='n' hidden=''>Forty yards.</aside>"},
        {"", "<ol style='color: red; display: none'><li><p id='n'>Forty yards.</p></li></ol>"},
        {"", "<div class='notes'><b id='n'>Forty yards.</b></div>"},
        {"<span class='notes' id='n'>Forty yards.</span> ", ""},
    };
    for (const auto& [inside, behind] : cases) {
        // replace() changes the array it is called on, so it is given a copy of the sentence.
        Chapter chapter(
            page(QByteArray(sentence).replace("%1", inside) + behind + "<p class='notes'>Unseen</p>",
                 "<style>.notes { display: none }</style>"),
            "c.xhtml");
        chapter.applyDisplay({});
        // "Unseen" has the class of the notes, but no mark leads to it, so it stays hidden.
        EXPECT_EQ(chapter.text().text(), "The well1 is very deep.\nForty yards.");
        // A single declaration overrides the hiding, so just one element is changed.
        EXPECT_EQ(chapter.toXml().count("!important"), 1);
    }
}

TEST(Chapter, KeepsANoteThatIsShownUnderThePointerOutOfItsSentence)
{
    Chapter chapter(
        page("<p>The well<i class='mark'><sup>1</sup><i><i class='note'>Forty yards.</i></i></i> is "
             "deep.</p><div>A pail<i class='mark'>*<i class='note'>Of tin.</i></i></div>",
             "<style>.note { display: none } .mark:hover .note { display: block }</style>"),
        "c.xhtml");
    chapter.applyDisplay({});
    // The first note stands in the middle of its sentence and would cut it in two, so it follows
    // behind. The second ends its line and can stay where it is.
    EXPECT_EQ(chapter.text().text(), "The well¹ is deep.\nForty yards.\nA pail* Of tin.");
    EXPECT_EQ(chapter.content().passages.at(0).text, "The well¹ is deep.");
}

TEST(Chapter, FindsWhatIsSeenAndReadsOutWhatIsMeantForThat)
{
    // "Long" is there twice: once drawn, with its first letter apart and hidden from screen
    // readers, and once clipped away for them. Passages take the one that is seen and text() the
    // one that is spoken, and neither may have both.
    Chapter chapter(page("<p><b aria-hidden='true'><i>L</i>ong</b><b class='spoken'>Long</b> ago</p>",
                         "<style>.spoken { position: absolute; clip: rect(0 0 0 0) }</style>"),
                    "c.xhtml");
    chapter.applyStyles({});
    EXPECT_EQ(chapter.content().passages.at(0).text, "Long ago");
    EXPECT_EQ(chapter.text().text(), "Long ago");
}

TEST(Chapter, PartsPhrasesThatStandOnLinesOfTheirOwn)
{
    // The i elements are blocks and are parted by blanks. The u becomes a block only under the
    // pointer, so "gehe" must not fall apart into three pieces.
    Chapter chapter(page("<p class='gloss'><b><i>ich</i><i>I</i></b><b><i>ge<u>h</u>e</i><i>go</i></b></p>",
                         "<style>.gloss i { display: block } i:hover u { display: block }</style>"),
                    "c.xhtml");
    chapter.applyDisplay({});
    EXPECT_EQ(chapter.text().text(), "ich I gehe go");
    EXPECT_EQ(chapter.content().passages.at(0).text, "ich I gehe go");
}

TEST(Chapter, PartsPhrasesByStylesForTheirNamesAndWhatIsAroundThem)
{
    // In this list item the rules for "p > b" and "p b" match nothing, so the words stay joined.
    // The zero margin wins in the fifth case, as ".list b" is more specific than "b". Raised
    // digits become ¹⁰, which keeps them apart from the word before them without a blank.
    const std::pair<QByteArray, const char*> cases[] = {
        {".list b { margin-right: 1em }", "250 g flour10 in all"},
        {"li b { float: right }", "250 g flour10 in all"},
        {"p > b:first-child { display: inline-block; width: 4em }", "250 gflour10 in all"},
        {"li > b:first-child { display: inline-block; width: 4em }", "250 g flour10 in all"},
        {"b { margin-right: 1em } .list b { margin: 0 }", "250 gflour10 in all"},
        {"p b, .list .x { margin-right: 1em }", "250 gflour10 in all"},
        {"li i { vertical-align: super }", "250 gflour¹⁰ in all"},
    };
    for (const auto& [css, text] : cases) {
        Chapter chapter(page("<ul class='list'><li><b>250 g</b>flour<i>10</i> in all</li></ul>",
                             "<style>" + css + "</style>"),
                        "c.xhtml");
        chapter.applyStyles({});
        chapter.applyDisplay({});
        EXPECT_EQ(chapter.text().text(), text) << css.toStdString();
        EXPECT_EQ(chapter.content().passages.at(0).text, text) << css.toStdString();
    }
}

// Office programs write bullets and arrows as characters that mean them in one font alone, as § is
// a small square in Wingdings. These are replaced by the real signs, so that they survive in
// another font.
TEST(Chapter, ShowsTheSignsOfOfficeProgramsWithoutTheirFonts)
{
    // "Segoe UI Symbol" only contains the name of the Symbol font, so its § remains one. A whole
    // word in Symbol is taken for a mistake and stays in its letters, while a single "m" becomes
    // μ.
    const std::pair<const char*, const char*> cases[] = {
        {"<p>&#xF0B7; Rain</p><p>\uF0B7 Snow</p>", "• Rain|• Snow"},
        {"<p><b style='font: 7pt Symbol'>·<i style='font-family: Arial'>&nbsp; </i></b>Rain</p>", "• Rain"},
        {"<p><font face='Wingdings'><b style='font-family: Wingdings, serif'>§</b></font> Rain</p>",
         "▪ Rain"},
        {"<p><b class='w'>Ø</b> 3 <i class='s'>m</i>m, <b style='font-family: \"Segoe UI Symbol\"'>§</b> "
         "4</p>",
         "➢ 3 μm, § 4"},
        {"<p class='s'>Set so</p><p><i class='s'>by mistake</i></p>", "Set so|by mistake"},
    };
    for (const auto& [body, text] : cases) {
        Chapter chapter(page(body, "<style>.w { font-family: Wingdings } .s { font-family: Symbol }</style>"),
                        "c.xhtml");
        chapter.applyDisplay({});
        EXPECT_EQ(textOf(chapter), text);
    }
}

// Two stacked blocks are read as a fraction if a line parts them and the upper one looks like a
// number. The line may be the lower border of the first or the upper border of something within
// the second. Where both have a line, or the upper one is a word, they are only parted by a blank.
TEST(Chapter, JoinsFractionsThatAStyleSheetStacks)
{
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {".above { border-bottom: solid 1px }", "1", "so x = 1/n"},
        {"i + i b { border-top: 1px solid }", "1", "so x = 1/n"},
        {"i { border-bottom: none }", "ein", "so x = ein n"},             // a word and its translation
        {"i { border-bottom: 1px solid }", "1", "so x = 1 n"},            // a list
        {".above { border-bottom: 1px solid }", "Name", "so x = Name n"}, // a heading
    };
    for (const auto& [css, above, text] : cases) {
        Chapter chapter(
            page(QByteArray("<p>so x = <b class='f'><i class='above'>") + above
                     + "</i><i><b>n</b></i></b></p>",
                 QByteArray("<style>.f { display: inline-table } i { display: block } ") + css + "</style>"),
            "c.xhtml");
        chapter.applyDisplay({});
        EXPECT_EQ(textOf(chapter), text) << css;
    }
}

TEST(Chapter, TurnsTextLeftwardsThatItsProgramDidNotTurn)
{
    // The Hebrew paragraph has Latin letters and digits in it and still counts as Hebrew; the
    // other has Latin letters only.
    const QByteArray hebrew = "<p>המים (H2O) מכסים 71% מהארץ.</p>", english = "<p>print(x);</p>";
    const struct
    {
        QByteArray body;
        const char* language;
        bool isTurned;
    } cases[] = {
        {hebrew + english, "he", true},
        {hebrew + hebrew + english, "en", true},
        {hebrew + "<p>The water covers it</p>", "en", false},
        {english + "<p>A course for readers of " + hebrew + "</p>", "he", false},
        {"<div dir='ltr'>" + hebrew + "</div>", "he", false},
        {"<div style='direction: ltr'>" + hebrew + "</div>", "he", false},
    };
    for (const auto& [body, language, isTurned] : cases) {
        Chapter chapter(page(body), "c.xhtml");
        chapter.supplyDirection(language);
        const QByteArray xml = chapter.toXml();
        EXPECT_EQ(xml.contains("<body style=\"direction: rtl"), isTurned) << body.constData() << language;
        // In a turned page a paragraph without Hebrew is set back to left to right, or its closing
        // bracket and semicolon would jump to the other end. A page that was not turned needs no
        // such mark.
        EXPECT_EQ(xml.contains("<p dir=\"ltr\">print(x);"), isTurned);
    }
}

TEST(Chapter, FoldsItsFormulas)
{
    Chapter chapter(
        page("<p>If <math data-markup='old'><semantics><mrow><mi>a</mi> <mo>&lt;</mo>\n<mi>b</mi></mrow>"
             "<annotation>a \\lt b</annotation></semantics></math>.</p>"),
        "c.xhtml");
    chapter.foldFormulas();
    const StrictDom dom(chapter.toXml());
    ASSERT_TRUE(dom.isWellFormed());
    // After folding, the formula is the first element of the paragraph and holds plain text as its
    // first step, so places inside it lead to readable words.
    EXPECT_EQ(dom.textAt(Cfi(0, {4, 2, 2, 1})), "a < b");
    // The markup of the formula is kept escaped in an attribute, with the blank between its
    // elements.
    EXPECT_THAT(chapter.toXml().toStdString(), testing::HasSubstr("&lt;mi>a&lt;/mi> "));
}

TEST(Chapter, ASpaceInAFormulaIsOneOnADesktopWithADecimalCommaToo)
{
    // setlocale() answers null where the locale is not installed, and the test is skipped there.
    // With a decimal comma the C functions read "0.2" as 0, and the space would be lost.
    if (!std::setlocale(LC_NUMERIC, "de_DE.UTF-8"))
        GTEST_SKIP() << "needs the German locale";
    const Chapter chapter(page("<math><mi>x</mi><mspace width='0.2em'/><mi>y</mi><mspace width='0em'/>"
                               "<mi>z</mi><mspace width='-0.2em'/><mi>t</mi></math>"),
                          "c.xhtml");
    // Only the positive width gives a blank; zero and negative widths join their letters.
    EXPECT_EQ(textOf(chapter), "x yzt");
    // The locale belongs to the whole process, so it is set back for the tests that follow.
    std::setlocale(LC_NUMERIC, "C");
}

// Primes are raised and joined, so that two of them become one sign, and after a subscript they
// share its element. A letter in a style is replaced by the character that has this style, unless
// it is that character already. Text and elements that stand where MathML allows none get an
// element that may hold them.
TEST(Chapter, MendsFormulasThatWouldBeSetOrReadAsOthers)
{
    const std::pair<const char*, const char*> cases[] = {
        {"<mi>f</mi><mi>′</mi><mo>'</mo><mi>x</mi>", "<msup><mi>f</mi><mo>″</mo></msup><mi>x</mi>"},
        {"<msub><mi>f</mi><mn>1</mn></msub><mo>′</mo>", "<msubsup><mi>f</mi><mn>1</mn><mo>′</mo></msubsup>"},
        {"<mstyle mathvariant='script'><mi>L</mi></mstyle>", "<mi>ℒ</mi>"},
        {"<mi mathvariant='fraktur'>g</mi>", "<mi mathvariant=\"fraktur\">𝔤</mi>"},
        {"<mstyle mathvariant='double-struck'><mi>ℝ</mi></mstyle>", "<mi>ℝ</mi>"},
        {"<mo>=\u0338</mo>", "<mo>≠</mo>"},
        {"<mo><mi>a</mi></mo>b", "<mrow><mi>a</mi></mrow><mtext>b</mtext>"},
    };
    for (const auto& [markup, mended] : cases) {
        const QByteArray xml = Chapter(page(QByteArray("<math>") + markup + "</math>"), "c.xhtml").toXml();
        EXPECT_THAT(xml.toStdString(), testing::HasSubstr(mended));
    }
}

// Converters put the formula on the page twice, as MathML and as a drawing of it, in markup or as
// a picture. If both were read, the text would be "If x x is".
TEST(Chapter, AFormulaThatItsConverterHasDrawnIsOneFormula)
{
    const QByteArray math = "<math><mi>x</mi></math>";
    const QByteArray hidden = "<span class='mathml'><span>" + math + "</span></span>";
    for (const QByteArray& drawn :
         {"<span class='katex'>" + hidden + "<span aria-hidden='true'>x<b/></span></span>",
          "<i><svg aria-hidden='true'><text>x</text></svg>" + hidden + "</i>",
          "<i>" + math + "<img aria-hidden='true' alt='\\frac{x}{2}' src='x.png'/></i>"}) {
        const Chapter chapter(page("<p>If " + drawn + " is</p>"), "c.xhtml");
        EXPECT_EQ(textOf(chapter), "If x is");
        EXPECT_EQ(chapter.text().text(), "If x is");
        // The wrappers around the pair go as well, and their classes with them.
        EXPECT_FALSE(chapter.toXml().contains("class="));
    }
}

TEST(Chapter, APictureOfAFormulaIsFoundAsItIsCopiedAndMarkedWhole)
{
    Chapter chapter(
        page("<p>So <img class='math' src='a.png' alt='V=\\frac{Q}{C}' data-markup='old'/> works.</p>"),
        "c.xhtml");
    const formats::Passage passage = chapter.content().passages.at(0);
    // Offset 5 is the equals sign, in the middle of the picture's words. The place before it is
    // the picture itself and the place after it lies just behind, so a hit on any part of the
    // formula marks the whole picture.
    EXPECT_EQ(passage.text, "So V = Q/C works.");
    EXPECT_EQ(passage.positions.before(5), Cfi(0, {4, 2, 2}));
    EXPECT_EQ(passage.positions.after(5), Cfi(0, {4, 2, 3}));

    // The words and the markup both come from the alternative text, and the markup replaces the
    // attribute that the page brought along.
    chapter.foldFormulas();
    EXPECT_THAT(chapter.toXml().toStdString(),
                testing::AllOf(testing::HasSubstr("aria-label=\"V equals Q over C\""),
                               testing::HasSubstr("data-markup=\"&lt;math xmlns"),
                               testing::Not(testing::HasSubstr("old"))));
}

// A picture of a letter joins its word if the two make one: "O" and "nce" do, but "A" before
// "Answer" is an ornament, and "x" between blanks is a sign of its own. Such pictures are read out
// but not found. The letter may also be the last word of a description, as in "Decorated initial
// O.". If the page has the letter as text too, it must not appear twice.
TEST(Chapter, APictureOfALetterIsAPartOfItsWord)
{
    // What is found, and what is read out.
    const std::tuple<QByteArray, QString, QString> cases[] = {
        {"<img alt='O'/>nce upon", "Once upon", "Once upon"},
        {"<span class='initial'><img alt='“O'/></span><small>NCE</small> upon", "“ONCE upon", "“ONCE upon"},
        {"<img alt='A'/> long time", "A long time", "A long time"},
        {"<b>M.</b> Sartre, s<img alt='œ'/>ur", "M. Sartre, sœur", "M. Sartre, sœur"},
        {"森<img alt='鷗'/>外", "森鷗外", "森鷗外"},
        {"<img alt='A'/>Answer: no", "Answer: no", "A Answer: no"},
        {"Press <img alt='x'/> to close", "Press to close", "Press x to close"},
        {"<img alt='Owl'/>nce upon", "nce upon", "Owl nce upon"},
        {"<img alt='Decorated initial O.'/>nce upon", "Once upon", "Once upon"},
        {"<img alt='Ornate O'/><span class='hidden'>O</span>nce upon", "Once upon", "Once upon"},
        {"<img alt=''/><i style='position: absolute; left: -9999px'>O</i>nce upon", "Once upon", "Once upon"},
        {"<img alt='Exercise A'/>Read on", "Read on", "Exercise A Read on"},
        {"See <img alt='point A'/>and B", "See and B", "See point A and B"}};
    for (const auto& [markup, found, said] : cases) {
        // The source is added here to keep the table short; it works on a copy, since replace()
        // changes its array.
        Chapter chapter(page("<p>" + QByteArray(markup).replace("<img", "<img src='a.png'") + "</p>"),
                        "c.xhtml");
        chapter.applyStyles({});
        EXPECT_EQ(chapter.content().passages.at(0).text, found);
        EXPECT_EQ(chapter.text().text(), said);
    }
}

TEST(Chapter, ReadsTheTexOfReactions)
{
    // Wraps TeX for a reaction as a converter leaves it on the page, between dollar signs in a
    // span.
    const auto reaction = [](const QByteArray& tex) {
        return "<p><span class='math inline'>$\\ce{" + tex + "}$</span></p>";
    };
    const Chapter chapter(page(reaction("2SO2 + O2 &lt;=>[V2O5][\\Delta] 2SO3")
                               + reaction("SO4^2-(aq), H-C#N")
                               + reaction("^{14}_{6}C -> ^{14}_{7}N + ^{0}_{-1}e-")),
                          "c.xhtml");
    // A number in front is a count and gets a blank, while one behind a symbol is lowered: 2SO2
    // becomes 2 SO₂. In ^2- both characters belong to the raised charge, but "(aq)" does not. The
    // first bracket of the arrow is written above it and the second below.
    EXPECT_EQ(textOf(chapter).toStdString(),
              "2 SO₂ + O₂ ⇌_Δ^(V₂O₅) 2 SO₃|SO₄²⁻(aq), H−C≡N|¹⁴₆C → ¹⁴₇N + ⁰₋₁e⁻");
}

TEST(Chapter, SoMuchTexThatItsMarkupWouldFillTheMemoryStaysTex)
{
    // Each opening bracket is a sign that needs markup of its own, and 100 pictures with 3,900 of
    // them make 390,000.
    const QByteArray picture = "<img class='math' src='a.png' alt='" + QByteArray(3900, '(') + "'/>";
    const QByteArray formula = "<p class='math'>\\(x\\)</p>";
    Chapter chapter(page(formula + picture.repeated(100) + formula), "c.xhtml");
    chapter.foldFormulas();
    EXPECT_EQ(chapter.toXml().count("<math"), 1);
    // Of the 102 formulas fewer than 60 get markup; beyond some amount the rest are left as they
    // are, so the size of the page stays within bounds.
    EXPECT_LT(chapter.toXml().count("data-markup="), 60);
}

TEST(Chapter, AnchorsWithNothingBetweenThemCoincide)
{
    const auto ids =
        Chapter(page("<section id='top'><p>One <a id='inside'/>two.<a id='trailing'/></p></section>"
                     "<a name='old'/> <section><h2 id='heading'>Next</h2></section><a id='last'/>"),
                "c.xhtml", 1)
            .anchors()
            .ids;
    // Nothing stands before this section, so its anchor is the start of the chapter, which is
    // written without steps.
    EXPECT_EQ(ids["top"], Cfi(1));
    // The anchor is the second step of the paragraph, and the text it leads to is the third.
    EXPECT_EQ(ids["inside"], Cfi(1, {4, 2, 2, 3}));
    // Only blanks and ends of elements lie between these three, so they all lead to the second
    // section, the third element of the body. Comparing places then shows that they are the same
    // spot.
    for (const char* id : {"trailing", "old", "heading"})
        EXPECT_EQ(ids[id], Cfi(1, {4, 6})) << id;
    // Nothing follows that it could lead to, so it keeps its own place.
    EXPECT_EQ(ids["last"], Cfi(1, {4, 8}));
}

TEST(Chapter, FindsFiguresButNotDecoration)
{
    // A picture counts if it is in a figure or has a caption of its own near it. The icon has
    // none, the far one is not part of the title, and rule.png is followed by a caption class in
    // the middle of a sentence, which is none. Paths are resolved from the folder of the chapter
    // and decoded, so "../i/a%20b.png" becomes "book/i/a b.png".
    const auto figures =
        Chapter(
            page("<p><img src='icon.png' alt='Tip'/></p>"
                 "<figure><img src='../i/a%20b.png' alt='Left'/><img src='http://far/x.png'/><img "
                 "src='c.png'/>"
                 "<figcaption>Figure 2.1: Two <i>cells</i></figcaption></figure>"
                 "<div><p><img src='d.png'/></p><p class='Caption'><b>A map</b> of Peru</p></div>"
                 "<section><img src='e.png'/> <p><span class='caption'>Figure 2.2: A <i>leaf</i></span></p>"
                 "<img src='rule.png'/><p>Some <span class='caption'>text</span></p></section>"),
            "book/text/c.xhtml")
            .content()
            .figures;
    QStringList found;
    for (const auto& each : figures)
        found << QStringList{each.location.toString(), each.imagePath, each.captionTitle, each.captionBody,
                             each.altText}
                     .join('|');
    // Both pictures of the first figure share its caption. The title of a caption is its number or
    // its bold beginning, and the rest is the body.
    EXPECT_THAT(found, testing::ElementsAre("epubcfi(/6/2!/4/4/2)|book/i/a b.png|Figure 2.1:|Two cells|Left",
                                            "epubcfi(/6/2!/4/4/6)|book/text/c.png|Figure 2.1:|Two cells|",
                                            "epubcfi(/6/2!/4/6/2/2)|book/text/d.png|A map|of Peru|",
                                            "epubcfi(/6/2!/4/8/2)|book/text/e.png|Figure 2.2:|A leaf|"));
}

TEST(Chapter, APictureInAFrameIsOnePictureOfTheTitle)
{
    // The text within an object describes the picture only if it says something about it: "SVG"
    // and an apology for the browser do not, while the alternative of an inner picture does.
    const std::pair<const char*, QStringList> cases[] = {
        {"<object data='a.svg' type='image/svg+xml'>SVG</object>", {"a.svg|"}},
        {"<object data='a.svg'><p>Your browser doesn’t support this.</p></object>", {"a.svg|"}},
        {"<object data='a.svg'><img src='a.png' alt='A tree'/></object>", {"a.svg|A tree"}},
        {"<object data='a.png'>A beam, supported at both ends</object>",
         {"a.png|A beam, supported at both ends"}},
        {"<embed src='a.gif' alt='A tree'/><iframe src='b.svg'/>", {"a.gif|A tree", "b.svg|"}},
        // What isn't a picture of the title leaves its alternative to be seen.
        {"<object data='http://far/x.svg'><img src='a.png'/></object>", {"a.png|"}},
        {"<object data='film.mp4' type='video/mp4'><img src='a.png'/></object>", {"a.png|"}},
    };
    for (const auto& [markup, expected] : cases) {
        const Chapter chapter(page(QByteArray("<figure>") + markup + "</figure>"), "c.xhtml");
        QStringList found;
        for (const auto& each : chapter.content().figures)
            found << each.imagePath + '|' + each.altText;
        EXPECT_EQ(found, expected) << markup;
        // The words inside a frame are not on the page while the picture shows, so they must not
        // become a passage.
        EXPECT_EQ(textOf(chapter), "") << markup;
    }
}

TEST(Chapter, ADrawingInThePageItselfIsAFigure)
{
    const Chapter chapter(
        page("<figure id='f'><svg viewBox='0 0 9 9'><title>A leaf</title><image href='a.png'/>"
             "<path class='x'/></svg><figcaption>Figure 1</figcaption></figure>"
             "<figure><svg preserveAspectRatio='none'><image href='b.png'/></svg></figure>",
             "<style>.x { fill: red }</style><link rel='stylesheet' href='c.css'/>"),
        "text/one.xhtml");
    QStringList found;
    for (const auto& each : chapter.content().figures)
        found << each.imagePath + '|' + each.captionTitle + '|' + each.altText;
    // The first drawing has more than a picture in it and is named by the chapter's path with its
    // own steps: body 4, figure 2, svg 2. The second only wraps a picture, so it is that picture.
    EXPECT_THAT(found, testing::ElementsAre("text/one.xhtml#4/2/2|Figure 1|A leaf", "text/b.png||"));
    EXPECT_THAT(chapter.toXml().toStdString(), testing::Not(testing::HasSubstr("preserveAspectRatio")))
        << "a cover keeps its shape";

    // The steps behind the # lead back to the drawing, which is given out as a page of its own. It
    // has to bring the style sheets along, as the path is coloured by a class.
    EXPECT_THAT(chapter.drawing({4, 2, 2})->toXml().toStdString(),
                testing::AllOf(testing::HasSubstr("c.css"), testing::HasSubstr("fill: red"),
                               testing::HasSubstr("<path")));
    // These steps lead to the figure around the drawing, for which there is nothing to draw.
    EXPECT_FALSE(chapter.drawing({4, 2}));
}

TEST(Chapter, APictureThatIsDescribedByItsFileIsNamedInWords)
{
    // A path and an ending show that the text is a file name: both are cut off, and dashes and
    // underscores become blanks. What is left may be a mere number, as in image0013, and then
    // there is no description. A sentence that ends in a file name stays whole.
    const std::pair<const char*, const char*> cases[] = {
        {"_images/plant-cell.svg", "plant cell"},
        {"Leaf_2.JPG", "Leaf 2"},
        {R"(D:\My books\Cell wall.png)", "Cell wall"},
        {"OEBPS/images/image0013.png", ""},
        {"Grafik 7", ""},
        {"Figure 3", "Figure 3"},
        {"Saved as leaf.png", "Saved as leaf.png"},
        {"An oak", "An oak"},
    };
    for (const auto& [alt, words] : cases) {
        const Chapter chapter(page(QByteArray("<figure><img src='a.svg' alt='") + alt + "'/></figure>"),
                              "c.xhtml");
        EXPECT_EQ(chapter.content().figures.front().altText, words);
    }
}

TEST(Chapter, GivesTheFirstDeclaredViewport)
{
    // "min-width" must not be taken for the width, and units and blanks around the equals sign do
    // not matter. The second element would give 1 by 1.
    const QByteArray metas = "<meta name='viewport' content='min-width=5, width=900px,height = 600'/>"
                             "<meta name='viewport' content='width=1,height=1'/>";
    EXPECT_EQ(Chapter(page("", metas), "c.xhtml").viewport(), QSize(900, 600));
    // A drawing has no such element; its size is the last two numbers of the viewBox, which commas
    // may part as well as blanks.
    EXPECT_EQ(Chapter("<svg viewBox='0 0 30,40'/>", "c.svg").viewport(), QSize(30, 40));
    EXPECT_EQ(Chapter(page(""), "c.xhtml").viewport(), std::nullopt);
}
