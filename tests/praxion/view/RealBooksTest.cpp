/*
 * Checks the reader against whole EPUB files from the test books folder, with scripts that run
 * inside the page. The parameterised tests place a highlight, from a seeded random selection or
 * from a search hit, and then ask which characters lie under the painted path. Those must be the
 * words that were marked, whatever font, text size or window came after. The scripts are joined as
 * strings, so textWhere has to precede the part that calls it. A separate test opens the files of
 * the hostile folder, where a refusal counts as a good outcome too.
 */
#include "praxion/support/TestEngine.h"
#include "praxion/view/support/TestEpubReader.h"
#include "support/TestEnvironment.h"

#include <QRandomGenerator>
#include <gmock/gmock.h>

namespace {

/// Selects some words of the chapter, as a screen reader would.
constexpr auto selectAtRandom = R"(
    const walker = doc.createTreeWalker(doc.body, NodeFilter.SHOW_TEXT);
    const texts = [];
    while (walker.nextNode()) {
        const node = walker.currentNode;
        if (/\S{3}/.test(node.data) && !node.parentElement.closest("math") && node.parentElement.offsetHeight) texts.push(node);
    }
    if (texts.length === 0) return false;
    const [first, extra, from, to] = [%1 % texts.length, %2 % 3, %3, %4];
    const [start, end] = [texts[first], texts[Math.min(first + extra, texts.length - 1)]];
    const offsets = [from % start.length, 1 + (to % end.length)];
    if (start === end) offsets.sort((a, b) => a - b);
    doc.getSelection().setBaseAndExtent(start, offsets[0], end, offsets[1]);
    return /\S/.test(doc.getSelection().toString());)";

/// The characters that lie under the painted highlight, and those that are selected, apart from formulas.
constexpr auto textWhere = R"(
    const textWhere = (accepts) => {
        const walker = doc.createTreeWalker(doc.body, NodeFilter.SHOW_TEXT), range = doc.createRange();
        let text = "";
        while (walker.nextNode()) {
            const node = walker.currentNode;
            range.selectNodeContents(node);
            if (node.parentElement.closest("math") || !accepts.node(range)) continue;
            for (let i = 0; i < node.length; i++) {
                range.setStart(node, i);
                range.setEnd(node, i + 1);
                if (range.getBoundingClientRect().width > 0 && accepts.character(range)) text += node.data[i];
            }
        }
        return text.replace(/[^\p{L}\p{N}]/gu, "");
    };)";
// Needs textWhere before it in the same script. A character counts only if both its ends lie in
// the selection, so offsets 2 to 5 of a node give the characters 2, 3 and 4.
constexpr auto selectedText = R"(
    const selected = doc.getSelection().getRangeAt(0);
    return textWhere({ node: (r) => selected.intersectsNode(r.startContainer),
        character: (r) => selected.isPointInRange(r.startContainer, r.startOffset) && selected.isPointInRange(r.endContainer, r.endOffset) });)";
// Gives null while no path is painted, which lets a caller poll until there is one. The node test
// first drops text whose box misses the path, so that not every character of a chapter is
// measured. A character then counts if the middle of its last rectangle is in the fill; the origin
// is subtracted because isPointInFill takes the drawing's own coordinates, not those of the
// window.
constexpr auto paintedText = R"(
    const path = doc.documentElement.lastElementChild.shadowRoot.querySelector("path");
    if (!path) return null;
    const origin = path.ownerSVGElement.getBoundingClientRect(), box = path.getBoundingClientRect();
    return textWhere({
        node: (r) => { const b = r.getBoundingClientRect(); return b.bottom > box.top && b.top < box.bottom && b.right > box.left && b.left < box.right; },
        character: (r) => {
            const b = [...r.getClientRects()].at(-1), point = path.ownerSVGElement.createSVGPoint();
            [point.x, point.y] = [b.x + b.width / 2 - origin.x, b.y + b.height / 2 - origin.y];
            return path.isPointInFill(point);
        } });)";

// The first of the pair is the sample's file name without its ending, the second a lower-case word
// to search for in it, which only the search test uses.
struct RealBook : testing::TestWithParam<std::pair<const char*, const char*>>
{
    void SetUp() override
    {
        SKIP_WITHOUT_TEST_BOOKS();
        book =
            engine.addDownloadedFile("real", testBookPath(QString("samples/%1.epub").arg(GetParam().first)));
    }

    TestEngine engine;
    BookPtr book;
};

} // namespace

