/*
 * Checks how places, page labels and slider positions from 0 to 1 are turned into one another, and
 * how the reader moves by them. The first tests need no title and work on stops and labels alone;
 * the others open one and compare the navigation's published values with the view's location.
 * Moves end some time after the call, so they go through OpenTitle, which waits for the arrival.
 * Calls that should lead nowhere go straight to the navigation, since waiting for them would
 * throw.
 */
#include "core/support/AnalyticsRecorder.h"
#include "features/reader/model/support/OpenTitle.h"
#include "praxion/support/TestEngine.h"

#include <gtest/gtest.h>

namespace {

// The path inside the section is fixed, so places differ only by section and by offset within it.
LXBookLocation placeIn(int section, int offset = 0)
{
    const formats::Cfi start(section, {4, 2, 1});
    return {"book", start.advancedBy(offset)};
}

TEST(ScrubberStopsTest, TurnsPlacesIntoPositions)
{
    const ScrubberStops stops({{"A", "1", placeIn(1)}, {"A", "2", placeIn(2)}, {"B", "3", placeIn(3)}});
    const auto positionOf = [](const ScrubberStops& stops, const LXBookLocation& place) {
        return stops.positionOf(stops.indexHolding(place));
    };
    // A place before the first stop still gets a position, the start of the slider.
    EXPECT_EQ(positionOf(stops, placeIn(0)), 0);
    EXPECT_EQ(positionOf(stops, placeIn(1)), 0);
    EXPECT_EQ(positionOf(stops, placeIn(1, 9)), 0); // still in the first
    // Three stops have the indexes 0 to 2, and the position is the index divided by the last one:
    // 1 / 2 = 0.5.
    EXPECT_EQ(positionOf(stops, placeIn(2)), 0.5);
    EXPECT_EQ(positionOf(stops, placeIn(3, 9)), 1);

    // With a single stop the last index is 0, so dividing by it has to be avoided; the position is
    // 0.
    EXPECT_EQ(positionOf(ScrubberStops({{"A", "1", placeIn(1)}}), placeIn(2)), 0);
    EXPECT_EQ(positionOf(ScrubberStops(), placeIn(2)), 0);
    EXPECT_FALSE(ScrubberStops().at(0.5));
    // NaN compares false with everything, so a plain range check could let it through to an index.
    EXPECT_FALSE(stops.at(NAN));
}

TEST(ScrubberStopsTest, EveryStopOfALongTitleIsFoundAtItsOwnPosition)
{
    QList<ScrubberStop> pages;
    for (int page = 0; page < 5000; ++page)
        pages.append({{}, QString::number(page), placeIn(page)});
    const ScrubberStops stops(pages);
    // A position such as 1 / 4999 has no exact binary form. Going back to an index must round to
    // the nearest stop, as cutting off the fraction could give the page before.
    for (int page = 0; page < stops.count(); ++page)
        ASSERT_EQ(stops.at(stops.positionOf(page))->pageLabel, QString::number(page));
}

TEST(PageNumberTest, IsOnlyDigitsAfterAnOptionalSign)
{
    EXPECT_EQ(pageNumber("+12"), 12);
    EXPECT_EQ(pageNumber("-3"), -3);
    EXPECT_EQ(pageNumber("007"), 7);
    // The last label has only digits but exceeds 64 bits, and it must give no number instead of a
    // wrapped one.
    for (const char* label : {"", " 12", "12 ", "xii", "A-1", "1.5", "1,000", "0x10", "99999999999999999999"})
        EXPECT_EQ(pageNumber(label), std::nullopt) << label;
}

TEST(PageLabelTest, AnyKeyboardsDigitsAndEitherCaseFindAPageButTheTitlesOwnComeFirst)
{
    const QStringList labels{"iv", "7", "۸", "8", "९", "3a", "Plate 1", "IV"};
    // An exact match wins: "8" finds index 3 although the Persian eight stands before it, and "IV"
    // finds 7 although "iv" comes first. Otherwise digits match by value, including one that takes
    // two UTF-16 units, and letters match in either case, where the first hit counts. The single
    // character "Ⅳ" is not a digit and finds nothing.
    const std::pair<const char*, int> cases[] = {{"۷", 1},       {"７", 1}, {"𑄽", 1},  {"8", 3},  {"۸", 2},
                                                 {"9", 4},       {"٩", 4},  {"۶", -1}, {"Ⅳ", -1}, {"3A", 5},
                                                 {"plate 1", 6}, {"IV", 7}, {"Iv", 0}};
    for (const auto& [typed, index] : cases)
        EXPECT_EQ(indexOfPage(labels, typed), index) << typed;
}

class ReaderNavigationTest : public testing::Test
{
protected:
    TestEngine engine;
    AnalyticsRecorder analytics;
};

TEST_F(ReaderNavigationTest, GoesOnlyToAPageThatHasTheLabel)
{
    OpenTitle title(engine.addDownloadedTitle("tides", tallPagedTitle()));
    ReaderNavigation& navigation = title.model.navigation;
    QStringList errors;
    navigation.errorMessages.subscribe(&title, [&](const QString& error) { errors << error; });
    title.showFirstPage();

    title.goToPage("3");
    // The second part is 5 because the numbered pages run from 1 to 5; the appendix's labels do
    // not count. Page ii is not a number and has no such part.
    EXPECT_EQ(navigation.currentPageLabelString.value(), (ReaderNavigation::CurrentPageLabel{"3", "5"}));
    // The slider's stops are the 9 pages without the section inside page 2. Page 3 has index 4,
    // and 4 / 8 = 0.5.
    EXPECT_EQ(navigation.scrubberValue.value(), 0.5);
    EXPECT_EQ(navigation.scrubberAccessibilityValue.value(), "Neap Tides, 3");
    title.goToPage("ii");
    EXPECT_EQ(navigation.currentPageLabelString.value(), (ReaderNavigation::CurrentPageLabel{"ii", {}}));

    // "II" finds page ii, and an empty label is ignored without a message. The space in " 3" is
    // not trimmed, so that label is not found and shows up in the message.
    for (const char* label : {"II", "vi", " 3", ""})
        navigation.goToPage(label);
    EXPECT_EQ(errors, (QStringList{"Page vi doesn't exist in this title, please try another page.",
                                   "Page  3 doesn't exist in this title, please try another page."}));
    EXPECT_EQ(navigation.navigationDestination(), title.view.currentLocation());
}

TEST_F(ReaderNavigationTest, ATitleWithoutLabelsNamesItsChaptersAndHasNoPagesToGoTo)
{
    OpenTitle title(engine.addDownloadedTitle("essays", unlabelledTitle()));
    ReaderNavigation& navigation = title.model.navigation;
    // An error message of any kind fails this test, so asking for page 2 has to be ignored
    // silently.
    navigation.errorMessages.subscribe(&title, [] { ADD_FAILURE(); });
    title.showFirstPage();

    navigation.goToPage("2");
    EXPECT_EQ(navigation.navigationDestination(), title.view.currentLocation());

    // Scrubbing only previews the chapter in the toast. Releasing moves the reader and clears the
    // toast.
    navigation.scrub(1);
    EXPECT_EQ(navigation.scrubbingToastText.value()->chapterTitle, "Three");
    title.move([&] { navigation.releaseScrubber(1); });
    EXPECT_FALSE(navigation.scrubbingToastText.value());
    EXPECT_EQ(navigation.scrubberAccessibilityValue.value(), "Three");
    EXPECT_TRUE(analytics.sent(AnalyticsEvent::scrubber_change).isEmpty());
}

TEST_F(ReaderNavigationTest, TheSliderCoversTheWholeTitleWhateverItsContentsAndLabelsLeaveOut)
{
    // The contents name the first and third chapters under a single root and leave out the second.
    const QByteArray oneRoot = R"(<nav><ol><li><a href="c1.xhtml">Essays</a>
        <ol><li><a href="c3.xhtml">Three</a></li></ol></li></ol></nav>)";
    // The first title has no labels at all; the second has none in its first chapter. Both still
    // need three stops, at 0, 0.5 and 1.
    const EpubBuilder titles[] = {unlabelledTitle().file("book/nav.xhtml", oneRoot),
                                  EpubBuilder("Essays")
                                      .chapter("One", "Unlabelled")
                                      .chapter("Two", EpubBuilder::pageBreak("1"))
                                      .chapter("Three", EpubBuilder::pageBreak("2"))};
    for (int index = 0; index < 2; ++index) {
        OpenTitle title(engine.addDownloadedTitle(QString::number(index), titles[index]));
        title.showFirstPage();
        // Starts at the far end because the reader is already in section 0; this way each release
        // goes to another section.
        for (const int section : {2, 1, 0}) {
            title.move([&] { title.model.navigation.releaseScrubber(float(section) / 2); });
            EXPECT_EQ(title.view.currentLocation().cfi().spineIndex(), section);
            EXPECT_EQ(title.model.navigation.scrubberValue.value(), float(section) / 2);
        }
    }
}

TEST_F(ReaderNavigationTest, AMoveThatIsRefusedLeavesTheSliderWhereItWas)
{
    OpenTitle title(engine.addDownloadedTitle("tides", tallPagedTitle()));
    title.showFirstPage();
    title.view.bookHasExpired();

    // Called directly, since no arrival will follow. The slider has to go back to 0 and not stay
    // at the released position.
    title.model.navigation.releaseScrubber(1);
    EXPECT_EQ(title.model.navigation.scrubberValue.value(), 0);
}

TEST_F(ReaderNavigationTest, ClosingWhileEverythingLoadsIsSafe)
{
    const BookPtr book = engine.addDownloadedTitle("tides");
    const auto view = await(ViewerBookViewController::create(book));
    // The model is destroyed right after it was made, while its loads may still be running, but
    // the view lives on. The view then has to show a page without a model, and no late result may
    // reach the destroyed one.
    std::make_unique<ReaderViewModel>(std::make_shared<BookViewModel>(book), *view).reset();

    view->show();
    EXPECT_TRUE(waitUntil([&] { return !view->currentLocation().isEmpty(); }));
}

} // namespace
