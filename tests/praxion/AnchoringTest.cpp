/*
 * Checks that highlights, bookmarks and reading places stay on their words when a title changes or
 * is read in another order. The plain tests build small EPUBs and PDFs, take a range in the old
 * one with rangeOf(), pass it through findAnchors(), lookAround() or readAnew(), and compare the
 * result, often as text with the range in brackets. EditionTest does the same through a whole
 * engine: keepAll() stores marks in the former edition, then an update, a restart or a failure
 * follows, and expectAllInPlace() reads the marks back.
 */
#include "praxion/annotations/Anchoring.h"

#include "fixtures/PdfBuilder.h"
#include "formats/Pdf.h"
#include "praxion/Flashcards.h"
#include "praxion/LXBookmarkCollection.h"
#include "praxion/LXHighlightCollection.h"
#include "praxion/SessionContext.h"
#include "praxion/annotations/EarlierReading.h"
#include "praxion/content/TitleContent.h"
#include "praxion/library/LibraryBook.h"
#include "praxion/store/Store.h"
#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestEngine.h"

#include <QDir>
#include <gmock/gmock.h>

using formats::CfiRange;
using formats::Publication;

namespace {

/// The last place in the title where `words` stand.
CfiRange rangeOf(const Publication& title, const QString& words)
{
    // Goes backwards through the sections and within each, so a word that occurs often means its
    // last place. In "A cell is small. Then (one cell) divides" the range of "cell" is the one
    // after "one". Words that run over the end of a section are not found.
    for (int section = title.sectionCount() - 1; section >= 0; --section) {
        const formats::SectionText text = title.readText(section);
        if (const int start = int(text.text().lastIndexOf(words)); start >= 0)
            return text.rangeOf({start, start + int(words.size())});
    }
    // Throws instead of giving an empty range, so that a mistake in a test's own text cannot pass
    // for a lost highlight.
    throw std::runtime_error("The title does not say " + words.toStdString());
}

/// The paragraph that the range begins in, with the range in brackets.
QString marked(const Publication& title, const std::optional<CfiRange>& range)
{
    if (!range)
        return "lost";
    // Only the section in which the range starts is read, so the range has to end in it too. If it
    // ends in a later paragraph, the text goes on to the end of that one. An empty range shows as
    // "[]" at its place.
    const formats::SectionText text = title.readText(range->start.spineIndex());
    const formats::TextExtent extent = text.extentOf(*range);
    return text.textOf({text.blockAt(extent.start)->start, extent.start}) + '[' + text.textOf(extent) + ']'
           + text.textOf({extent.end, text.blockAt(extent.end)->end});
}

/// Where the words that were at `former` are now.
std::optional<CfiRange> placeIn(const Publication& updated, const CfiRange& former, const QString& words,
                                const Publication* old = nullptr)
{
    // One anchor goes in, so the first result is the one that belongs to it. Without `old` the
    // search has just the former range and the words to go by.
    const Anchor found = findAnchors({{former, words}}, updated, old).first();
    return found.isGone ? std::nullopt : std::optional(found.range);
}

// A heading goes before each body. That is why the CFIs below reach a chapter's first paragraph as
// 4/4 and not as 4/2.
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
    // "cell" stands here twice and rangeOf() takes the later one, so the cases with that word are
    // about "(one cell)" and the first paragraph is a wrong place that must not be chosen.
    const QString before = "<p>A cell is small.</p><p>Then (one cell) divides, and after a long rest each of "
                           "the daughters divides again.</p><p>So Poincar´e said.</p>";
    // Long enough to be recognised in another chapter or after an edit. The single word "cell" is
    // not: when its own chapter no longer has it, two places in the next one are no reason to
    // choose either.
    const QString sentence = "divides, and after a long rest each of the daughters divides again.";
    // Each case gives the words that were marked in `before`, the chapters of the new version, and
    // the paragraph expected there with the new range in brackets, or "lost". The brackets also
    // show whether the range grew or shrank by a letter.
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
         {"<p>New.</p><p>A cell is small.</p><p>Then <b>(One</b>\n cell) divides.</p>"},
         "Then [(One cell)] divides."},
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
         {"<p>New.</p><p>A cell is small.</p><p>And then one cell divides.</p>"},
         "And [then one cel]l divides."},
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
        // Every case writes to the same file. That works because the title opened from it goes out
        // of scope at the end of each round, before the next one is written.
        const auto updated = Publication::open(epubOf(chapters).write(folder.filePath("new.epub")));
        EXPECT_EQ(marked(*updated, placeIn(*updated, rangeOf(*old, words), words, old.get())), expected)
            << what;
    }
}

TEST(Anchoring, APassageThatWasEditedStaysOnWhatIsLeftOfIt)
{
    // Some of the text repeats on purpose. "Most cells are round." stands here twice, and the
    // marked "round" is the one after "4.", so finding "Most cells are flat." must not be taken
    // for its place.
    const QString before = "<p>Each cell has a colour. The first to recieve it is oldest.</p>"
                           "<p>Most cells are round. Few of them are ever seen.</p><p>Some grow.</p>"
                           "<p>4. Most cells are round.</p>"
                           "<table><tr><td>Wall</td><td>Holds its water</td></tr></table>";
    // A bar in `words` joins the first and the last words of a range over several paragraphs. The
    // `after` text is the whole new chapter, often with less in it than before, so that what is
    // missing cannot help.
    const struct
    {
        const char* what;
        QString words;
        QString after;
        QString expected;
    } cases[] = {
        {"another spelling", "colour", "<p>Each cell has a color. The first.</p>",
         "Each cell has a [color]. The first."},
        {"a mended typo", "recieve", "<p>Each cell has a colour. The first to receive it is oldest.</p>",
         "Each cell has a colour. The first to [receive] it is oldest."},
        {"misspelt, as the word before it", "has", "<p>Each cel hs a colour. The first to recieve it.</p>",
         "Each cel [hs] a colour. The first to recieve it."},
        {"other words on both sides", "Few",
         "<p>Most cells are flat. Few as them are ever seen.</p><p>Some grow.</p>",
         "Most cells are flat. [Few] as them are ever seen."},
        {"a short paragraph that has moved", "grow", "<p>Some grow.</p><p>Each cell has a colour.</p>",
         "Some [grow]."},
        {"a cell that has changed its column", "water",
         "<table><tr><td>Holds its water</td><td>Wall</td></tr></table>", "Holds its [water] Wall"},
        {"a new number before it", "4. Most cells", QString(before).replace("4", "5"),
         "[5. Most cells] are round."},
        {"new text that begins alike", "The first",
         "<p>Each cell has a colour. The last to lose it is youngest. The first to recieve it is oldest.</p>",
         "Each cell has a colour. The last to lose it is youngest. [The first] to recieve it is oldest."},
        {"one of its paragraphs is gone", "Few of them are ever seen.|Some grow.",
         "<p>Most cells are round. Few of them are ever seen.</p><p>And so on.</p>",
         "Most cells are round. [Few of them are ever seen.]"},
        {"another word in its place", "round", "<p>Most cells are flat. Few of them are ever seen.</p>",
         "lost"},
    };
    const QTemporaryDir folder;
    const auto old = Publication::open(epubOf({before}).write(folder.filePath("old.epub")));
    for (const auto& [what, words, after, expected] : cases) {
        const auto updated = Publication::open(epubOf({after}).write(folder.filePath("new.epub")));
        // Without a bar both calls of section() give the whole of `words`, and the range is simply
        // theirs. For "Few of them are ever seen.|Some grow." it starts at "Few" and ends after
        // "grow.", across two paragraphs.
        const CfiRange range{rangeOf(*old, words.section('|', 0, 0)).start,
                             rangeOf(*old, words.section('|', -1)).end};
        EXPECT_EQ(marked(*updated, placeIn(*updated, range, words, old.get())), expected) << what;
    }
}

