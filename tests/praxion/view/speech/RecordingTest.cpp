/*
 * Checks how text becomes utterances to be spoken and how a recording's times relate to the words.
 * Markup, plain text or a small PDF is turned into a `SectionText`, from which a `SpokenSection`
 * makes its utterances; the tests compare their text, their number, or the source ranges of their
 * words. The tests of `Recording` put made-up sound and voice marks on such a section through
 * `recordingOf`, so that the times expected can be worked out by hand. The tests share no state.
 */
#include "praxion/speech/Recording.h"

#include "fixtures/PdfBuilder.h"
#include "formats/Chapter.h"
#include "formats/Pdf.h"
#include "formats/text/SectionTextBuilder.h"

#include <QTemporaryDir>
#include <gmock/gmock.h>

namespace {

formats::SectionText paragraph(const QString& text)
{
    formats::SectionTextBuilder builder(0);
    builder.startBlock({.language = "en"});
    builder.append(text, formats::Cfi::inPdf(0));
    return builder.finish();
}

/// A second of sound at a sample to the millisecond, and then the sentence's pause.
Recording recordingOf(const QString& text, const QList<voices::Speech::Mark>& marks)
{
    const auto section = std::make_shared<SpokenSection>(paragraph(text), LXBookSpeechFilterOptions());
    return {1, {section}, {1000, QList<qint16>(1000, 5000), marks}};
}

TEST(Recording, AVoicesMarksAreFittedToOurWords)
{
    // The voice gives no mark for "the" at character 10, so its start is reckoned from its
    // neighbours: "of" at 7 starts at 200 and "1999" at 14 starts at 340, which is 20 ms a
    // character, hence 200 + 3 × 20 = 260. The mark at 16 lies inside "1999" and starts no word.
    // The first word starts at 0 although its mark says 30.
    const Recording recording =
        recordingOf("Dr. Li of the 1999 era", {{0, 30}, {4, 100}, {7, 200}, {14, 340}, {16, 500}, {19, 800}});
    EXPECT_THAT(recording.wordStarts, testing::ElementsAre(0, 100, 200, 260, 340, 800));
}

TEST(SpokenSection, PowersAndIndicesAreSaidInWords)
{
    // The pairs hold markup and what is to be said. Several show where the rule stops: "max_i" has
    // an index but "my_i" is left as it is, an integral without limits stays a sign, and a raised
    // number behind an ordinary word is read as a bare number. The doubled spaces are part of what
    // is expected.
    const std::pair<const char*, const char*> cases[] = {
        {"<p>6.02 × 10<sup>23</sup> molecules", "6.02 × 10 to the power 23 molecules"},
        {"<p>10⁻⁹ m², 3 cm³", "10 to the power minus 9 m squared, 3 cm cubed"},
        {"<p>e<sup>−x<sup>2</sup></sup> or 2<sup>k</sup>",
         "e to the power minus x squared or 2 to the power k"},
        {"<p>10<sup>–3</sup> m, e<sup>–kt</sup>", "10 to the power minus 3 m, e to the power minus kt"},
        {"<p>CO<sub>2</sub>, SO<sub>4</sub><sup>2−</sup>, x<sub>n</sub>", "CO2, SO4 2 minus, x sub n"},
        {"<p>e^(f(x_(ij))), 2^(2ⁿ)", "e to the power f(x sub ij), 2 to the power 2 to the power n"},
        {"<p>As y_i, max_i v_i, β₁x_i, my_i", "As y sub i, max sub i v sub i, β1x sub i, my_i"},
        {"<p>So ∫₀^(π+2) f, 2∑_(i=1)ⁿ x_i² or ∏ₖ₌₀^∞ aₖ",
         "So  the integral from 0 to π+2 of f, 2 the sum from i=1 to n of x sub i  squared or  the product "
         "from "
         "k=0 to ∞ of a sub k"},
        {"<p>If ∫∫_D g, ∑_iⁿ aₖ, ∑_(i≠j)x and lim_(x→0) 1/x, ∫ h, lim_min",
         "If  the double integral over D of g,  the sum from i to n of a sub k,  the sum over i≠j of x and  "
         "the limit as x→0 of 1/x, ∫ h, lim_min"},
        {"<p>aⁿbⁿ, 2<sup>n−1</sup>bcⁿ",
         "a to the power n b to the power n, 2 to the power n minus 1 bc to the power n"},
        {"<p>(Z/nZ)<sup>×</sup>", "(Z/nZ) to the power ×"},
        {"<p>the 1<sup>st</sup> tide.<sup>3</sup>", "the 1st tide. 3"},
        {"<p>So S⁻¹AS is a word¹⁴", "So S to the power minus 1 AS is a word 14"},
        {"<p>E = mc², so mc² and (1/2)mv², 2πr³ or P = RI²",
         "E = mc squared, so mc squared and (1/2)mv squared, 2πr cubed or P = RI squared"},
        {"<p>Did it² end the UN’s³ 19th² century in wp.fr²?",
         "Did it 2 end the UN’s 3 19th 2 century in wp.fr 2?"},
        {"<p>Search for [^a-z] or ^From", "Search for [^a-z] or ^From"},
        {"<p>See https://example.org/Mode_(sea)", "See https://example.org/Mode_(sea)"},
        {"<p lang='de'>10²³ m²", "10 23 m²"}, // some voices have a word for the one in their language
    };
    for (const auto& [markup, spoken] : cases) {
        const SpokenSection section(formats::Chapter(markup, "one.xhtml").text("en"), {});
        QString text;
        // The utterances are joined without a separator, so a case holds however its text is
        // divided among them, and any space between them must come from their own text.
        for (const Utterance& utterance : section.utterances)
            text += utterance.text;
        EXPECT_EQ(text.toStdString(), spoken);
    }
}

TEST(SpokenSection, AGapToFillInIsSaidOnce)
{
    // Dots count as a gap in running text, but not where a number follows them, as in a table of
    // contents. The German case expects a comma in place of the English word.
    const std::pair<const char*, const char*> cases[] = {
        {"<p>A body stays at ____ unless pushed", "A body stays at  blank unless pushed"},
        {"<p>7 · 8 = _ _ _ _cm, in __init__", "7 · 8 =  blank cm, in __init__"},
        {"<p>We .......... (to go)", "We  blank (to go)"},
        {"<p>Roots .......... 7", "Roots .......... "},
        {"<p lang='de'>Bei 0 °C ____ Wasser", "Bei 0 °C , Wasser"},
    };
    for (const auto& [markup, spoken] : cases) {
        const SpokenSection section(formats::Chapter(markup, "one.xhtml").text("en"), {});
        EXPECT_EQ(section.utterances.first().text.toStdString(), spoken);
    }
    // What is said for a gap differs from what is printed, yet the word's source must still lead
    // back to the four underscores.
    const SpokenSection section(paragraph("The sea is ____."), {});
    EXPECT_EQ(section.text.textOf(section.utterances.first().words.last().source), "____");
    EXPECT_TRUE(SpokenSection(paragraph("______ ______"), {}).utterances.isEmpty()) << "lines for an answer";
}

TEST(SpokenSection, WordsWhoseSyllablesDotsPartAreSaidWhole)
{
    // Three dots part the syllables of "e·col·o·gy" and are dropped from what is said, while the
    // source range of the word keeps them. The single dot in "N·m" and the bullet between two
    // names stay.
    const formats::SectionText text = paragraph("An e·col·o·gy in N·m, Rome•Paris");
    const Utterance said = SpokenSection(text, {}).utterances.first();
    EXPECT_EQ(said.text, "An ecology in N·m, Rome•Paris");
    EXPECT_EQ(text.textOf(said.words[1].source), "e·col·o·gy");
}

TEST(SpokenSection, TheNumbersOfAListAreSaidWithItsItems)
{
    // The number goes with the first paragraph of its item, so "Slowly." has none, and the second
    // item still counts as 2. Items of an unordered list get no number.
    const formats::Chapter chapter(
        "<ol><li>Fill it.<p>Slowly.</p></li><li>Stir.</li></ol><ul><li>Salt.</li></ul>", "one.xhtml");
    QStringList spoken;
    for (const Utterance& utterance : SpokenSection(chapter.text("en"), {}).utterances)
        spoken << utterance.text;
    EXPECT_THAT(spoken, testing::ElementsAre("1. Fill it.", "Slowly.", "2. Stir.", "Salt."));
}

/// Some voices call it "right".
TEST(SpokenSection, TheArrowBehindAFootnoteIsNotSaidButStaysALink)
{
    const formats::SectionText text =
        formats::Chapter("<p>The moon<a role='doc-backlink' href='#n'>↩︎</a></p>", "one.xhtml")
            .text("en");
    EXPECT_EQ(SpokenSection(text, {}).utterances.first().text, "The moon");
    EXPECT_NE(text.spanAt(int(text.text().indexOf("↩")), formats::TextSpan::Kind::Link), nullptr);
}

TEST(SpokenSection, AWordThatIsBrokenOverAPagesEndIsSaidOnceAndWhole)
{
    // The folder is declared before the document, so it is destroyed after it and the file is
    // there for as long as the document is.
    const QTemporaryDir folder;
    PdfBuilder builder;
    builder.page("7", "Waves are es-\n7")
        .page("8", "pecially large.\n8")
        .page("9", "So are tides.\n9")
        .page("10", "Both are wet.\n10");
    const formats::Pdf pdf(builder.write(folder.filePath("waves.pdf")));
    // The first page takes "pecially" from the second, which then begins with " large.", so the
    // word is neither cut nor said twice. The printed page number 7 between its halves is not
    // said.
    const Utterance last = SpokenSection(pdf.readText(0), {}).utterances.last();
    EXPECT_EQ(last.text, "Waves are especially");
    EXPECT_EQ(last.ending, Utterance::Ending::Page) << "its sentence is not to be torn apart";
    EXPECT_EQ(SpokenSection(pdf.readText(1), {}).utterances.first().text, " large.");
}

TEST(SpokenSection, AnAbbreviationDoesNotEndASentence)
{
    // Here a sentence makes one utterance, so their number tells where the text was divided.
    // "Nature" shows that a capital behind an abbreviation is not enough to divide it, and the
    // last check that an ordinary full stop is.
    const auto sentences = [](const QString& text) {
        return SpokenSection(paragraph(text), {}).utterances.size();
    };
    for (const char* text : {"Ask Dr. Li.", "Ada Li, Ph.D. Oxford, spoke.", "The U.S. Senate met.",
                             "He read J. R. R. Li.", "See Li et al. Nature has it."})
        EXPECT_EQ(sentences(text), 1) << text;
    EXPECT_EQ(sentences("Ask Li. Ada knows."), 2);
}

TEST(Recording, AfterAPauseItGoesOnWithAWholeWord)
{
    // The words run from 0 to 200 and from 200 to 1000, and then comes the pause. With 140 or 300
    // ms of a word left, at 60 and 700, it is said again from its start; with 80 or 100 ms left,
    // at 120 and 900, the recording goes on behind it. A start within the pause, at 1200, stays.
    Recording recording = recordingOf("So extraordinary", {{0, 0}, {3, 200}});
    for (const auto [paused, resumed] :
         {std::pair{60, 0}, {120, 200}, {700, 200}, {900, 1000}, {1200, 1200}}) {
        recording.clip.start = paused;
        recording.startBetweenWords();
        EXPECT_EQ(recording.clip.start, resumed) << paused;
    }
}

} // namespace
