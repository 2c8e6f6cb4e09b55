/*
 * Checks how a reader's format choices are applied, published, stored for one title and account,
 * reset and reported. Each test opens a title in an OpenTitle, changes the settings of its model,
 * and reads the outcome back from the view, the published values, the storage entities or the
 * recorded analytics. Opening the same title a second time separates what was stored from what was
 * only held in memory, so the inner blocks that close the first OpenTitle are part of those tests.
 */
#include "clients/StorageClients.h"
#include "core/support/AnalyticsRecorder.h"
#include "features/reader/model/support/OpenTitle.h"
#include "platform/Dependencies.h"
#include "praxion/support/TestEngine.h"

#include <gtest/gtest.h>

namespace {

using Mode = LXBookContentModeEnum;

class ContentSettingsTest : public testing::Test
{
protected:
    // Creates the entity if it is not there yet, so a test can plant stored values before a title
    // has been opened.
    static StorageEntity entity(const QString& name)
    {
        return dependency<LexoraUserStorageEntityClient>().getOrCreateChild(name).value();
    }

    // The six values that formatOf reads all differ from publishersFormat, so a choice that gets
    // lost shows up in the comparison.
    static void chooseEverything(ContentSettings& settings)
    {
        settings.setTextSize(7);
        // The argument is an index into the offered fonts; 6 comes back as OpenDyslexic in the
        // restart test.
        settings.selectFont(6);
        settings.applyContentMode(Mode::Sepia);
        settings.applyMargin(2.5);
        settings.applyLineHeight(1.5);
        settings.setPaginated(true);
        settings.applyFastHighlighting(true);
    }

    // Reads from the view and not from the settings, so a comparison proves that a choice got as
    // far as the view. Fast highlighting is left out because a reset keeps it; tests check it on
    // its own.
    static auto formatOf(const OpenTitle& title)
    {
        const LXBookContentControls& controls = *title.view.contentControls();
        return std::tuple(title.view.textSize(), controls.getFont(), controls.getMode(),
                          controls.getPageMargin(), controls.getLineHeight(), controls.isViewPaginated());
    }

    // The order has to match the tuple built by formatOf.
    static constexpr std::tuple publishersFormat{4, LXBookFontEnum::Default, Mode::Day, 1.0F, 1.0F, false};