TEST(Anchoring, WhatATitleSaidAgainAndAgainIsFoundOnceItSaysItOnlyOnce)
{
    // Each chapter has "7 divides" six times, in the numbers 7, 17, 27, 37, 47 and 57. With twelve
    // equal chapters that makes 72 places in the old title and six in the new one. The range is
    // that of 57 in the twelfth chapter, so the words before it have to decide.
    QString chapter;
    for (int number = 0; number < 60; ++number)
        chapter += QString("<p>Of all cells, number %1 divides.</p>").arg(number);
    const QTemporaryDir folder;
    const auto old = Publication::open(epubOf(QStringList(12, chapter)).write(folder.filePath("old.epub")));
    const auto updated = Publication::open(epubOf({chapter}).write(folder.filePath("new.epub")));
    EXPECT_EQ(marked(*updated, placeIn(*updated, rangeOf(*old, "7 divides"), "7 divides", old.get())),
              "Of all cells, number 5[7 divides].");
}

TEST(Anchoring, ATermThatIsHighlightedWhereverItStandsStaysOnEachOfItsPlaces)
{
    // The second arg() fills both places of %2. Chapter 3 and number 5 give "In case 3.5 the cell
    // divides, and cell 5 stays whole.", so each paragraph has the term twice and its number tells
    // it from the others.
    const auto paragraph = [](int chapter, int number) {
        return QString("<p>In case %1.%2 the cell divides, and cell %2 stays whole.</p>")
            .arg(chapter)
            .arg(number);
    };
    QStringList chapters(8);
    QStringList longer{"<p>New: what a cell is, and what no cell is.</p>"};
    // The new title has one more chapter in front, one more paragraph with the term at the start
    // of each chapter, and lacks each chapter's paragraph 5. No place can thus be found by
    // counting chapters or occurrences.
    for (int chapter = 0; chapter < chapters.size(); ++chapter) {
        for (int number = 0; number < 12; ++number)
            chapters[chapter] += paragraph(chapter, number);
        longer << "<p>In this case the cell is new.</p>"
                      + QString(chapters[chapter]).remove(paragraph(chapter, 5));
    }
    const QTemporaryDir folder;
    const auto old = Publication::open(epubOf(chapters).write(folder.filePath("old.epub")));
    const auto updated = Publication::open(epubOf(longer).write(folder.filePath("new.epub")));

    // Eight chapters of twelve paragraphs with two terms each make 192 anchors. They go into a
    // single call, and the results are read by the same index as the terms.
    QList<Anchor> terms;
    for (int chapter = 0; chapter < chapters.size(); ++chapter) {
        const formats::SectionText text = old->readText(chapter);
        for (int at = int(text.text().indexOf("cell")); at >= 0;
             at = int(text.text().indexOf("cell", at + 1)))
            terms.append({text.rangeOf({at, at + 4}), "cell"});
    }
    const auto found = findAnchors(terms, *updated, old.get());
    for (qsizetype index = 0; index < terms.size(); ++index) {
        const QString before = marked(*old, terms[index].range);
        // Only paragraphs numbered 5 have ".5 " in them, as in "In case 3.5 the". Their terms, two
        // in each of the eight chapters, have to be lost instead of settling on a neighbour, and
        // the others must keep their very paragraph.
        const bool isGone = before.contains(".5 ");
        EXPECT_EQ(marked(*updated, found[index].isGone ? std::nullopt : std::optional(found[index].range)),
                  isGone ? "lost" : before);
    }
}

TEST(Anchoring, AHighlightStaysWhateverTheSelectionMadeOfItsFormulaOrPicture)
{
    const QTemporaryDir folder;
    const auto title = Publication::open(
        epubOf({R"(<p>So <math xmlns="http://www.w3.org/1998/Math/MathML"><msup><mi>x</mi><mn>2</mn></msup>)"
                R"(</math> is <img src="a.png" alt="a square"/> big.</p>)"})
            .write(folder.filePath("title.epub")));
    // The range runs over the formula and the picture. The kept words write the power as "x2" and
    // say nothing of the picture, yet the range has to come back exactly as it was, neither cut at
    // the formula nor moved.
    const CfiRange range{rangeOf(*title, "So").start, rangeOf(*title, "big.").end};
    EXPECT_EQ(placeIn(*title, range, "So x2 is big."), range);
}

TEST(Anchoring, PowersAndLigaturesAreFoundHoweverTheSelectionSpeltThem)
{
    const QTemporaryDir folder;
    const auto title = Publication::open(
        epubOf({"<p>New.</p><p>Some ﬁne 10<sup>23</sup> of H<sub>2</sub>O in 2 m² of sea.</p>"
                "<p>M<sup>rs</sup> Hall: 2<sup>a</sup> edición, at 37<sup>o</sup>C of old.</p>"})
            .write(folder.filePath("title.epub")));
    // The former place is the four letters of "New.", which has none of the words looked for. They
    // can therefore be found only by searching the rest of the chapter.
    const CfiRange former{formats::Cfi(0, {4, 4, 1}, 0), formats::Cfi(0, {4, 4, 1}, 4)};
    // The left side is what a selection may have given, with powers as plain digits, as raised
    // digits or behind a caret. The right side is how the title's own text is read, and the range
    // has to cover the same letters whichever spelling was kept.
    const std::pair<const char*, const char*> cases[] = {
        {"Some fine 1023 of H2O in 2 m²", "[Some fine 10²³ of H₂O in 2 m²] of sea."},
        {"Some ﬁne 10²³ of H₂O in 2 m²", "[Some fine 10²³ of H₂O in 2 m²] of sea."},
        {"M^(rs) Hall: 2^a edición, at 37^oC", "[Mrs Hall: 2ª edición, at 37°C] of old."},
        {"Mrs Hall: 2ª edición, at 37°C", "[Mrs Hall: 2ª edición, at 37°C] of old."},
    };
    for (const auto& [words, found] : cases)
        EXPECT_EQ(marked(*title, placeIn(*title, former, words)), found);
}

