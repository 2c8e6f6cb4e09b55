/*
 * Works the search box by keys, clicks, pointer and time, and checks what it asks for and when its
 * list is open. The box finds nothing itself: it sends typeAheadWanted and searchWanted, which the
 * fixture collects in `asked` and `searches`, and a test plays the other side by calling answer(),
 * in time or too late. The clock is moved by hand, so whatever the box puts off happens at a known
 * step.
 */
#include "features/study/searchresults/SearchBoxViewController.h"
#include "support/ManualScheduler.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/Driving.h"
#include "ui/text/FocusEventSearchField.h"

#include <QBoxLayout>
#include <QTest>
#include <gtest/gtest.h>

namespace {

using enum PreferedSearchResults;
using Box = SearchBoxViewController;

class SearchBoxTest : public testing::Test
{
protected:
    SearchBoxTest()
    {
        auto* column = new QVBoxLayout(&page);
        // The layout makes both widgets children of the page, which deletes them with itself.
        column->addWidget(box);
        column->addStretch();
        column->addWidget(elsewhere);
        page.resize(400, 500);
        showAndActivate(page);
        // Each test starts with the focus outside the box, so that entering it is a change.
        elsewhere->setFocus();

        QObject::connect(box, &Box::searchWanted, [this](const QString& term, PreferedSearchResults kind) {
            searches.append({term, kind});
        });
        QObject::connect(box, &Box::typeAheadWanted, [this](const QString& term) { asked << term; });
    }

    void type(const QString& text)
    {
        box->setFocus();
        QTest::keyClicks(box->searchField, text);
    }

    void answer(const QString& names)
    {
        // Names are parted at spaces, so each has to be a single word.
        QList<TypeAheadResults> items;
        for (const QString& name : names.split(' '))
            items.append({name, {}, {}});
        box->showTypeAheadResults(items);
    }

    ManualScheduler clock;
    AnnouncementRecorder heard;
    QList<std::pair<QString, PreferedSearchResults>> searches;
    QStringList asked;
    QWidget page;
    // %1 is replaced by what is typed. The second row goes by its second text, "Text with ti" for
    // "ti", and carries its own preference; the first gives none, and its searches arrive as
    // `title`.
    Box* box =
        new Box({.name = "Find",
                 .placeholder = "Find",
                 .showAllRows = {{"%1 in titles"}, {"%1 in books", "Text with %1", content}},
                 .makeTypeAheadRow = [](const auto& item) { return new BasicButton(item.topLine.text()); }},
                page);
    BasicButton* elsewhere = new BasicButton("Elsewhere");
};

TEST_F(SearchBoxTest, SuggestsFromTheSecondCharacterAndIsWorkedByArrows)
{
    QString picked;
    QObject::connect(box, &Box::typeAheadPicked,
                     [&](const TypeAheadResults& item) { picked = item.topLine.text(); });
    type("ti");
    // Two keys were typed, but "t" alone asked for nothing.
    EXPECT_EQ(asked, QStringList{"ti"});
    // Six answers for five places: "f" is left out, and the announcement counts what is shown.
    answer("a b c d e f");
    EXPECT_EQ(heard.last(), "Showing 5 type ahead results");
    EXPECT_FALSE(isShowing("f"));

    // The rows that show all results stand before the suggestions, so the fourth step down is on
    // "b".
    for (const char* name : {"ti in titles", "Text with ti", "a", "b"}) {
        pressKey(Qt::Key_Down);
        EXPECT_EQ(focusedName(), name);
    }
    answer("x y"); // too late to change what is about to be pressed
    pressKey(Qt::Key_Return);
    EXPECT_EQ(picked, "b");
    // A pick closes the list and gives the focus back to the field, without asking for a search as
    // well.
    EXPECT_EQ(focusedName(), "Find");
    EXPECT_FALSE(isShowing("b"));
    EXPECT_TRUE(searches.isEmpty());
}

TEST_F(SearchBoxTest, EachWayToSearchSaysWhichResultsItPrefers)
{
    // Qt takes a single & in a button's text for a shortcut mark, so this name shows whether it
    // comes through whole.
    box->setRecentSearches({"moon & sun"});
    // Blanks are no search: nothing of them appears in `searches` below.
    type("  ");
    pressKey(Qt::Key_Return);
    pressKey(Qt::Key_Escape);
    clock.advance(1s);

    type("ebb");
    pressKey(Qt::Key_Return);
    clock.advance(1s);
    // The field still holds "ebb" after its search, so one letter makes it "ebbs".
    type("s");
    answer("a");
    click("ebbs in titles");
    clock.advance(1s);

    click("Clear search");
    pressKey(Qt::Key_Down);
    click("Search for moon & sun");
    EXPECT_EQ(box->searchField->text(), "moon & sun");
    EXPECT_EQ(searches,
              (decltype(searches){{"ebb", contentIfAny}, {"ebbs", title}, {"moon & sun", content}}));
}

TEST_F(SearchBoxTest, ALateAnswerOpensNothingAfterASearchOrACancel)
{
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Escape}) {
        type("ebb");
        pressKey(key);
        // Waits before answering, so that the list stays shut even after any delay of the box has
        // run out.
        clock.advance(2s);
        answer("a");
        EXPECT_FALSE(isShowing("a"));
    }
}

TEST_F(SearchBoxTest, TheListGoesWithEscapeThePointerAndTheFocus)
{
    box->setRecentSearches({"ebb"});
    box->setFocus();
    pressKey(Qt::Key_Tab);
    EXPECT_EQ(focusedName(), "Search for ebb");
    pressKey(Qt::Key_Escape);
    EXPECT_EQ(focusedName(), "Find");
    EXPECT_FALSE(isShowing("Recent Searches"));

    type("ebbs");
    answer("a");
    // The first Escape closes the suggestions and keeps the text; the second, with no list open,
    // empties the field.
    pressKey(Qt::Key_Escape);
    answer("b"); // a late one
    EXPECT_FALSE(isShowing("b"));
    EXPECT_EQ(box->searchField->text(), "ebbs");
    pressKey(Qt::Key_Escape);
    EXPECT_EQ(box->searchField->text(), "");
    clock.advance(1s);

    hover(box->searchField);
    EXPECT_TRUE(isShowing("Recent Searches"));
    hover(box->searchField, false);
    // Leaving with the pointer closes the list by a timer, not at once.
    clock.advance(1ms);
    EXPECT_FALSE(isShowing("Recent Searches"));

    // Emptying the field by hand brings the recent searches back without the pointer.
    type("e");
    pressKey(Qt::Key_Backspace);
    EXPECT_TRUE(isShowing("Recent Searches"));
    // The click goes to the window, not to a widget, and hits the margin, so the list cannot rely
    // on a change of focus to close.
    QTest::mouseClick(page.windowHandle(), Qt::LeftButton, {}, page.rect().bottomLeft());
    clock.advance(1ms);
    EXPECT_FALSE(isShowing("Recent Searches")) << "an empty place takes no focus";

    pressKey(Qt::Key_Down);
    pressKey(Qt::Key_Tab);
    EXPECT_EQ(focusedName(), "Elsewhere");
    EXPECT_FALSE(isShowing("Recent Searches"));
}

} // namespace
