#include "praxion/annotations/Anchoring.h"

#include "fixtures/PdfBuilder.h"
#include "formats/Publication.h"
#include "praxion/LXHighlightCollection.h"
#include "praxion/content/TitleContent.h"
#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestEngine.h"

#include <gmock/gmock.h>

using formats::CfiRange;
using formats::Publication;

namespace {

/// The last place in the title where `words` stand.
CfiRange rangeOf(const Publication& title, const QString& words)
{
    for (int section = title.sectionCount() - 1; section >= 0; --section) {
        const formats::SectionText text = title.readText(section);
        if (const int start = int(text.text().lastIndexOf(words)); start >= 0)
            return text.rangeOf({start, start + int(words.size())});
    }
    throw std::runtime_error("The title does not say " + words.toStdString());
}

/// The paragraph that the range begins in, with the range in brackets.
QString marked(const Publication& title, const std::optional<CfiRange>& range)
{
    if (!range)
        return "lost";
    const formats::SectionText text = title.readText(range->start.spineIndex());
    const formats::TextExtent extent = text.extentOf(*range);
    return text.textOf({text.blockAt(extent.start)->start, extent.start}) + '[' + text.textOf(extent) + ']'
           + text.textOf({extent.end, text.blockAt(extent.end)->end});
}

EpubBuilder epubOf(const QStringList& chapters)
{
    EpubBuilder epub;
    for (const QString& body : chapters)
        epub.chapter("Chapter", body);
    return epub;
}

} // namespace

TEST(Anchoring, WordsAreFoundAgainInAnotherVersion)
{
    const QString before = "<p>A cell is small.</p><p>Then (one cell) divides, and after a long rest each of "
                           "the daughters divides again.</p><p>So Poincar´e said.</p>";
    const QString sentence = "divides, and after a long rest each of the daughters divides again.";
    const struct
    {
        const char* what;
        QString words;
        QStringList chapters;
        QString expected;
    } cases[] = {
        {"unchanged", "cell", {"<p>A cell.</p><p>Then (one cell) ends.</p>"}, "Then (one [cell]) ends."},
        {"pushed along, with its punctuation",
         "(one cell)",
         {"<p>New.</p><p>More.</p><p>Then <b>(One</b>\n cell) ends.</p>"},
         "Then [(One cell)] ends."},
        {"the nearest of several",
         "cell",
         {"<p>A cell is small.</p><p>So then one cell, and much, much later a third cell.</p>"},
         "So then one [cell], and much, much later a third cell."},
        {"a chapter came before it",
         "cell",
         {"<p>A new cell, or any cell.</p>", "<p>A cell.</p><p>Then (one cell) ends.</p>"},
         "Then (one [cell]) ends."},
        {"moved to the next chapter",
         sentence,
         {"<p>No.</p>", "<p>It " + sentence + "</p>"},
         "It [" + sentence + ']'},
        {"edited in the middle",
         sentence,
         {"<p>It divides, and after a short pause each of the daughters divides again. So.</p>"},
         "It [divides, and after a short pause each of the daughters divides again.] So."},
        {"cut off inside its last word",
         "Then (one cel",
         {"<p>New.</p><p>And then one cell ends.</p>"},
         "And [then one cel]l ends."},
        {"copied when the accent stood beside its letter",
         "Poincar´e",
         {"<p>New.</p><p>So Poincaré said.</p>"},
         "So [Poincaré] said."},
        {"only inside other words", "cell", {"<p>An excellent cellar.</p>"}, "lost"},
        {"too common to follow to another chapter", "cell", {"<p>No.</p>", "<p>A cell, a cell.</p>"}, "lost"},
        {"gone", sentence, {"<p>Then one cell divides.</p>"}, "lost"},
    };
    const QTemporaryDir folder;
    const auto old = Publication::open(epubOf({before}).write(folder.filePath("old.epub")));
    for (const auto& [what, words, chapters, expected] : cases) {
        const auto updated = Publication::open(epubOf(chapters).write(folder.filePath("new.epub")));
        EXPECT_EQ(marked(*updated, findAnchors(*updated, {{rangeOf(*old, words), words}}).first()), expected)
            << what;
    }
}

TEST(Anchoring, AHighlightStaysWhateverTheSelectionMadeOfItsFormulaOrPicture)
{
    const QTemporaryDir folder;
    const auto title = Publication::open(
        epubOf({R"(<p>So <math xmlns="http://www.w3.org/1998/Math/MathML"><msup><mi>x</mi><mn>2</mn></msup>)"
                R"(</math> is <img src="a.png" alt="a square"/> big.</p>)"})
            .write(folder.filePath("title.epub")));
    const CfiRange range{rangeOf(*title, "So").start, rangeOf(*title, "big.").end};
    EXPECT_EQ(findAnchors(*title, {{range, "So x2 is big."}}).first(), range);
}

TEST(Anchoring, PowersAndLigaturesAreFoundHoweverTheSelectionSpeltThem)
{
    const QTemporaryDir folder;
    const auto title = Publication::open(
        epubOf({"<p>New.</p><p>Some ﬁne 10<sup>23</sup> of H<sub>2</sub>O in 2 m² of sea.</p>"})
            .write(folder.filePath("title.epub")));
    const CfiRange former{formats::Cfi(0, {4, 4, 1}, 0), formats::Cfi(0, {4, 4, 1}, 4)};
    for (const QString words : {"Some fine 1023 of H2O in 2 m²", "Some ﬁne 10²³ of H₂O in 2 m²"})
        EXPECT_EQ(marked(*title, findAnchors(*title, {{former, words}}).first()),
                  "[Some fine 10²³ of H₂O in 2 m²] of sea.");
}