TEST(Anchoring, TheNumbersOfAListAreNoneOfItsWords)
{
    const QTemporaryDir folder;
    const QString steps = "<li>Fill the beaker with water.</li><li>Add the salt and stir.</li>";
    const auto title = Publication::open(
        epubOf({"<ol>" + steps + "</ol>", "<p>1. A</p><p>2. B</p>"}).write(folder.filePath("title.epub")));
    // In the first title chapter the numbers come from the list and are not in its text, so the
    // range starts at "Fill". In the second they are typed and belong to the range. The kept words
    // look alike in both cases.
    for (const auto& [words, first, last] :
         {std::tuple("1. Fill the beaker with water.\n2. Add the salt and stir.", "Fill", "stir."),
          std::tuple("1. A\n2. B", "1. A", "2. B")}) {
        const CfiRange range{rangeOf(*title, first).start, rangeOf(*title, last).end};
        EXPECT_EQ(placeIn(*title, range, words), range);
    }

    // Nor are the words that styles put before them, even after new exercises have changed their number.
    const QString exercise = "Find the area of a circle and that of the square around it.";
    const auto renumbered = Publication::open(
        epubOf({"<style>p::before { content: 'Exercise ' counter(all) }</style><p>Draw.</p><p>" + exercise
                + "</p><p>Measure them.</p>"})
            .write(folder.filePath("renumbered.epub")));
    // The kept words say "Exercise 1", which the style makes and the text lacks. The task has to
    // be found from its own place and also from that of "Draw.", with the range starting at "Find"
    // both times.
    const CfiRange task{rangeOf(*renumbered, "Find").start, rangeOf(*renumbered, "it.").end};
    EXPECT_EQ(placeIn(*renumbered, task, "Exercise 1 " + exercise), task);
    EXPECT_EQ(placeIn(*renumbered, rangeOf(*renumbered, "Draw."), "Exercise 1 " + exercise), task);

    // Unlike the last word of a sentence, with a paragraph after it that was not there then.
    const auto edited =
        Publication::open(epubOf({"<p>Take the water. Add all of the salt that is on the table.</p>"
                                  "<p>New.</p><p>Then stir it until the water is clear.</p>"})
                              .write(folder.filePath("edited.epub")));
    // The kept words go straight from "table." to "Then", while "New." now stands between them.
    // The range still has to reach from "water." in the first paragraph to "clear." in the last.
    const CfiRange range{rangeOf(*edited, "water. Add").start, rangeOf(*edited, "clear.").end};
    EXPECT_EQ(
        placeIn(*edited, range,
                "water. Add all of the salt that is on the table.\nThen stir it until the water is clear."),
        range);
}

TEST(Anchoring, AHighlightSaysWhatItsPassageHasSaidSinceItWasCorrected)
{
    const QString square =
        R"(<math xmlns="http://www.w3.org/1998/Math/MathML"><msup><mi>x</mi><mn>2</mn></msup>)"
        "</math>";
    const QString area =
        "<p>So " + square + " is its area.<sup><a epub:type='noteref' href='#n'>7</a></sup></p>";
    // `ends` has the first and the last words of the marked range, and `words` is what was kept
    // with it. `after` replaces the passage, and `expected` is what the highlight should say then.
    // In the last case the passage only moves, so the kept spelling stays although the title
    // itself reads "squared." there.
    const struct
    {
        const char* what;
        QString before;
        std::pair<const char*, const char*> ends;
        QString words;
        QString after;
        QString expected;
    } cases[] = {
        {"a year, with the words before it",
         "<p>Um 1240 erhielt der Ort das Recht, einen Markt zu halten.</p>",
         {"Um", "Recht"},
         "Um 1240 erhielt der Ort das Recht",
         "<p>Im Jahr 1241 erhielt der Ort das Recht, einen Markt zu halten.</p>",
         "Im Jahr 1241 erhielt der Ort das Recht"},
        {"a program's lines and indents",
         "<pre>for i in range(9):\n    print(i)\n    total += i</pre>",
         {"for", "+= i"},
         "for i in range(9):\n    print(i)\n    total += i",
         "<pre>for i in range(10):\n    print(i)\n    total += i</pre>",
         "for i in range(10):\n    print(i)\n    total += i"},
        {"beside a formula and a note's mark",
         area,
         {"So", "area."},
         "So x² is its area.",
         QString(area).replace("its", "the whole"),
         "So x² is the whole area."},
        {"several items of a list",
         "<ol><li>Fill the beaker.</li><li>Add the salt and stir.</li></ol>",
         {"Fill", "stir."},
         "1. Fill the beaker.\n2. Add the salt and stir.",
         "<ol><li>Fill the beaker.</li><li>Add the sugar and stir.</li></ol>",
         "1. Fill the beaker.\n2. Add the sugar and stir."},
        {"nothing, though the page once copied it in another way",
         "<p>Its area is " + square + ".</p>",
         {"Its", "squared."},
         "Its area is x^2.",
         "<p>New.</p><p>Its area is " + square + ".</p>",
         "Its area is x^2."},
    };
    const QTemporaryDir folder;
    for (const auto& [what, before, ends, words, after, expected] : cases) {
        // The same sentence is put before and after the passage, so that even a passage with much
        // changed has known text on both sides to be recognised by.
        const auto titleOf = [&](const QString& passage, const char* name) {
            const QString context = "<p>Nobody had seen one of them until there was a microscope.</p>";
            return Publication::open(epubOf({context + passage + context}).write(folder.filePath(name)));
        };
        const auto old = titleOf(before, "old.epub"), updated = titleOf(after, "new.epub");
        const Anchor kept{{rangeOf(*old, ends.first).start, rangeOf(*old, ends.second).end}, words};
        // The two checks stand for the two ways to find a place. The first still has the old title
        // to compare with. The second has lookAround() note the surroundings while the old title
        // is there, and then searches without it. Both have to give the same words.
        EXPECT_EQ(findAnchors({kept}, *updated, old.get()).first().words, expected) << what;
        EXPECT_EQ(findAnchors(lookAround({kept}, *old), *updated).first().words, expected) << what;
    }

    // The lengths "3.5" and "35" differ by a point alone. A comparison of only letters and digits
    // would see no change and keep the outdated number, so both formats are tried: index 0 is the
    // EPUB and index 1 the PDF.
    const auto writeBoth = [&](const QString& length) {
        const QString text = "It is " + length + " m long.";
        return std::array{epubOf({"<p>" + text + "</p>"}).write(folder.filePath(length + ".epub")),
                          PdfBuilder().page("1", text).write(folder.filePath(length + ".pdf"))};
    };
    const auto formerly = writeBoth("3.5"), today = writeBoth("35");
    for (const size_t format : {0, 1}) {
        const auto old = Publication::open(formerly[format]), updated = Publication::open(today[format]);
        const Anchor kept{rangeOf(*old, "3.5 m"), "3.5 m"};
        EXPECT_EQ(findAnchors({kept}, *updated, old.get()).first().words, "35 m")
            << "though no letter differs";
    }
}