TEST_P(RealBook, RandomHighlightsLieOnTheSameWordsInAnyLayout)
{
    TestEpubReader reader(book);
    const LXPageLabelCollection labels = *await(book->getPageLabels());
    // The fixed seed makes the draws repeat from run to run, so a failure can be had again with
    // the same number of rounds.
    QRandomGenerator random(7);
    // An unset or unreadable variable counts as 0, so four rounds are the least.
    const int rounds = std::max(4, qEnvironmentVariableIntValue("PELLORA_RANDOM_ROUNDS"));
    // The loop has no step of its own: round goes up where the layout is changed, so a draw that
    // selects nothing is not counted as a round.
    for (int round = 0; round < rounds;) {
        reader.go(*labels.getBookLocation({random.bounded(int(labels.tokens().size()))}));
        // Events of the page turn or of an earlier round must not satisfy the wait for "selected"
        // below.
        reader.heard.events.clear();
        QString script = selectAtRandom;
        // The numbers may exceed the text, as the script reduces them itself: with 70 for both
        // offsets in a single node of 50 characters, the selection runs from 70 % 50 = 20 to 1 +
        // 20 = 21.
        for (const char* blank : {"%1", "%2", "%3", "%4"})
            script.replace(blank, QString::number(random.bounded(100'000)));
        // False means that the chapter has no usable text or that the selection holds only white
        // space, so another page and other numbers are drawn.
        if (!reader.evaluate(script).toBool())
            continue;
        reader.awaitEvent("selected");
        // Read before the highlight and the new layout, as this is the text that the painted path
        // is held against.
        const QString selected = reader.evaluate(QString(textWhere) + selectedText).toString();
        reader.view->highlightSelectedText({});

        reader.view->setTextSize(random.bounded(1, 9));
        // The increment here ends the round and also picks the last argument: 1 in the first
        // round, 0 in the second, and so on.
        reader.view->contentControls()->setAll(LXBookFontEnum(random.bounded(7)), 2, 1,
                                               LXBookContentModeEnum::Day, ++round % 2);
        reader.resizeAndWait(random.bounded(700, 1200), random.bounded(500, 900));
        QVariant painted;
        // The path is painted anew some time after the resize, so the comparison is repeated, and
        // the last value is kept for the message.
        EXPECT_TRUE(waitUntil(
            [&] { return (painted = reader.evaluate(QString(textWhere) + paintedText)) == selected; }, 20s))
            << selected.toStdString() << "\nbecame " << painted.toString().toStdString();
        // The script measures the first path it finds, so a highlight left over from this round
        // would disturb the next.
        book->highlights().remove(*reader.heard.highlight);
    }
}

TEST_P(RealBook, ASearchHitLandsOnItsWord)
{
    const QString word = GetParam().second;
    const LXBookTextCollection hits = *await(book->search(word, LXSearchOptionEnum::Content))->getTextHits();
    ASSERT_FALSE(hits.isEmpty());

    TestEpubReader reader(book);
    // The two ends of the list are enough to try a near and a far place; with a single hit the
    // same one is tried twice.
    for (const LXBookTextToken hit : {hits.tokens().first(), hits.tokens().last()}) {
        const auto token = book->createHighlight(*hits.getTextRange(hit), word);
        reader.go(*hits.getBookLocation(hit));
        // The tint has to begin above the lower edge of the view, which shows that going to the
        // hit brought it onto the screen.
        EXPECT_LT(reader.awaitColor(reader.tintOf(*token)).top(), reader.view->height());
        // Lower case on this side lets a hit such as "Semantics" at the start of a sentence match
        // the word.
        EXPECT_EQ(reader.evaluate(QString(textWhere) + paintedText).toString().toLower(), word);
        book->highlights().remove(*token);
    }
}

// GoogleTest takes only letters, digits and underscores in these names, so "moby-dick" becomes
// "moby_dick".
INSTANTIATE_TEST_SUITE_P(
    Samples, RealBook,
    testing::Values(std::pair("moby-dick", "harpooneers"), std::pair("accessible_epub_3", "semantics"),
                    std::pair("wasteland-woff-obf", "phlebas"), std::pair("linear-algebra", "archetypes"),
                    std::pair("regime-anticancer-arabic", "الخلايا")),
    [](const auto& info) { return QString(info.param.first).replace('-', '_').toStdString(); });

TEST(HostileBooks, AreShownHarmlesslyOrRefused)
{
    SKIP_WITHOUT_TEST_BOOKS();
    TestEngine engine;
    for (const QFileInfo& file : QDir(testBookPath("hostile")).entryInfoList({"*.epub"})) {
        SCOPED_TRACE(file.fileName().toStdString());
        const BookPtr book = engine.addTitleFile(file.baseName(), file.filePath());
        // No book means that the file was refused. The title is withdrawn and the loop goes on to
        // the next file.
        if (!book) {
            engine.withdrawTitle(file.baseName());
            continue;
        }
        TestEpubReader reader(TestEngine::download(book));
        reader.awaitColor(QColor("#1c1c1e"));
        EXPECT_THAT(reader.text().toStdString(), testing::StartsWith("Harmless text."));
        // Pages are turned to the end before the last check, so that later chapters have been
        // loaded as well.
        while (reader.view->hasNextPage())
            reader.nextPage();
        EXPECT_FALSE(reader.text().contains(QRegularExpression("SCRIPT RAN|root:")));
    }
}