TEST(Anchoring, WordsAreLookedForInTheTextThatIsSeen)
{
    // Old highlights have the readings of their words. A style sheet may hide the note.
    const QTemporaryDir folder;
    const auto title = Publication::open(
        epubOf(
            {"<figure><img src='a.png' alt='A'/><figcaption aria-hidden='true'>The tidal bore.</figcaption>"
             "</figure><p>A <ruby>書<rt>しょ</rt>生<rt>せい</rt></ruby> read<aside epub:type='footnote'>In "
             "Kyoto.</aside> on pa<span epub:type='pagebreak'>12</span>ge one.</p>"})
            .write(folder.filePath("title.epub")));
    const CfiRange former{formats::Cfi(0, {4, 4, 1}, 0), formats::Cfi(0, {4, 4, 1}, 4)};
    const std::pair<QString, QString> cases[] = {
        {"tidal bore", "4/4/4/1:4 to 4/4/4/1:14"},     {"書生 read", "4/6/2/1:0 to 4/6/3:5"},
        {"書しょ生せい read", "4/6/2/1:0 to 4/6/3:5"}, {"read on", "4/6/3:1 to 4/6/5:3"},
        {"In Kyoto", "4/6/4/1:0 to 4/6/4/1:8"},        {"on page one", "4/6/5:1 to 4/6/7:6"},
        {"on pa12ge one", "4/6/5:1 to 4/6/7:6"},
    };
    for (const auto& [words, expected] : cases) {
        const auto range = findAnchors(*title, {{former, words}}).first();
        ASSERT_TRUE(range) << qPrintable(words);
        EXPECT_EQ(QString("%1 to %2")
                      .arg(range->start.toString(), range->end.toString())
                      .remove("epubcfi(/6/2!/")
                      .remove(')'),
                  expected)
            << qPrintable(words);
    }
}

TEST(Anchoring, APassageAcrossTwoPagesOfAPdfFollowsThem)
{
    const QTemporaryDir folder;
    const auto pdfOf = [&](const QStringList& pages) {
        PdfBuilder pdf;
        for (const QString& text : pages)
            pdf.page("1", text);
        return Publication::open(pdf.write(folder.filePath(QString::number(pages.size()) + ".pdf")));
    };
    const auto acrossPages = [](const Publication& title) {
        return CfiRange{rangeOf(title, "tide").start, rangeOf(title, "twice").end};
    };
    const auto old = pdfOf({"The tide turns", "twice a day."});
    const auto updated = pdfOf({"Preface", "Here the\ntide", "turns twice a day."});
    EXPECT_EQ(findAnchors(*updated, {{acrossPages(*old), "tide turns\r\ntwice"}}).first(),
              acrossPages(*updated));
}

TEST(Anchoring, OpeningAnUpdatedTitleMovesItsHighlightsAndKeepsTheLostOnes)
{
    TestEngine engine;
    const auto openVersion = [&](const QString& body) {
        if (const BookPtr old = engine.book("tides"))
            old->deleteFromDevice();
        const BookPtr book = engine.addDownloadedTitle("tides", epubOf({body}));
        const Recorded changes(book->observeHighlights());
        book->markOpened();
        EXPECT_TRUE(book->highlights().tokens().isEmpty()
                    || waitUntil([&] { return changes.values.size() > 1; }));
        return book->content()->publication();
    };
    const auto highlights = [&] { return engine.book("tides")->highlights(); };

    const auto first = openVersion("<p>The moon pulls. The sun helps.</p>");
    const auto highlight = [&](const QString& words) {
        const auto [start, end] = rangeOf(*first, words);
        return engine.book("tides")->createHighlight({{"tides", start}, {"tides", end}}, words).value();
    };
    const auto moon = highlight("moon pulls");
    const auto sun = highlight("sun helps");
    highlights().setNoteText(sun, "By half as much");
    const QDateTime modified = highlights().getModifiedDate(moon);

    const auto second = openVersion("<p>First of all,</p><p>the moon pulls.</p>");
    engine.restart();
    EXPECT_EQ(highlights().getBookLocation(moon)->cfi(), rangeOf(*second, "moon pulls").start);
    EXPECT_EQ(highlights().getModifiedDate(moon), modified);
    EXPECT_TRUE(highlights().isAnchored(moon));
    EXPECT_FALSE(highlights().isAnchored(sun));
    EXPECT_EQ(highlights().getNoteText(sun), "By half as much");

    openVersion("<p>The sun helps, and the moon pulls.</p>");
    EXPECT_TRUE(highlights().isAnchored(sun));
    EXPECT_THAT(highlights().tokens(), testing::ElementsAre(sun, moon));
}

TEST(Anchoring, TheSampleInstructorsNotesAllFindTheirWords)
{
    TestEngine engine({.samples = TestPublisher::Samples::Included});
    const BookPtr book = TestEngine::download(engine.book("living-planet"));
    const Recorded changes(book->observeHighlights());
    book->markOpened();
    ASSERT_TRUE(waitUntil([&] { return changes.values.size() > 1; }));

    const LXHighlightCollection notes = book->highlights();
    ASSERT_FALSE(notes.tokens().isEmpty());
    for (const LXHighlightToken token : notes.tokens()) {
        const auto [start, end] = notes.getTextRange(token).value();
        EXPECT_THAT(marked(*book->content()->publication(), CfiRange{start.cfi(), end.cfi()}).toStdString(),
                    testing::HasSubstr('[' + notes.getSelectionText(token).toStdString() + ']'));
    }
}