TEST(Anchoring, WordsAreLookedForInTheTextThatIsSeen)
{
    // Old highlights have the readings of their words. A style sheet may hide the note.
    const QTemporaryDir folder;
    // Puts text that is seen next to text that is not part of the sentence: a caption hidden from
    // screen readers, readings above words, a note inside the paragraph, and a page number in the
    // middle of "page".
    const auto title = Publication::open(
        epubOf(
            {"<figure><img src='a.png' alt='A'/><figcaption aria-hidden='true'>The tidal bore.</figcaption>"
             "</figure><p>A <ruby>書<rt>しょ</rt>生<rt>せい</rt></ruby> read<aside epub:type='footnote'>In "
             "Kyoto.</aside> on pa<span epub:type='pagebreak'>12</span>ge one.</p>"})
            .write(folder.filePath("title.epub")));
    const CfiRange former{formats::Cfi(0, {4, 4, 1}, 0), formats::Cfi(0, {4, 4, 1}, 4)};
    // Elements have even numbers in a CFI and the text between them odd ones. Inside the paragraph
    // 4/6, " read" is text 3 and " on pa" is text 5, so "read on" goes from 4/6/3:1 to 4/6/5:3 and
    // steps over the note, which is element 4.
    const std::pair<QString, QString> cases[] = {
        {"tidal bore", "4/4/4/1:4 to 4/4/4/1:14"},     {"書生 read", "4/6/2/1:0 to 4/6/3:5"},
        {"書しょ生せい read", "4/6/2/1:0 to 4/6/3:5"}, {"read on", "4/6/3:1 to 4/6/5:3"},
        {"In Kyoto", "4/6/4/1:0 to 4/6/4/1:8"},        {"on page one", "4/6/5:1 to 4/6/7:6"},
        {"on pa12ge one", "4/6/5:1 to 4/6/7:6"},
    };
    for (const auto& [words, expected] : cases) {
        const auto range = placeIn(*title, former, words);
        // Has to end the test on a failure, since the range is dereferenced just below.
        ASSERT_TRUE(range) << qPrintable(words);
        // The start that all these CFIs share and their closing brackets are cut away, so the
        // table holds only the paths inside the chapter.
        EXPECT_EQ(QString("%1 to %2")
                      .arg(range->start.toString(), range->end.toString())
                      .remove("epubcfi(/6/2!/")
                      .remove(')'),
                  expected)
            << qPrintable(words);
    }
}

TEST(Anchoring, ABookmarkStaysAtItsChapterWhoseNumberHasChanged)
{
    const QString first = "<p>A cell is small, and nobody had seen one before there was a microscope.</p>";
    const QString second = "<p>Then it divides, and after a pause each of the daughters does.</p>";
    const QTemporaryDir folder;
    const auto old = Publication::open(
        EpubBuilder().chapter("11", first).chapter("12", second).write(folder.filePath("old.epub")));
    const auto updated = Publication::open(EpubBuilder()
                                               .chapter("19", "<p>New.</p>")
                                               .chapter("20", first)
                                               .chapter("21", second)
                                               .write(folder.filePath("new.epub")));
    // A bookmark has a place but no words, so its range is empty. The heading "12" is "21" in the
    // new version, and only the paragraph after it can tell that the chapter is now at index 2.
    // The old index 1 would lead to the chapter before.
    const formats::Cfi chapter = rangeOf(*old, "12").start;
    EXPECT_EQ(placeIn(*updated, {chapter, chapter}, {}, old.get())->start.spineIndex(), 2);
}

TEST(Anchoring, PlacesInAPdfFollowItsPages)
{
    const QTemporaryDir folder;
    // The file is named after its number of pages. Titles that are open at the same time therefore
    // need page lists of different lengths, as the two, three, four and five pages below have.
    const auto pdfOf = [&](const QStringList& pages) {
        PdfBuilder pdf;
        for (const QString& text : pages)
            pdf.page("1", text);
        return Publication::open(pdf.write(folder.filePath(QString::number(pages.size()) + ".pdf")));
    };
    // Goes from "tide" on one page to "twice" on the next. In the update "turns" has moved to the
    // second of these pages, so the page break falls elsewhere than in the kept words, and both
    // ends have to be found on pages of their own.
    const auto acrossPages = [](const Publication& title) {
        return CfiRange{rangeOf(title, "tide").start, rangeOf(title, "twice").end};
    };
    const auto old = pdfOf({"The tide turns", "twice a day."});
    const auto updated = pdfOf({"Preface", "Here the\ntide", "turns twice a day."});
    EXPECT_EQ(placeIn(*updated, acrossPages(*old), "tide turns\r\ntwice", old.get()), acrossPages(*updated));

    // A bookmark on a page without text stays between the pages around it.
    const auto page = [](int index) {
        return CfiRange{formats::Cfi::inPdf(index), formats::Cfi::inPdf(index)};
    };
    // The empty page has no words to search for. It was at index 1, between "The tide turns" and
    // "twice a day.", and with a preface in front the same two neighbours put it at index 2.
    const auto drawn = pdfOf({"The tide turns", "", "twice a day.", "The end"});
    const auto redrawn = pdfOf({"Preface", "The tide turns", "", "twice a day.", "The end"});
    EXPECT_EQ(placeIn(*redrawn, page(1), {}, drawn.get()), page(2));
}

