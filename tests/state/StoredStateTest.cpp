/*
 * Checks that what the state classes store can be read back through another object, and that ids
 * and names keep stored values apart. The fixture puts an in-memory tree behind the storage
 * client's find and getOrCreateChild, anew for each test. The tests then write through one object
 * and read through a second one.
 */
#include "clients/MockBook.h"
#include "clients/StorageClients.h"
#include "state/BookHistory.h"
#include "state/BookState.h"
#include "state/BookViewModel.h"
#include "state/UserState.h"

using testing::ElementsAre;

class StoredStateTest : public testing::Test
{
protected:
    StoredStateTest()
    {
        // The lambdas copy this handle and outlive the constructor, so both copies must lead to
        // one tree for find to see what getOrCreateChild made.
        const auto children = StorageEntity::inMemory();
        store->find = [=](const QString& path) { return children.find(path); };
        store->getOrCreateChild = [=](const QString& name) { return children.getOrCreateChild(name); };
    }

    static BookViewModelPtr title(const QString& id, std::optional<QDateTime> expiration = {})
    {
        const auto metadata =
            std::make_shared<LXBookMetadata>(LXBookMetadata::Fields{.id = id, .expiration = expiration});
        return std::make_shared<BookViewModel>(std::make_shared<MockBook>(metadata));
    }

    DependencyOverride<AnonymousUserStorageEntityClient> store{AnonymousUserStorageEntityClient::testValue()};
};

TEST_F(StoredStateTest, EachTitleKeepsItsOwnLayout)
{
    for (const QString id : {"a", ""}) {
        BookState state(id);
        state.setOpenPanel(TrailingPanelType::workbook);
        state.setTocWidth(300);
        state.setShowTOCOnOpen(false);
    }
    // The object that wrote these values is gone by now, so they can only come from storage.
    const BookState kept("a");
    EXPECT_EQ(kept.getOpenPanel(), TrailingPanelType::workbook);
    EXPECT_EQ(kept.tocWidth(), 300);
    // Setting tocWidth to 300 must not touch the panel width, which still has its starting value.
    EXPECT_EQ(kept.panelWidth(), 434);
    EXPECT_FALSE(kept.showTOCOnOpen());

    for (const BookState& fresh : {BookState("b"), BookState()}) {
        EXPECT_EQ(fresh.getOpenPanel(), TrailingPanelType::none);
        EXPECT_EQ(fresh.tocWidth(), 434);
        EXPECT_TRUE(fresh.showTOCOnOpen());
        EXPECT_EQ(fresh.isFitWidth(), std::nullopt);
    }
}

TEST_F(StoredStateTest, NeitherThePracticePanelNorAnUnknownOneReopens)
{
    BookState state("a");
    state.setOpenPanel(TrailingPanelType::mentiva);
    EXPECT_EQ(state.getOpenPanel(), TrailingPanelType::none);
    // Goes past the setter to store a number that the getter has to map to none. The entity must
    // exist by now, since its value is taken unchecked.
    store->find("BookStateEntity_a").value().setInt(7, "OpenPanelKey");
    EXPECT_EQ(state.getOpenPanel(), TrailingPanelType::none);
}

TEST_F(StoredStateTest, AScaleAndAFitReplaceEachOther)
{
    BookState state("a");
    state.setBookScale(1.5);
    state.setFitWidth();
    EXPECT_EQ(state.getBookScale(), std::nullopt);
    EXPECT_EQ(state.isFitWidth(), true);

    state.setBookScale(2);
    // An empty scale changes nothing: the 2 stays, and so does the false that it gave to
    // isFitWidth.
    state.setBookScale(std::nullopt);
    EXPECT_EQ(state.getBookScale(), 2);
    EXPECT_EQ(state.isFitWidth(), false);
}

TEST_F(StoredStateTest, ALaterUserStateSeesWhatAnEarlierOneStored)
{
    UserState earlier;
    earlier.hasUserSeen11_0_LibraryOnBoarding.set(true);
    earlier.setLastCheckForUpdatedBook("a");
    // Still true although this object has stored something; only one made afterwards reads false.
    EXPECT_TRUE(earlier.firstTimeUser);

    const UserState later;
    EXPECT_FALSE(later.firstTimeUser);
    EXPECT_TRUE(later.hasUserSeen11_0_LibraryOnBoarding.value());
    EXPECT_FALSE(later.hasUserSeen11_0_HomeOnBoarding.value());
    // UserState wrote this time but BookState reads it. The 600 seconds allow for a slow run.
    EXPECT_NEAR(BookState("a").lastCheckForUpdatedBook(), QDateTime::currentSecsSinceEpoch(), 600);
    EXPECT_EQ(BookState("b").lastCheckForUpdatedBook(), 0);
}

TEST_F(StoredStateTest, OnlyARenewedTitleGetsItsExpiryNoticeAgain)
{
    const auto renewed = title("renewed"), unseen = title("unseen");
    const auto expired = title("expired", QDateTime::fromSecsSinceEpoch(0));
    UserState state;
    state.setSeenExpiredPopup("renewed");
    state.setSeenExpiredPopup("expired");

    // Expiry decides: "renewed" has no end date and loses its flag, "expired" ended in 1970 and
    // keeps it, and "unseen" has no flag to lose.
    state.resetExpiredPopupFlags({renewed, expired, unseen});
    EXPECT_FALSE(state.hasSeenExpiredPopup("renewed"));
    EXPECT_TRUE(state.hasSeenExpiredPopup("expired"));
}

TEST_F(StoredStateTest, AHistoryKeepsItsOrderAndSkipsTitlesThatLeft)
{
    BookHistory written("Recent");
    // Books are appended and a repeated one keeps its place, which gives c, gone, a, b. Removing
    // and adding "a" moves it to the end: c, gone, b, a. Without a model for "gone", c, b, a
    // remain.
    for (const char* id : {"c", "gone", "a", "b", "c"})
        written.addBook(id);
    written.removeBook("a");
    written.addBook("a");
    written.setFocusedItemISBN("b");

    const auto a = title("a"), b = title("b"), c = title("c");
    BookHistory read("Recent");
    read.books = {a, b, c};
    EXPECT_THAT(read.getBooks(), ElementsAre(c, b, a));
    EXPECT_EQ(read.focusedItemISBN(), "b");

    // The reader was made before this call and must still notice it.
    written.clear();
    EXPECT_TRUE(read.getBooks().isEmpty());
    EXPECT_EQ(read.focusedItemISBN(), "");
}
