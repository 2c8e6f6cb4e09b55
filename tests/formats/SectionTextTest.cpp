/*
 * Checks how a chapter or a PDF page becomes one plain text with blocks, spans and places in the
 * source laid over it. Pieces of markup go through textOf, which wraps them in a whole document,
 * while PDF pages are written to a temporary folder and opened again. find turns words into
 * offsets, which the tests use to ask for the block, the span or the source range there. Several
 * tests go from offsets to a range and back and must arrive at the same words. The last one cuts a
 * plain string into words, without any document.
 */
#include "formats/SectionText.h"

#include "fixtures/PdfBuilder.h"
#include "formats/Chapter.h"
#include "formats/Pdf.h"
#include "formats/text/SectionTextBuilder.h"
#include "formats/text/WordBreaks.h"

#include <QTemporaryDir>
#include <gtest/gtest.h>

using namespace formats;
using Kind = TextSpan::Kind;
using Role = TextBlock::Role;

namespace {

SectionText textOf(const QString& body)
{
    // Index 1 gives the places their /6/4, the path lets "../cell.png" lead out of its folder, and
    // the language holds for blocks that name no other.
    return Chapter(("<html lang='en'><body>" + body + "</body></html>").toUtf8(), "text/one.xhtml", 1).text();
}

// Takes the first match, so the words must not occur earlier in the text. Words that are missing
// would give a start of -1.
TextExtent find(const SectionText& text, const QString& words)
{
    const int start = int(text.text().indexOf(words));
    return {start, start + int(words.size())};
}

TEST(SectionText, HasBlocksWithTheirRoles)
{
    const SectionText text = textOf(R"(
        <h2>Cells <em>at</em>
            work</h2> Loose
        <ul><li><p>One</p><ol><li>Two</li></ol>Three</li></ul>
        <figure><img src="../cell.png" alt="A cell"/><figcaption>Figure 1</figcaption></figure>
        <audio controls="">Unseen</audio><audio>Unseen</audio>
        <p hidden="">Unseen</p><p style="display: none">Unseen</p><p><img src="rule.png" alt=""/></p>
        <aside epub:type="footnote"><p lang="fr">Voilà</p></aside>
        <table><tr><td><h3>Framed</h3></td></tr></table>)");

    std::vector<std::tuple<std::string, Role, int>> blocks;
    for (const TextBlock& block : text.blocks())
        blocks.emplace_back(text.textOf(block).toStdString(), block.role, block.level);
    // "Three" returns to level 1 after the inner list, and a heading in a table cell stays a
    // heading. The audio without controls, the hidden paragraphs and the picture with an empty alt
    // leave nothing behind.
    EXPECT_EQ(blocks, (decltype(blocks){{"Cells at work", Role::Heading, 2},
                                        {"Loose", Role::Paragraph, 0},
                                        {"One", Role::ListItem, 1},
                                        {"Two", Role::ListItem, 2},
                                        {"Three", Role::ListItem, 1},
                                        {"A cell", Role::Picture, 0},
                                        {"Figure 1", Role::Caption, 0},
                                        {"Recording", Role::Picture, 0},
                                        {"Voilà", Role::Note, 0},
                                        {"Framed", Role::Heading, 3}}));
    EXPECT_EQ(text.spanAt(find(text, "A cell").start, Kind::Picture)->value, "cell.png");
    EXPECT_EQ(text.blockAt(find(text, "Voilà").start)->language, "fr");
    EXPECT_EQ(text.blockAt(find(text, "Framed").start)->language, "en");
}

TEST(SectionText, EndsALineWhereTheTitleDoes)
{
    const SectionText text =
        textOf(R"(<h2>One<br/>two</h2><p>Milk<br/> <br/>Bread <a href="#x">and<br/>tea</a></p>
        <pre>if x:
    go</pre><table><tr><td>a<br/>b</td><td>c</td></tr></table>)");
    // A break ends a line in the paragraph, but turns into a blank in the heading and in the table
    // row. The line that holds just a blank is dropped. Seven lines remain in four blocks, so a
    // line end doesn't always end a block.
    EXPECT_EQ(text.text().toStdString(), "One two\nMilk\nBread and\ntea\nif x:\ngo\na b c");
    EXPECT_EQ(text.blocks().size(), 4u);
    for (const QString words : {"Bread", "tea", "go"})
        EXPECT_EQ(text.textOf(text.extentOf(text.rangeOf(find(text, words)))), words);
}

TEST(SectionText, PartsAHeadingsNumberFromItsTitle)
{
    // A blank goes between a number and the title that follows it, but not where the next letters
    // finish the number, as in "3rd", nor before a colon. A raised 3 turns into the character ³
    // and stays with its word.
    for (const auto& [markup, expected] : {std::pair("<b>1.1</b><b>The Elements</b>", "1.1 The Elements"),
                                           {"<b>Chapter 2</b>Air", "Chapter 2 Air"},
                                           {"<b>3</b>rd try", "3rd try"},
                                           {"<sup>3</sup>He", "³He"},
                                           {"<b>4</b>: Fire", "4: Fire"}}) {
        // The QByteArray has to come first: the literal and markup are plain pointers, which +
        // can't join.
        const Chapter chapter(QByteArray("<html><body><h2>") + markup + "</h2></body></html>", "one.xhtml");
        EXPECT_EQ(chapter.text().text(), expected);
        EXPECT_EQ(chapter.content().passages.at(0).text, expected);
    }
}

TEST(SectionText, HasSpansThatStayInsideTheirBlocks)
{
    const SectionText text =
        textOf(R"(<p>See <a href="two.xhtml"> the <img src="x.png" alt="flora"/> </a>now<a
        epub:type="noteref" href="#n">1</a> or now<sup><a href="#m">2</a></sup><a href="#empty"/></p><a href="#x"><p>Up</p><p>Down</p></a>)");

    std::vector<std::pair<std::string, Kind>> spans;
    for (const TextSpan& span : text.spans())
        spans.emplace_back(text.textOf(span).toStdString(), span.kind);
    // The blanks at the ends of a link stay outside its span, and a link without text has none.
    // The raised "2" counts as a note's reference without an epub:type. A link around two
    // paragraphs is split, so that no span crosses from one block into the next.
    EXPECT_EQ(spans, (decltype(spans){{"the flora", Kind::Link},
                                      {"flora", Kind::Picture},
                                      {"1", Kind::NoteReference},
                                      {"2", Kind::NoteReference},
                                      {"Up", Kind::Link},
                                      {"Down", Kind::Link}}));
    // The link and the picture inside it both reach into these words. The reference "1" starts
    // just where they end and doesn't count.
    EXPECT_EQ(text.spansIn(find(text, "ora now")).size(), 2u);
    EXPECT_EQ(text.spanAt(find(text, "now").start, Kind::Link), nullptr);
}

TEST(SectionText, GivesEachCellTheHeadingOfItsColumn)
{
    const SectionText text = textOf(R"(<table><tr><th>Planet</th><th>Moon</th><th>Size:</th></tr>
        <tr><th rowspan="2">Mars</th><td><p>Phobos</p></td><td>22</td></tr>
        <tr><td/><td>12</td></tr></table>)");

    // "Mars" spans two rows and so fills the first column of the last one, and an empty cell fills
    // the second. Neither adds text there, so the row reads "12".
    EXPECT_EQ(text.text(), "Planet Moon Size:\nMars Phobos 22\n12");
    const TextBlock& row = text.blocks().back();
    EXPECT_EQ(std::tuple(row.role, row.level, row.rowCount, row.columnCount),
              std::tuple(Role::TableRow, 3, 3, 3));
    QStringList headings;
    for (const TextSpan& cell : text.spans())
        headings << cell.value;
    // The three cells of the first row are headings and have none themselves, hence the empty
    // values. Mars, Phobos, 22 and 12 follow, the last under "Size" because the columns before it
    // are counted though they are empty. The colon is dropped.
    EXPECT_EQ(headings.join(u'|'), "|||Planet|Moon|Size|Size");
}

TEST(SectionText, SaysFormulasInWords)
{
    // Each markup is put right after "<math", so it begins with the ">" of that tag or with an
    // attribute. The invisible multiplication sign isn't spoken. An empty fraction gives way to
    // the alttext, and one that lacks its lower part is read as the part it has.
    const std::pair<QString, std::string> cases[] = {
        {"><mi>E</mi><mo>=</mo><mi>m</mi><mo>&#x2062;</mo><msup><mi>c</mi><mn>2</mn></msup>",
         "E equals m c squared"},
        {"><mfrac><mn>1</mn><mi>Δ</mi></mfrac>", "the fraction 1, over capital delta, end of fraction"},
        {"><msqrt><mi>𝑥</mi><mo>+</mo><mn>1</mn></msqrt>", "the square root of x plus 1, end of root"},
        {"><munderover><mo>∑</mo><mi>i</mi><mi>n</mi></munderover><msub><mi>a</mi><mi>i</mi></msub>",
         "the sum from i to n of a sub i"},
        {"><semantics><mover><mi>x</mi><mo>¯</mo></mover><annotation>\\bar x</annotation></semantics>",
         "x bar"},
        {"><msup><mi>A</mi><mo>*</mo></msup><mover><mi>x</mi><mo>&#x302;</mo></mover>", "A star x hat"},
        {"><msup><mn>90</mn><mo>∘</mo></msup>", "90 degrees"},
        {" alttext='\\sin x'><mi>sin</mi><mi>x</mi>", "sine x"},
        {" alttext='half of x'><mfrac/>", "half of x"},
        {"><mfrac><mn>1</mn></mfrac>", "1"},
    };
    for (const auto& [markup, words] : cases)
        EXPECT_EQ(textOf("<math" + markup + "</math>").text().toStdString(), words);
}

TEST(SectionText, SaysTheTexOfAFormulasPictureInWords)
{
    // An alt text is spoken if it is marked as math, stands between dollar signs or has commands
    // that are understood. "LC" becomes two letters under the class, while "R_1 = 5" without it
    // stays as it is. What can't be read to its end, such as the unclosed fraction, is left whole,
    // and so is a text that defines macros of its own.
    const std::pair<QString, std::string> cases[] = {
        {R"(class="math" alt="gain=1 + \frac{R_g}{10000}")",
         "gain equals 1 plus the fraction R sub g, over 10000, end of fraction"},
        {R"(class="math" alt="\pm3.3\ V")", "plus or minus 3.3 V"},
        {R"(class="math" alt="LC")", "L C"},
        {R"(alt="$\sum_{i=1}^n x^2 \le \sqrt[3]{2}$")",
         "the sum from i equals 1 to n of x squared is less than or equal to the cube root of 2"},
        {R"(alt="\displaystyle \left( \vec{F} \right. \text{ for all } \theta")",
         "open paren F vector for all theta"},
        {R"(alt="\begin{matrix}a &amp; b \\ c^\circ\end{matrix}")", "row 1: a, b; row 2: c degrees"},
        {R"(alt="a &amp; = \frac{b}{2} \\ &amp; = c")", "row 1: a, equals b over 2; row 2: equals c"},
        {R"(alt="\frac{1}{")", R"(\frac{1}{)"},
        {R"(alt="\lim_{x \to 0} f'' + 1")", "the limit as x goes to 0 of f double prime plus 1"},
        {R"(class="math" alt="\{1\}^𝑛")", "open brace 1 close brace to the power n"},
        {R"(alt="\def\a#1{#1#1}\a{\a{x}}")", R"(\def\a#1{#1#1}\a{\a{x}})"},
        {R"(alt="\ce{H2O <=> H+ + OH-}")", "H sub 2 O is in equilibrium with H plus plus O H minus"},
        {R"(alt="\ce{^{14}_{6}C ->[heat] N}")", "superscript 14 subscript 6 C goes to with heat above N"},
        // What isn't TeX.
        {R"(class="math" alt="The sum of a and b")", "The sum of a and b"},
        {R"(alt="R_1 = 5")", "R_1 = 5"},
        {R"(alt="Press \n to end a line")", "Press \\n to end a line"},
    };
    for (const auto& [attributes, words] : cases) {
        const SectionText text = textOf("<p><img src='a.png' " + attributes + "/></p>");
        EXPECT_EQ(text.text().toStdString(), words);
    }
    // The unknown command keeps its whole formula as written, delimiters included, without
    // touching the one before it. In "\tfrac12" each digit is a part of its own, so it reads "1
    // over 2".
    EXPECT_EQ(
        textOf(R"(<p>So <span class="math">\(\sin^2 x\)</span> and <span class="math">\(\own x\)</span></p>
                      <div class="math">\[f'(x) = \tfrac12 \tag{a}\]<span>(1)</span></div>)")
            .text(),
        "So sine squared of x and \\(\\own x\\)\nf prime open paren x close paren equals 1 over 2 (a)(1)");
    // 500 roots are opened inside each other and none is closed. The wording doesn't matter here,
    // as long as some text comes back.
    const QString deep = QString("{\\sqrt ").repeated(500) + "x";
    EXPECT_FALSE(textOf("<img class='math' src='a.png' alt='" + deep + "'/>").text().isEmpty());
}

TEST(SectionText, MapsOffsetsToPlacesAndBack)
{
    const SectionText text =
        textOf("<p>  One\n  t&#xAD;wo<b>three</b> <img src='a.png' alt='A leaf'/>four</p><p>Five</p>");
    ASSERT_EQ(text.text(), "One twothree A leaf four\nFive");

    // Offsets in the source count what the text leaves out: two blanks, "One", a line end and two
    // more blanks put the "t" at 8, and with the soft hyphen the word takes four places, up to 12.
    EXPECT_EQ(text.rangeOf(find(text, "two")).toString(), "epubcfi(/6/4!/4/2,/1:8,/1:12)");
    // There are no places inside an alt text, so a part of it stands for the whole picture, from
    // the image at /4 to the start of the text behind it.
    EXPECT_EQ(text.rangeOf(find(text, "lea")).toString(), "epubcfi(/6/4!/4/2,/4,/5:0)");
    for (const QString words : {"One", "One ", "wo", "othr", "A leaf", "four\nF", "Five"})
        EXPECT_EQ(text.textOf(text.extentOf(text.rangeOf(find(text, words)))), words);

    // The bare chapter means its beginning, a later chapter means the end of this text, and a text
    // without any content answers with its own section.
    EXPECT_EQ(text.offsetOf(Cfi(1)), 0);
    EXPECT_EQ(text.offsetOf(Cfi(1, {4, 4})), find(text, "Five").start);
    EXPECT_EQ(text.offsetOf(Cfi(2)), text.text().size());
    EXPECT_EQ(SectionText(3).placeAt(5), Cfi(3));
}

TEST(SectionText, ABlankTakesNoOtherWordAlongWhereTheSourceHasAnotherOrder)
{
    SectionTextBuilder builder(0);
    builder.startBlock({});
    // In the source the words stand as "one two three", at 0, 4 and 8, but they are added from the
    // last to the first.
    for (const auto& [word, place] : {std::pair("three", 8), {"two", 4}, {"one", 0}}) {
        builder.append(QString(word), Cfi::inPdf(0, place));
        builder.appendGap();
    }
    const SectionText text = builder.finish();
    ASSERT_EQ(text.text(), "three two one");
    // If a blank reached to the place of the next word, the range of "three " would run from 8
    // back to 4. It has to equal the range of the word alone.
    for (const QString words : {"three ", " two ", " one"})
        EXPECT_EQ(text.rangeOf(find(text, words)), text.rangeOf(find(text, words.trimmed())))
            << qPrintable(words);
    // Offset 5 is the blank behind "three", which by itself covers nothing in the source.
    EXPECT_EQ(text.rangeOf({5, 6}).start, text.rangeOf({5, 6}).end);
}

TEST(SectionText, MakesHeadingsOfThePdfLinesThatTheContentsName)
{
    const QTemporaryDir folder;
    PdfBuilder pdf;
    // The outline's title has other quotes, other capitals and no number, and on the page it is
    // broken over two lines, yet both lines have to become one heading. "Ebb" is found too, though
    // the outline names it first and the page has it last.
    pdf.page("1", "Tides come and go all day, as the\nmoon does. See page 5.\n1 THE \"HIGH\"\nWATER\n"
                  "It rises twice a day along the whole\nshore.\nEbb\nit falls as often, and then the sea is")
        .outline("Ebb", 0)
        .outline("The 'High' Water", 0);
    const SectionText text = Pdf(pdf.write(folder.filePath("tides.pdf"))).readText(0);
    EXPECT_EQ(text.text(), "Tides come and go all day, as the moon does. See page 5.\n1 THE \"HIGH\" WATER\n"
                           "It rises twice a day along the whole shore.\nEbb\n"
                           "it falls as often, and then the sea is");
    QStringList headings;
    for (const TextBlock& block : text.blocks()) {
        if (block.role == TextBlock::Role::Heading)
            headings << text.textOf(block);
    }
    EXPECT_EQ(headings, QStringList({"1 THE \"HIGH\" WATER", "Ebb"}));
}

TEST(SectionText, KeepsAPdfsRunningHeadAndFootOutOfItsParagraphs)
{
    const QTemporaryDir folder;
    PdfBuilder pdf;
    // The first line is the same on all pages and the last one changes just with the page's
    // number, so both stay apart. The second line is nearly the same everywhere as well, but
    // belongs to the paragraph and is joined with "Friday".
    pdf.page("1", "Tides and the\nmoon that rose on the\nMonday\nlow water 1")
        .page("2", "Tides and the\nmoon that rose on the\nTuesday\nlow water 2")
        .page("3", "Tides and the\nsun that rose on the\nFriday\nlow water 3");
    EXPECT_EQ(Pdf(pdf.write(folder.filePath("tides.pdf"))).readText(2).text(),
              "Tides and the\nsun that rose on the Friday\nlow water 3");

    PdfBuilder preface;
    // "Tides ii" and "Tides 1" agree once "ii" is known to be the label of its page.
    preface.page("ii", "Thanks to the moon\nTides ii")
        .page("1", "High water\nTides 1")
        .page("2", "Ebb\nTides 2");
    EXPECT_EQ(Pdf(preface.write(folder.filePath("preface.pdf"))).readText(0).blocks().back().role,
              TextBlock::Role::Running);

    PdfBuilder chapters;
    chapters.page("2-1", "High water\n2-1").page("2-2", "Low water\n2-2").page("A-1", "Ebb\nA-1");
    EXPECT_EQ(Pdf(chapters.write(folder.filePath("chapters.pdf"))).readText(2).blocks().back().role,
              TextBlock::Role::Running);

    PdfBuilder exercises;
    // These numbers equal the labels of their pages too, but they open exercises, so the first
    // block remains a paragraph.
    exercises.page("1", "1. When is high water?").page("2", "2. What moves the sea?\nGive two reasons.");
    EXPECT_EQ(Pdf(exercises.write(folder.filePath("exercises.pdf"))).readText(1).blocks().front().role,
              TextBlock::Role::Paragraph);
}

TEST(SectionText, KeepsTheNumberOfAChaptersFirstPageOutOfItsHeadingAndParagraphs)
{
    const QTemporaryDir folder;
    const auto readAs = [&](const QString& opening) {
        PdfBuilder pdf;
        // The other pages have their number beside a word in the first line, so the first page,
        // where it stands alone, doesn't look like them. It still has to keep out of the heading
        // below it or the paragraph above it.
        pdf.page("1", opening).page("2", "2 Tides\nThe moon pulls").page("3", "Tides 3\nWater rises");
        pdf.outline("4 High Water", 0);
        return Pdf(pdf.write(folder.filePath("tides.pdf"))).readText(0).text();
    };
    EXPECT_EQ(readAs("1\n4 High Water\nIt is a long way"), "1\n4 High Water\nIt is a long way");
    EXPECT_EQ(readAs("4 High Water\nIt is a long way\n1"), "4 High Water\nIt is a long way\n1");
}

TEST(SectionText, ReadsAPdfsBrokenWordsAsTheyAreFound)
{
    const QTemporaryDir folder;
    PdfBuilder builder;
    // "large-scale" keeps its hyphen at the line's end and stands unbroken on the third page,
    // while "government" loses it. The last word goes on over the page, behind the number in the
    // foot.
    builder.page("7", "Waves on a large-\nscale map of the gov-\nernment are drawn es-\n7")
        .page("8", "pecially large.\n8")
        .page("9", "It is a large-scale map of a tide--\n9")
        .page("10", "or of all tides.\n10");
    const Pdf pdf(builder.write(folder.filePath("waves.pdf")));
    const QString read = "Waves on a large-scale map of the government are drawn es";
    // The text of a single page stops at "es", without the hyphen, and the number follows as a
    // line of its own.
    EXPECT_EQ(pdf.readText(0).text(), read + "\n7");
    EXPECT_TRUE(pdf.readSection(0).passages.front().text.startsWith(read));
    // A passage runs on into the next page, past the number between them. The double hyphen is a
    // dash, so it stays and no blank is added.
    EXPECT_EQ(pdf.readSection(2).passages.front().text,
              "It is a large-scale map of a tide--or of all tides.");
}

TEST(WordSegments, TakeAFormulaForOneWordButNotANotesNumber)
{
    // A raised number belongs to a formula or a unit, as in "¹⁴C" and "km²", but is left out
    // behind the plain word "bird", a bracket or a full stop. Brackets stay inside
    // "Fe₃(PO₄)₂·8H₂O", while "c(MnO₄⁻)" comes apart into two words, as "CO₂-free" does at its
    // hyphen.
    const QString text =
        "When H₂SO₄ meets Fe₃(PO₄)₂·8H₂O, c(MnO₄⁻) is 1,5·10⁻³ [Ag(NH₃)₂]⁺ or CO₂-free, ¹⁴C and km² "
        "x^k t_(1/2) don't. The bird³ (Finch)² sang.¹ ²Salt";
    QStringList words;
    for (const WordSegment& each : wordSegmentsOf(text)) {
        // Blanks and signs are segments as well, so they have to be passed over here.
        if (each.isWord)
            words << text.mid(each.start, each.length());
    }
    EXPECT_EQ(
        words.join(u'|'),
        "When|H₂SO₄|meets|Fe₃(PO₄)₂·8H₂O|c|MnO₄⁻|is|1,5|10⁻³|[Ag(NH₃)₂]⁺|or|CO₂|free|¹⁴C|and|km²|x^k|t_(1/2)|"
        "don't|The|bird|Finch|sang|Salt");
}

} // namespace