namespace {

/// Of one page in Hebrew, whose file has its letters in the order in which they stand from left to right.
class Scroll : public Publication
{
public:
    explicit Scroll(const QString& words)
    {
        constexpr double size = 10;
        formats::PageLetters page{.fonts = {"Plain"}};
        // Lays the letters out from right to left: the first has its left edge at 400, the second
        // at 390 and the fifth at 360. The place is computed before the letter is added, so the
        // count starts from zero. Blanks get an empty Letter, but still one each, which keeps text
        // and letters equally long.
        for (const QChar letter : words) {
            const QRectF box(400 - size * double(page.text.size()), 50, size, size);
            page.text += letter;
            page.letters.push_back(letter.isSpace() ? formats::Letter() : formats::Letter{box, 0, size});
        }
        // Both lists are turned round together, so that each letter keeps its box. From here on
        // the text is in the order from left to right, and readLines() has to restore the order of
        // reading from the boxes.
        std::ranges::reverse(page.text);
        std::ranges::reverse(page.letters);
        m_text = formats::readLines(page, 0, formats::PageLayout(page, 0, {}).lines(), {});
    }

    Format format() const override { return Format::Pdf; }
    const formats::Metadata& metadata() const override { return m_metadata; }
    int sectionCount() const override { return 1; }
    QImage readCover(QSize) const override { return {}; }
    formats::Navigation readNavigation() const override { return {}; }
    formats::SectionContent readSection(int) const override { return {}; }
    // The text is read once, in the constructor. Every call gives the same, so ranges taken from
    // one call fit the next.
    formats::SectionText readText(int) const override { return m_text; }

private:
    formats::Metadata m_metadata;
    formats::SectionText m_text;
};

} // namespace

TEST(Anchoring, HebrewWordsAreFoundHoweverTheirFileHasThem)
{
    // The second scroll has two more words at the start of its line. They stand at the right, so
    // they come last in the file's order, and a search that went by that order would get the wrong
    // offsets.
    const Scroll old("מזמור לדוד אשא עיני"), updated("שיר חדש מזמור לדוד אשא עיני");
    const QString words = "לדוד אשא";
    const CfiRange range = rangeOf(old, words);
    EXPECT_EQ(placeIn(old, range, words), range);
    EXPECT_EQ(marked(updated, placeIn(updated, range, words)), "שיר חדש מזמור [לדוד אשא] עיני");
    EXPECT_EQ(marked(updated, placeIn(updated, range, words, &old)), "שיר חדש מזמור [לדוד אשא] עיני");
}

namespace {

/// Of one page, whose last line has the words for "song" and for a year around "Linux kernel". The file has
/// these two the other way round.
QString writeMixedPage(const QString& path, const QString& before = {})
{
    // `before` is put ahead of the line's own operators, right after the starting position. It can
    // thus add an earlier line and move on, which shifts every offset of the words that follow.
    return PdfBuilder::writePage(path, "72 700 Td " + before
                                           + "/H 14 Tf (eqz) Tj /F 14 Tf ( Linux kernel ) Tj /H 14 Tf "
                                             "(dfdm yfogo) Tj");
}

/// Both words, as they were marked when PDFs were read in the order of their files.
const CfiRange bothWords{formats::Cfi::inPdf(0, 11), formats::Cfi::inPdf(0, 23)};

} // namespace

TEST(Anchoring, HighlightsFromWhenAPdfWasReadInItsFilesOrderTakeInWhatWasYellow)
{
    const QTemporaryDir folder;
    const auto title = Publication::open(writeMixedPage(folder.filePath("old.pdf")));
    const auto updated =
        Publication::open(writeMixedPage(folder.filePath("new.pdf"), "(New: Linux.) Tj 0 -40 Td "));
    // The range has twelve letters, as many as "kernel Linux", but it counts them in the order of
    // the file. The flag says so. Without it the numbers would be taken for offsets in the order
    // of reading.
    const Anchor old{.range = bothWords, .words = "kernel Linux", .isInFileOrder = true};
    const auto expectFound = [](const QList<Anchor>& found, const Publication& where) {
        EXPECT_EQ(found.first().range, rangeOf(where, "Linux kernel"));
        EXPECT_EQ(found.first().words, "Linux kernel");
        EXPECT_FALSE(found.first().isGone || found.first().isInFileOrder);
    };
    // The file that the range was made in can be the title that is looked at, the one that is
    // searched, or the old one of two. Each way has to turn the range into reading order and clear
    // the flag, so that it is not converted again.
    expectFound(lookAround({old}, *title), *title);
    expectFound(findAnchors({old}, *title), *title);
    expectFound(findAnchors({old}, *updated, title.get()), *updated);
    EXPECT_TRUE(findAnchors({old}, *updated).first().isInFileOrder) << "until that file is back";
}

TEST(Anchoring, HighlightsFromThenKeepTheFullStopThatTheyBeginWith)
{
    const QTemporaryDir folder;
    const auto title = Publication::open(PdfBuilder::writePage(
        folder.filePath("a.pdf"), "72 700 Td (It boots.) Tj 0 -17 Td (Linux runs.) Tj"));
    // The range starts with the last sign of the first line and goes on into the second. A sign at
    // the edge is easily dropped as not belonging to a word, but this one was in the kept words
    // and has to stay.
    const CfiRange marked = rangeOf(*title, ". Linux");
    const Anchor old{.range = marked, .words = ". Linux", .isInFileOrder = true};
    EXPECT_EQ(lookAround({old}, *title).first().range, marked);
}

TEST(Anchoring, AHighlightFromThenKeepsEachWordEvenIfItHasToTakeInAnother)
{
    const QTemporaryDir folder;
    const auto title = Publication::open(PdfBuilder::writePage(
        folder.filePath("old.pdf"), "72 700 Td (Linux kernel ) Tj /H 14 Tf (dfdm) Tj /F 14 Tf ( 1905 ) Tj "
                                    "/H 14 Tf (eqz) Tj"));
    const QString words = "Linux kernel לדוד 1905"; // which is what the file has first
    // The kept words begin where the page does and have 22 characters: twelve for "Linux kernel",
    // four for each of the other two words, and two blanks. The range therefore ends at 22.
    const CfiRange range{formats::Cfi::inPdf(0, 0), formats::Cfi::inPdf(0, int(words.size()))};
    const Anchor old{.range = range, .words = words, .isInFileOrder = true};
    // The result has a word more than was kept. In the order of reading it stands between "kernel"
    // and "1905", and since an anchor is a single range, it can keep both only by taking in what
    // lies between them.
    EXPECT_EQ(lookAround({old}, *title).first().words, "Linux kernel שנה 1905 לדוד");
}