    // Members are destroyed in reverse order, so the engine outlives the recorder, and both
    // outlive the titles that a test body opens.
    TestEngine engine;
    AnalyticsRecorder analytics;
};

TEST_F(ContentSettingsTest, ChoicesSurviveARestartForThatTitleAndAccountOnly)
{
    // The temporary OpenTitle lives until the end of this statement, so the title is closed before
    // the engine restarts. Going through the pointer also yields an lvalue, which the non-const
    // reference parameter needs.
    chooseEverything(std::make_unique<OpenTitle>(engine.addDownloadedTitle("tides"))->model.settings);
    engine.restart();

    {
        const OpenTitle title(engine.book("tides"));
        EXPECT_EQ(formatOf(title),
                  std::tuple(7, LXBookFontEnum::OpenDyslexic, Mode::Sepia, 2.5F, 1.5F, true));
        EXPECT_TRUE(title.view.fastHighlightMode());
        EXPECT_EQ(title.model.settings.contentMode.value(), Mode::Sepia);
        // The key is a fixed prefix followed by the title's id, here "tides", which keeps titles
        // apart within one entity.
        EXPECT_EQ(entity("ContentTextSizeEntity").getInt("BookContentTextSizetides"), 7);
    }
    EXPECT_EQ(formatOf(OpenTitle(engine.addDownloadedTitle("other"))), publishersFormat);

    // The second account gets its own book object for the same id and downloads it, so only the
    // account differs from the title that was changed above.
    engine.signOut();
    engine.signIn("grace@example.org");
    EXPECT_EQ(formatOf(OpenTitle(TestEngine::download(engine.book("tides")))), publishersFormat);
}

TEST_F(ContentSettingsTest, ResetReturnsToThePublishersFormatButKeepsFastHighlighting)
{
    const BookPtr book = engine.addDownloadedTitle("tides");
    {
        OpenTitle title(book);
        ContentSettings& settings = title.model.settings;
        chooseEverything(settings);
        settings.resetToPublisherFormat();
        EXPECT_EQ(formatOf(title), publishersFormat);
        EXPECT_EQ(settings.publishedTextSize.value(), 4);
        EXPECT_FALSE(settings.isPaginated.value());
        // One reset counts as one event, although it changes several settings.
        EXPECT_EQ(analytics.sent(AnalyticsEvent::CC_Reset).size(), 1);
    }
    OpenTitle reopened(book);
    EXPECT_EQ(formatOf(reopened), publishersFormat);
    EXPECT_TRUE(reopened.view.fastHighlightMode());
}

TEST_F(ContentSettingsTest, ATitleThatAsksForPagesHasThemUnlessTheReaderScrolls)
{
    // The metadata makes pages this title's own default, where publishersFormat has false.
    const BookPtr book = engine.addDownloadedTitle(
        "tides", EpubBuilder::textbook().metadata(R"(<meta property="rendition:flow">paginated</meta>)"));
    {
        OpenTitle title(book);
        EXPECT_TRUE(title.model.settings.isPaginated.value());
        // Scrolling has to be stored as a choice of its own. If false were treated as unset, the
        // reopened title would fall back to the pages its metadata asks for. The reset below then
        // has to drop that choice, not store another false.
        title.model.settings.setPaginated(false);
    }
    OpenTitle reopened(book);
    EXPECT_FALSE(reopened.model.settings.isPaginated.value());
    reopened.model.settings.resetToPublisherFormat();
    EXPECT_TRUE(reopened.model.settings.isPaginated.value());
}

TEST_F(ContentSettingsTest, OnlyRealChangesAreReported)
{
    OpenTitle title(engine.addDownloadedTitle("tides"));
    ContentSettings& settings = title.model.settings;
    int changes = 0;
    settings.contentControlsChanged.subscribe(&title, [&] { ++changes; });

    // Only the first call counts: the second repeats the same margin, and the font indexes 7 and
    // -1 select nothing, so the total stays at 1.
    settings.applyMargin(5);
    settings.applyMargin(5);
    settings.selectFont(7);
    settings.selectFont(-1);
    EXPECT_EQ(changes, 1);

    // The same margin must take effect again after a reset. A comparison with a remembered 5 that
    // the reset did not clear would swallow this call.
    settings.resetToPublisherFormat();
    settings.applyMargin(5);
    EXPECT_EQ(title.view.contentControls()->getPageMargin(), 5);

    // The reset left the size at 4. Going to 11 is an increase, 12 adds no second one, 3 is a
    // decrease and the repeated 3 is no change, so each event is sent once.
    for (const int size : {11, 12, 3, 3})
        settings.setTextSize(size);
    const QList<QVariantMap> once{{{"lxbid", "tides"}}};
    EXPECT_EQ(analytics.sent(AnalyticsEvent::font_increase), once);
    EXPECT_EQ(analytics.sent(AnalyticsEvent::font_decrease), once);
}

TEST_F(ContentSettingsTest, StoredValuesThatAreNotOfferedCountAsUnset)
{
    // Planted before the title opens, with the value first and the key second. None of the five
    // values may reach the view.
    entity("ContentLineHeightEntity").setFloat(1.25, "BookContentLineHeighttides");
    entity("ContentMarginEntity").setFloat(3, "BookContentMargintides");
    entity("ContentTextSizeEntity").setInt(0, "BookContentTextSizetides");
    entity("ContentFontNameEntity").setInt(9, "BookContentFonttides");
    entity("ContentModeEntity").setInt(4, "BookContentModetides");

    const OpenTitle title(engine.addDownloadedTitle("tides"));
    EXPECT_EQ(formatOf(title), publishersFormat);
    // The stored 1.25 is reported as no choice at all; it is not rounded to a neighbouring line
    // height.
    EXPECT_EQ(title.model.settings.savedLineHeight(), std::nullopt);
}

TEST_F(ContentSettingsTest, FacingPagesAndContinuousScrollingExcludeEachOtherAlsoInTheStore)
{
    const BookPtr book = engine.addDownloadedPdf("notes");
    {
        OpenTitle title(book);
        title.model.settings.setFacingPages(true);
        // Turning on continuous scrolling also has to switch facing pages off, in the published
        // value and in the store. Otherwise both would be on when the title is next opened.
        title.model.settings.applyContinuousScrolling(true);
        EXPECT_FALSE(title.model.settings.publishedPrefersFacingPages.value());
        EXPECT_FALSE(entity("FacingPagesEntity").getBool("BookFacingPagesnotes"));
        EXPECT_EQ(analytics.sent(AnalyticsEvent::cscroll_on).size(), 1);
    }
    {
        OpenTitle title(book);
        EXPECT_TRUE(title.view.continuousScroll());
        title.model.settings.setFacingPages(true);
        EXPECT_FALSE(title.model.settings.continuousScrollingIsOn.value());
    }
    OpenTitle title(book);
    title.model.settings.resetToPublisherFormat();
    EXPECT_TRUE(title.view.preferFacingPages());
    EXPECT_FALSE(title.view.continuousScroll());
}

TEST_F(ContentSettingsTest, ZoomIsPublishedWhereverItWasChanged)
{
    OpenTitle title(engine.addDownloadedPdf("notes"));
    title.showFirstPage();
    ContentSettings& settings = title.model.settings;

    settings.fitToWidth();
    EXPECT_TRUE(settings.publishedFitToWidth.value());
    EXPECT_FALSE(settings.publishedFitToHeight.value());

    // This change starts in the view, not in the settings, and may be published later, hence the
    // wait. A scale set this way also ends fitting to the width.
    title.view.setScale(2.5);
    ASSERT_TRUE(waitUntil([&] { return settings.publishedScale.value() == 2.5; }));
    EXPECT_FALSE(settings.publishedFitToWidth.value());
}

TEST_F(ContentSettingsTest, ThePlaceholderTakesThePageColourOfAReflowableTitleOnly)
{
    const auto placeholderInSepia = [](const BookPtr& book) {
        OpenTitle title(book);
        title.model.settings.applyContentMode(Mode::Sepia);
        return static_cast<LXBookReaderDelegate&>(title.model.bookReaderDelegate)
            .placeholderBackgroundColor();
    };
    // QColor takes the number as red e7, green dc and blue d1, fully opaque. The PDF below stays
    // white although the same mode was applied.
    EXPECT_EQ(placeholderInSepia(engine.addDownloadedTitle("tides")), QColor(0xe7dcd1));
    EXPECT_EQ(placeholderInSepia(engine.addDownloadedPdf("notes")), QColor(Qt::white));
}

} // namespace