TEST(Anchoring, AHighlightFromThenStaysWhereItWasPaintedBehindSignsWithoutAName)
{
    const QTemporaryDir folder;
    const auto title = Publication::open(PdfBuilder::writePage(
        folder.filePath("old.pdf"), "72 700 Td (As \\002\\002\\002 says, the Linux kernel runs.) Tj"));
    const CfiRange painted = rangeOf(*title, "Linux kernel");
    // Both the range and its words are one letter late: "inux kernel " instead of "Linux kernel".
    // The result has to go back by one letter and cover the two whole words again.
    const Anchor old{.range = {painted.start.advancedBy(1), painted.end.advancedBy(1)},
                     .words = "inux kernel ",
                     .isInFileOrder = true};
    EXPECT_EQ(lookAround({old}, *title).first().words, "Linux kernel");

    // The same three signs come before this one, but its range and its words agree. The correction
    // must depend on the anchor itself, or it would push a sound highlight one letter off.
    const Anchor sound{.range = painted, .words = "Linux kernel", .isInFileOrder = true};
    EXPECT_EQ(lookAround({sound}, *title).first().range, painted);
}

TEST(Anchoring, AHighlightFromThenOfTermsInTheMarginLeavesOutTheTextBetweenThem)
{
    const QTemporaryDir folder;
    // Two lines have a term 400 units to the right of the running text. In the file each term
    // follows its own line and comes before the next, so "sugar" is followed by "at night they
    // rest" there, while on the page the terms form a column of their own.
    const auto title = Publication::open(PdfBuilder::writePage(
        folder.filePath("old.pdf"),
        "72 700 Td (Roots take in the water that a plant needs, and hold it) Tj "
        "0 -16 Td (in the earth, where it stands in rain and in storms, and) Tj 0 -16 Td (are long.) Tj "
        "14 -16 Td (Leaves catch the light of the sun, and from it and the) Tj "
        "-14 -16 Td (air they make what a plant lives on, all day long, and) Tj 400 0 Td (sugar) Tj "
        "-400 -16 Td (at night they rest, as the plant does, and as we all do) Tj "
        "0 -16 Td (at home, where some of us see what has never been, and) Tj 400 0 Td (dreams) Tj "
        "-400 -16 Td (wake up.) Tj"));
    const CfiRange terms{rangeOf(*title, "sugar").start, rangeOf(*title, "dreams").end};
    // The kept words mix the margin with the text because the file does. The result has to be the
    // two terms alone, one below the other, without the lines that the file has between them.
    const Anchor old{.range = terms, .words = "sugar at night they rest", .isInFileOrder = true};
    EXPECT_EQ(lookAround({old}, *title).first().words, "sugar\ndreams");
}

namespace {

/// Of three paragraphs, the second of which is long.
QString writePlants(const QString& path)
{
    // Lines of one paragraph are 16 units apart and paragraphs 40, which is what sets the three
    // apart. Each piece of text is one line on the page.
    return PdfBuilder::writePage(path, "72 700 Td (Roots take in water.) Tj "
                                       "0 -40 Td (Leaves catch the light of the sun, and from it and the) Tj "
                                       "0 -16 Td (air they make what a plant lives on, all day long.) Tj "
                                       "0 -40 Td (Stems carry both, up and down !) Tj");
}

} // namespace

TEST(Anchoring, HighlightsStayOnTheirWordsWhenAPdfIsReadInAnotherOrder)
{
    const QTemporaryDir folder;
    const auto title = Publication::open(writePlants(folder.filePath("plants.pdf")));
    const auto startOf = [&](const QString& words) { return rangeOf(*title, words).start; };
    const auto endOf = [&](const QString& words) { return rangeOf(*title, words).end; };
    // `range` is where the highlight points in today's text, and `formerly` is what was kept when
    // the same file was read otherwise. Where the two disagree, the words decide. In the last case
    // the range runs from the final "e" of "take" to the "c" of "carry", and so touches hardly any
    // of what was marked.
    const struct
    {
        const char* what;
        CfiRange range;
        QString formerly;
        QString expected;
    } cases[] = {
        {"other blanks and signs", rangeOf(*title, "of the sun, and"), "ofthe sun and", "of the sun, and"},
        {"a line's number was read with it", rangeOf(*title, "Stems carry both"), "3 Stems carry both",
         "Stems carry both"},
        {"what stands between was read elsewhere",
         {startOf("Roots"), endOf("down !")},
         "Roots take in water.\nStems carry both, up and down !",
         "Stems carry both, up and down !"},
        {"the last paragraph was read first",
         {endOf("Roots tak"), startOf("carry").advancedBy(1)},
         "carry both, up and down !\nRoots take",
         "carry both, up and down !"},
    };
    // In the two last cases the words would need the first and the last paragraph without the long
    // one between them. A single range cannot do that, so the result is the part in the last
    // paragraph and nothing of the middle one.
    for (const auto& [what, range, formerly, expected] : cases) {
        const QList<Anchor> found = readAnew({{range, formerly}}, *title);
        EXPECT_EQ(found.first().words, expected) << what;
        EXPECT_EQ(found.first().range, rangeOf(*title, expected)) << what;
        // Reading the result anew must change nothing. Otherwise a highlight could wander a little
        // further each time.
        EXPECT_EQ(readAnew(found, *title), found) << what;
    }
}

namespace {

/// What is kept in a title of which a new edition comes, with a preface and with more before most paragraphs.
class EditionTest : public testing::Test
{
protected:
    static EpubBuilder former()
    {
        return epubOf({"<p>A cell is small.</p><p>The first cell had no wall around it.</p>",
                       "<p>A cell divides.</p><p>Then each cell grows until it divides again.</p>"})
            .resource("a.png", EpubBuilder::png({60, 90}));
    }

    // The picture that was a.png is b.png here, and a.png is another one of 30 by 30. A card that
    // followed the name would show the wrong picture, so it has to follow the content.
    static EpubBuilder updated()
    {
        return epubOf(
                   {"<p>Here is what is new on every cell.</p>",
                    "<p>New: a cell.</p><p>A cell is small.</p><p>The first cell had no wall around it.</p>",
                    "<p>A cell divides.</p><p>So one cell is two.</p><p>Then each cell grows until it "
                    "divides again.</p>"})
            .resource("a.png", EpubBuilder::png({30, 30}))
            .resource("b.png", EpubBuilder::png({60, 90}));
    }

    // The book is asked for each time and not kept, since a restart replaces the session and a
    // test may change `id`.
    BookPtr book() const { return engine.book(id); }
    Flashcards flashcards() const { return engine.session().user().flashcards().value(); }

    LXBookTextRange find(const QString& words) const
    {
        const auto [start, end] = rangeOf(*book()->content()->publication(), words);
        return {{id, start}, {id, end}};
    }

    void keepAll()
    {
        book()->markOpened();
        // "cell" occurs in almost every sentence, so it is found through "cell grows" and the
        // range is then cut to four letters.
        const LXBookLocation cell = find("cell grows").startLocation;
        book()->createHighlight({cell, {id, cell.cfi().advancedBy(4)}}, "cell");
        const auto noted = book()->createHighlight(find("no wall"), "no wall");
        book()->highlights().setNoteText(noted.value(), "Really?");
        book()->setLastLocation(find("until").startLocation, 0.5);
        book()->addUserBookmark(find("The first").startLocation);
        // The text around each mark is written some time after the calls above return. The query
        // adds up the highlights, bookmarks and last places that still lack it, and the wait ends
        // at zero. Without it, a test that deletes the former edition could leave marks with
        // nothing to be found by.
        EXPECT_TRUE(waitUntil([this] {
            return engine.session().context().store->read([](sqlite::Database& database) {
                return database.value<int>("SELECT (SELECT count(*) FROM highlights WHERE around = '') + "
                                           "(SELECT count(*) FROM bookmarks WHERE around = '') + "
                                           "(SELECT count(*) FROM title_use WHERE last_around = '')");
            }) == 0;
        }));
    }

    void update()
    {
        // The check has to say that there is a newer version, or the download would prove nothing
        // about moving to it. A failed download throws here, and one test relies on that.
        EXPECT_TRUE(await(book()->versionCheck()));
        await(book()->download());
    }

    void expectAllInPlace() const
    {
        const auto title = book()->content()->publication();
        // Takes the place of the free function of the same name within this method, which is why
        // that one is called with `::`. Passing one location twice makes an empty range and shows
        // a bookmark as "[]".
        const auto marked = [&](const LXBookLocation& start, const LXBookLocation& end) {
            return ::marked(*title, CfiRange{start.cfi(), end.cfi()});
        };
        const LXHighlightCollection highlights = book()->highlights();
        QStringList words;
        for (const LXHighlightToken token : highlights.tokens()) {
            const auto [start, end] = highlights.getTextRange(token).value();
            EXPECT_TRUE(highlights.isAnchored(token));
            words << marked(start, end) + highlights.getNoteText(token);
        }
        // The order is that of the text and not of creation: "cell" was marked first, but it
        // stands in a later chapter than "no wall". The note follows its paragraph directly, so a
        // note that went to the wrong highlight would show here.
        EXPECT_EQ(words, QStringList({"The first cell had [no wall] around it.Really?",
                                      "Then each [cell] grows until it divides again."}));
        const LXBookmarkCollection bookmarks = book()->userBookmarks();
        const LXBookLocation mark = bookmarks.getBookLocation(bookmarks.tokens().value(0)).value();
        EXPECT_EQ(marked(mark, mark), "[]The first cell had no wall around it.");
        const LXBookLocation last = book()->lastLocation().value();
        EXPECT_EQ(marked(last, last), "Then each cell grows []until it divides again.");
    }

    // Not constant, because a side-loaded title gets its id from the engine and the helpers have
    // to follow it.
    QString id = "tides";
    TestEngine engine;
};

} // namespace

TEST_F(EditionTest, AnUpdateTakesAlongWhateverWasKept)
{
    engine.addDownloadedTitle(id, former());
    keepAll();
    const QString deck = await(flashcards().addDeck("Exam", id)).uuid;
    await(flashcards().addCard(deck, LXFlashcardContentRecord::image("book/a.png", "A cell"), {}));

    engine.addTitle(id, updated());
    update();
    expectAllInPlace();
    // The card named a.png, and the picture it showed is now called b.png.
    EXPECT_EQ(await(flashcards().getDeck(deck)).cards.first().front.value, "book/b.png");
    // The first check might still see what the session holds in memory. After the restart the
    // places have to come from the store.
    engine.restart();
    expectAllInPlace();
}

TEST_F(EditionTest, WordsThatAreGoneStayListedAndMayComeBack)
{
    engine.addDownloadedTitle(id, former());
    keepAll();
    // Checks that both highlights are still listed, whether they have a place or not, and counts
    // those that have one.
    const auto anchored = [this] {
        const LXHighlightCollection kept = book()->highlights();
        EXPECT_THAT(kept.tokens(), testing::SizeIs(2));
        return std::ranges::count_if(kept.tokens(), [&](auto token) { return kept.isAnchored(token); });
    };
    // This edition has a chapter before the others and lacks the sentence about the wall, so one
    // highlight loses its words while "cell" in the last chapter keeps them.
    engine.addTitle(id,
                    epubOf({"<p>New.</p>", "<p>A cell is small.</p>",
                            "<p>A cell divides.</p><p>Then each cell grows until it divides again.</p>"}));
    update();
    EXPECT_EQ(anchored(), 1);
    const LXHighlightCollection kept = book()->highlights();
    const LXHighlightToken gone = kept.tokens().first();
    EXPECT_TRUE(kept.isGone(gone));
    // A highlight without its words still needs a place in the list. What came after it was the
    // chapter that begins with "A cell divides.", which is now at index 2, and not the chapter at
    // index 1 that it was in.
    EXPECT_EQ(kept.getBookLocation(gone)->cfi().spineIndex(), 2) << "just before what came after it";

    // Brings the sentence back in a third edition. The lost highlight has to have kept enough to
    // be found again, and the search may end only after the title is opened, hence the wait.
    engine.addTitle(id, updated());
    update();
    book()->markOpened();
    EXPECT_TRUE(waitUntil([&] { return anchored() == 2; }));
}

TEST_F(EditionTest, WhatIsWrittenAroundThemFindsThemWithoutTheFormerEdition)
{
    engine.addDownloadedTitle(id, former());
    keepAll();
    // With the former file gone there is no old title to compare with. Only the text that
    // keepAll() waited for can lead the marks to their places in the new one.
    book()->deleteFromDevice();
    engine.addDownloadedTitle(id, updated());
    expectAllInPlace();

    // Does the same with a file the user brings along. Loading another file of the same name
    // replaces the first, and the marks follow without a download, so the test waits for the first
    // highlight before it checks them all.
    id = engine.sideLoad("cells.epub", former())->id();
    keepAll();
    engine.sideLoad("cells.epub", updated());
    EXPECT_TRUE(waitUntil([this] {
        const LXHighlightCollection kept = book()->highlights();
        return kept.isAnchored(kept.tokens().first());
    }));
    expectAllInPlace();
}

TEST_F(EditionTest, AnUpdateThatIsCutShortLeavesTheFormerEditionAsItWas)
{
    engine.addDownloadedTitle(id, former());
    keepAll();
    engine.addTitle(id, updated());
    const TitleRecord record = dynamic_cast<const LibraryBook&>(*book()).record();
    // The name is made of id, version and hash, and the file lies beside the one in use. The end
    // of the test expects the finished update under this very name.
    const QString arrived =
        QFileInfo(book()->content()->filePath())
            .dir()
            .filePath(QString("%1@%2@%3.epub").arg(id).arg(record.version).arg(record.sha256));
    // The copy is made within the restart: the new file is complete on disk, but the store knows
    // nothing of it. This is the state after a break between the two steps.
    engine.restart([&] { QFile::copy(engine.publisher().catalogFolder() + "/tides.epub", arrived); });

    // The former edition has two chapters and the new one three, so the number tells which of them
    // is open.
    EXPECT_EQ(book()->content()->publication()->sectionCount(), 2);
    expectAllInPlace();
    EXPECT_TRUE(await(book()->versionCheck()));
    // Keeps the highest progress that was reported. It has to reach 1 even though the file has
    // already arrived.
    double fraction = 0;
    await(
        book()->download([&](const ProgressEvent& event) { fraction = std::max(fraction, event.fraction); }));
    EXPECT_EQ(fraction, 1) << "there is nothing left to download";
    expectAllInPlace();
    // Only the new file may be left, so the update also has to remove the former one.
    EXPECT_THAT(QFileInfo(arrived).dir().entryList(QDir::Files),
                testing::ElementsAre(QFileInfo(arrived).fileName()));
}

TEST_F(EditionTest, AnUpdateThatCannotBeStoredLeavesTheFormerEditionAsItWas)
{
    engine.addDownloadedTitle(id, former());
    keepAll();
    engine.addTitle(id, updated());
    Store& store = *engine.session().context().store;
    // The trigger makes SQLite abort any statement that sets places_in, so the update fails when
    // it stores where the marks are now. The trigger is temporary and thus never becomes part of
    // the database file.
    store.read([](sqlite::Database& database) {
        database.execute("CREATE TEMP TRIGGER full BEFORE UPDATE OF places_in ON title_use "
                         "BEGIN SELECT RAISE(ABORT, 'no room'); END");
    });
    EXPECT_THROW(update(), PraxionError);
    // The file and the places have to change together. If the new file stayed while the places did
    // not, each mark would point into the wrong text.
    EXPECT_EQ(book()->content()->publication()->sectionCount(), 2);
    expectAllInPlace();

    // The same update then has to succeed, so the failed one must leave nothing behind that blocks
    // it.
    store.read([](sqlite::Database& database) { database.execute("DROP TRIGGER full"); });
    update();
    expectAllInPlace();
}

TEST_F(EditionTest, AHighlightFromAnEarlierVersionIsLedBackOnceAndANewOneNever)
{
    const QTemporaryDir folder;
    engine.addDownloadedFile(id, writeMixedPage(folder.filePath("linux.pdf")));
    const LXBookTextRange range{{id, bothWords.start}, {id, bothWords.end}};
    const LXHighlightToken old = book()->createHighlight(range, "kernel Linux").value();
    // Turns the only highlight there is into one from the time of file order, with no text around
    // it. The change is made in the store during the restart, so the session reads it as if it had
    // always been so.
    engine.restart([this] {
        sqlite::Database(engine.config().dataFolder + "/store.db")
            .execute("UPDATE highlights SET in_file_order = 1, around = ''");
    });

    const auto title = book()->content()->publication();
    const QString words = static_cast<const formats::Pdf&>(*title).text().textIn(bothWords);
    // The new highlight has the same range as the old one, but its words are what that range says
    // today. Only the flag and the words tell the two apart.
    const LXHighlightToken added = book()->createHighlight(range, words).value();
    book()->markOpened();
    const auto rangeOfOld = [&] { return book()->highlights().getTextRange(old).value(); };
    EXPECT_TRUE(waitUntil([&] { return rangeOfOld() != range; }));
    const LXBookTextRange found = find("Linux kernel");
    // After the second opening the old highlight must be where the first one put it. Converting a
    // range that is already in reading order would move it again.
    engine.restart();
    book()->markOpened();
    EXPECT_EQ(rangeOfOld(), found);
    EXPECT_EQ(book()->highlights().getSelectionText(old), "Linux kernel");
    EXPECT_EQ(book()->highlights().getTextRange(added), range);
}

TEST_F(EditionTest, AHighlightFollowsItsWordsOnceWhenItsTitleIsReadInAnotherWay)
{
    const QTemporaryDir folder;
    engine.addDownloadedFile(id, writePlants(folder.filePath("plants.pdf")));
    // The range covers all three paragraphs, but the words kept with it are only "Stems carry
    // both". That is how a highlight looks whose text was read in another way when it was made.
    const LXBookTextRange all{find("Roots").startLocation, find("down !").endLocation};
    const auto mark = [&] { return book()->createHighlight(all, "Stems carry both").value(); };
    const LXHighlightToken old = mark();
    book()->highlights().setNoteText(old, "How?");
    book()->markOpened();
    // Within this test the name stands for the range of a token, and find() is used for words
    // instead.
    const auto rangeOf = [&](LXHighlightToken token) {
        return book()->highlights().getTextRange(token).value();
    };
    EXPECT_TRUE(waitUntil([&] { return rangeOf(old) == find("Stems carry both"); }));
    EXPECT_EQ(book()->highlights().getNoteText(old), "How?");

    // Made like the first, but after the title has been read anew. It therefore has to keep its
    // wide range, for such a search is done once for a title and not at each opening.
    const LXHighlightToken added = mark();
    engine.restart();
    EXPECT_EQ(rangeOf(old), find("Stems carry both"));
    book()->markOpened();
    // Nothing signals that a change will not come, so the test watches for 300 ms and expects the
    // wait to fail.
    EXPECT_FALSE(waitUntil([&] { return rangeOf(added) != all; }, 300ms));
}

TEST(Anchoring, TheSampleInstructorsNotesAllFindTheirWords)
{
    TestEngine engine({.samples = TestPublisher::Samples::Included});
    const BookPtr book = TestEngine::download(engine.book("living-planet"));
    book->markOpened();
    const LXHighlightCollection notes = book->highlights();
    // Without any notes the loop would check nothing and the test would pass.
    ASSERT_FALSE(notes.tokens().isEmpty());
    for (const LXHighlightToken token : notes.tokens()) {
        // The notes get their places after the title is opened, each at its own time, so each is
        // waited for before its range is read.
        ASSERT_TRUE(waitUntil([&] { return notes.isAnchored(token); }));
        const auto [start, end] = notes.getTextRange(token).value();
        // The brackets have to enclose exactly the words that the note was kept with. A range that
        // is one letter too long or too short would not contain them in this form.
        EXPECT_THAT(marked(*book->content()->publication(), CfiRange{start.cfi(), end.cfi()}).toStdString(),
                    testing::HasSubstr('[' + notes.getSelectionText(token).toStdString() + ']'));
    }
}
