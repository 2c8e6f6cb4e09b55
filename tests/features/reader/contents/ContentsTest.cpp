/*
 * Checks the contents panel of the reader: the entries it lists, the one it marks, and how it
 * responds to picks, keys, scrolling and resizing. It also follows the way from there to the
 * citation and link sheets. In ContentsTest, open() hosts a title with its two coordinators; a
 * test then acts on the panel, performs a command or sends the reader's own scroll and navigation
 * reports. The results are read mostly through listed() and marked().
 */
#include "core/support/AnalyticsRecorder.h"
#include "features/reader/citation/CitationCoordinator.h"
#include "features/reader/citation/CopyURLViewController.h"
#include "features/reader/contents/TOCButton.h"
#include "features/reader/contents/TOCCoordinator.h"
#include "features/reader/contents/TOCItemCellView.h"
#include "features/reader/contents/TOCOutlineView.h"
#include "features/reader/contents/TOCViewController.h"
#include "features/reader/panels/SplitviewViewController.h"
#include "features/reader/panels/support/HostedTitle.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"
#include "support/Waiting.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/Driving.h"
#include "ui/text/BasicLabel.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QLayout>
#include <QScrollBar>
#include <gtest/gtest.h>

namespace {

// Builds one item of an EPUB navigation list, with children, themselves made by this function, in
// a nested list. Nothing is escaped, so the title must already be valid XHTML. The arg() with
// three values fills the places in one pass, so a percent sign with a digit inside a title is not
// taken for a place.
QString entry(const QString& title, const QString& href, const QString& children = {})
{
    return QString(R"(<li><a href="%1">%2</a>%3</li>)")
        .arg(href, title, children.isEmpty() ? QString() : "<ol>" + children + "</ol>");
}

/// Three chapters of one page each, under the given list of contents.
EpubBuilder titleListing(const QString& entries)
{
    const QString navigation =
        R"(<html xmlns="http://www.w3.org/1999/xhtml" xmlns:epub="http://www.idpf.org/2007/ops">)"
        R"(<head><title/></head><body><nav epub:type="toc"><ol>%1</ol></nav></body></html>)";
    return unlabelledTitle().file("book/nav.xhtml", navigation.arg(entries).toUtf8());
}

class ContentsTest : public testing::Test
{
protected:
    // Files the title under the id "tides", which the locations, the BookState and the analytics
    // checks below rely on.
    void open(const EpubBuilder& epub) { open(engine.addDownloadedTitle("tides", epub)); }

    // The order matters. The coordinators are built on the host of the title, and they have to be
    // there before the first page is shown in order to notice the arrival. The outline is looked
    // up last, when the panel exists.
    void open(const BookPtr& book)
    {
        title = std::make_unique<HostedTitle>(book);
        split = &title->host.splitView;
        coordinator = std::make_unique<TOCCoordinator>(title->host);
        citations = std::make_unique<CitationCoordinator>(title->host);
        title->showFirstPage();
        outline = split->findChild<TOCOutlineView*>();
    }

    // Goes by rows, so the entries of a closed chapter are missing. The tall paged title has three
    // rows at first and four once its middle chapter is open.
    QStringList listed() const
    {
        QStringList titles;
        for (int row = 0; row < outline->rowCount(); ++row)
            titles << outline->itemAtRow(row).data().toString();
        return titles;
    }

    /// The titles in sight that are bold and have the line.
    QStringList marked() const
    {
        QStringList titles;
        // Starts from the lines and reaches the button beside each through their common parent. A
        // line next to a button that is not bold is left out, so half a mark makes the comparison
        // fail.
        for (const QWidget* line : widgetsNamed("Current Page", outline)) {
            if (const auto* button = line->parentWidget()->findChild<TOCButton*>(); button->font().bold())
                titles << button->title();
        }
        return titles;
    }

    // Searches within the split view only, because the same name may also occur elsewhere on the
    // screen.
    void pick(const QString& name)
    {
        title->move([&] { doubleClick(findNamed(name, split)); });
    }

    TestEngine engine;
    // Members are destroyed from the last to the first, so both coordinators go before the title
    // whose host they were built on, and the engine goes after all of them.
    std::unique_ptr<HostedTitle> title;
    std::unique_ptr<TOCCoordinator> coordinator;
    std::unique_ptr<CitationCoordinator> citations;
    // This pointer and the next own nothing. They point into the hosted title and are valid until
    // open() replaces it and sets them again.
    SplitviewViewController* split = nullptr;
    TOCOutlineView* outline = nullptr;
};

// An ampersand and tags in a chapter title have to appear as written, and not as a keyboard
// shortcut or as bold text.
const QString waves = "Tides & <b>Waves</b>";

TEST_F(ContentsTest, TheHeaderMakesRoomForALongTitleWithAndWithoutAnAuthor)
{
    const QString name = QString("Tides of the World ").repeated(12).trimmed();
    for (const auto& [id, author] : {std::pair("anonymous", ""), {"signed", "Maria Okafor"}}) {
        open(engine.addDownloadedTitle(id, EpubBuilder(name, author).chapter("One", "<p>Text</p>")));
        const auto* label = findNamed<BasicLabel>(name, split);
        // At its present width the wrapped text needs no more height than the label has, so no
        // line is cut off.
        EXPECT_GE(label->height(), label->heightForWidth(label->width()));
    }
}

TEST_F(ContentsTest, AnEntryLeadsToItsPageAndTheMarkFollowsTheReader)
{
    open(tallPagedTitle());
    EXPECT_TRUE(isShowing("Book cover for Tides"));
    EXPECT_EQ(listed(), (QStringList{"Preface", waves, "Appendix"}));
    EXPECT_EQ(marked(), QStringList{"Preface"});
    EXPECT_EQ(findNamed("Appendix")->toolTip(), "Go to Page A-1, Appendix");

    pick("Appendix");
    EXPECT_EQ(title->pageLabel(), "A-1");
    EXPECT_EQ(marked(), QStringList{"Appendix"});

    // Page 4 belongs to "Neap Tides", a section of the closed middle chapter. The chapter carries
    // the mark in its place until the panel is hidden and shown again, which opens the chapter and
    // marks the section itself.
    title->goToPage("4");
    EXPECT_EQ(marked(), QStringList{waves}) << "reading opens no chapter";
    split->setIndexPanelVisible(false, false);
    split->setIndexPanelVisible(true, false);
    EXPECT_EQ(marked(), QStringList{"Neap Tides"});
    saveSnapshots(*title, "contents");
}

TEST_F(ContentsTest, TheEntriesComeBackOnceThePanelHasRoom)
{
    open(tallPagedTitle());
    // The first size leaves hardly any room at all, the second has the usual height but is narrow.
    // The entries have to return after both.
    for (const QSize tiny : {QSize(100, 30), QSize(400, 600)}) {
        title->setFixedSize(tiny);
        drainEvents();
        title->setFixedSize(1100, 600);
        ASSERT_TRUE(waitUntil([] { return isShowing("Appendix"); }));
        // visibleRegion() is empty for a widget that its parents clip away completely, even if it
        // counts as visible. This shows that the entry can really be seen.
        EXPECT_TRUE(waitUntil([] { return !findNamed("Appendix")->visibleRegion().isEmpty(); }));
        EXPECT_TRUE(isShowing("Preface"));
    }
}

TEST_F(ContentsTest, ScrollingLeavesTheMarkOnAFreshPick)
{
    open(tallPagedTitle());
    const LXBookLocation start = *coordinator->lastLocation.value();
    pick("Appendix");

    ManualScheduler time;
    // Picks the entry again now that the test controls the time, so that the grace period starts
    // at a known moment.
    click("Appendix");
    auto& scrolls = title->model.bookReaderDelegate.didScrollSubject;
    // The same report of the old place is sent twice. Within the grace period it must not move the
    // mark away from the pick; after exactly that period it does.
    scrolls.set(start);
    EXPECT_EQ(marked(), QStringList{"Appendix"});
    time.advance(TOCCoordinator::pickGracePeriod);
    scrolls.set(start);
    EXPECT_EQ(marked(), QStringList{"Preface"});
}

TEST_F(ContentsTest, TheListIsLeftToWhoeverLooksThroughItWhileTheReaderMovesOn)
{
    QString entries = entry("One", "c1.xhtml") + entry("Two", "c2.xhtml");
    // All sixty lead to the same file. They are there to make the list longer than the panel.
    for (int part = 1; part <= 60; ++part)
        entries += entry(QString("Part %1").arg(part), "c3.xhtml");
    open(titleListing(entries));
    QScrollBar* bar = outline->verticalScrollBar();
    bar->setValue(bar->maximum());
    // The focus in the list is what counts as looking through it. While it is there, a move of the
    // reader must not scroll the list; once it is in the page, the next move brings the marked
    // entry back into sight.
    findNamed("Part 60")->setFocus();
    const int lookedAt = bar->value();

    auto& scrolls = title->model.bookReaderDelegate.didScrollSubject;
    scrolls.set(LXBookLocation("tides", formats::Cfi(1, {4, 4, 1}, 0)));
    EXPECT_EQ(bar->value(), lookedAt);
    title->view.setFocus();
    scrolls.set(LXBookLocation("tides", formats::Cfi()));
    EXPECT_EQ(marked(), QStringList{"One"}) << "in sight again";
}

TEST_F(ContentsTest, ALateArrivalDoesNotTakeThePlaceOfTheJumpUnderWay)
{
    open(tallPagedTitle());
    const LXBookLocation start = *coordinator->lastLocation.value();
    title->model.navigation.goToPage("4");
    const LXBookLocation destination = title->model.navigation.navigationDestination();
    ASSERT_NE(destination, start);

    // The page field now shows the destination, so the panel must go by that too.
    LXBookReaderDelegate& delegate = title->model.bookReaderDelegate;
    // Plays the arrival report of the opening, which comes in after the jump to page 4 has begun.
    // Accepting it would set the panel back to the start while the reader is on the way elsewhere.
    delegate.didNavigate(start, {LXNavigation::Cause::Opening, 1});
    EXPECT_EQ(coordinator->lastLocation.value(), destination);
}

TEST_F(ContentsTest, ChaptersOpenAndCloseByKeyboardAndAllAtOnce)
{
    open(tallPagedTitle());
    title->goToPage("4");
    ManualScheduler time;
    const AnalyticsRecorder analytics;
    EXPECT_FALSE(findNamed("Collapse")->isEnabled());

    findNamed("Expand")->setFocus();
    // Tab goes from the header into the list and enters at the chapter that contains the reader's
    // page, not at the first row.
    pressKey(Qt::Key_Tab);
    EXPECT_EQ(focusedName(), "Chapter contents - " + waves);
    const AnnouncementRecorder announced;
    // The first Right opens the chapter and the second moves on to its title. Likewise, the first
    // Left goes back to the arrow and the second closes the chapter.
    pressKey(Qt::Key_Right);
    time.advance(1s);
    EXPECT_EQ(announced.messages, QStringList{"expanded"});
    EXPECT_EQ(marked(), QStringList{"Neap Tides"});
    pressKey(Qt::Key_Right);
    EXPECT_EQ(focusedName(), waves);
    pressKey(Qt::Key_Left);
    pressKey(Qt::Key_Left);
    time.advance(1s);
    EXPECT_EQ(marked(), QStringList{waves});
    const QList<QVariantMap> once{{{"lxbid", "tides"}}};
    // Checked before the two buttons are used, so that just the one opening and the one closing by
    // key have been counted.
    EXPECT_EQ(analytics.sent(AnalyticsEvent::toc_expand), once);
    EXPECT_EQ(analytics.sent(AnalyticsEvent::toc_collapse), once);

    click("Expand");
    EXPECT_EQ(listed().size(), 4);
    // Expand has nothing left to open and is disabled. A disabled button cannot keep the focus, so
    // it passes to Collapse.
    EXPECT_FALSE(findNamed("Expand")->isEnabled());
    EXPECT_EQ(focusedName(), "Collapse");
    click("Collapse");
    EXPECT_EQ(listed().size(), 3);
}

TEST_F(ContentsTest, TheCoverEntryGoesToTheHeaderAndDeepLevelsAreFlat)
{
    // Built from the inside out: 7 goes into 6, that into 5, and so on up to 1.
    QString nested = entry("7", "c3.xhtml");
    for (int level = 6; level > 0; --level)
        nested = entry(QString::number(level), "c2.xhtml", nested);
    open(titleListing(entry("Cover", "c1.xhtml") + nested));
    // Entry 1 is open because it is the only one at the top, which brings 2 into the list. The
    // cover is not listed, as the header stands for it, and with the reader at the cover nothing
    // is marked.
    EXPECT_EQ(listed(), (QStringList{"1", "2"})) << "an only entry is open";
    EXPECT_EQ(marked(), QStringList());

    doubleClick(findNamed("Expand"));
    EXPECT_EQ(listed().join(""), "1234567");
    // Row 6 is entry 7 and row 3 is entry 4. In the file 7 lies inside 6, but in the outline it
    // hangs directly below 4, so the nesting stops at the fifth level.
    EXPECT_EQ(outline->itemAtRow(6).parent(), outline->itemAtRow(3));
    pick("7");
    EXPECT_EQ(marked(), QStringList{"7"});
    pick("Book cover for Essays");
    EXPECT_EQ(marked(), QStringList());
}

TEST_F(ContentsTest, SaysSoWhenThereIsNothingToList)
{
    // The cover goes to the header, so a list with nothing else is an empty one.
    open(titleListing(entry("Cover", "c1.xhtml")));
    EXPECT_TRUE(isShowing("The Table of Contents is unavailable for this book"));
    EXPECT_FALSE(outline->isVisible());
    EXPECT_FALSE(isShowing("Expand"));
}

TEST_F(ContentsTest, SaysSoWhenTheContentsCannotBeLoaded)
{
    // The engine knows this title, but it was not downloaded, so there are no contents to read.
    TOCViewController panel(std::make_shared<BookViewModel>(engine.addTitle("absent")));
    panel.show();
    EXPECT_TRUE(waitUntil([] { return isShowing("The Table of Contents is unavailable for this book"); }));
}

TEST_F(ContentsTest, ASideLoadedFlatTitleWithoutLabelsHasNoOptionsExpandButtonsOrPageNumbers)
{
    open(engine.sideLoad("essays.epub", unlabelledTitle()));
    EXPECT_EQ(listed(), (QStringList{"One", "Two", "Three"}));
    // Without page labels the tooltip has no page to name and gives the title of the entry alone.
    EXPECT_EQ(findNamed("Two")->toolTip(), "Go to: Two");
    for (const char* name : {"Expand", "Collapse", "More book options"})
        EXPECT_FALSE(isShowing(name)) << name;
    EXPECT_FALSE(CommandTable::stateOf(Command::ShowCitations, title.get()).enabled);
}

TEST_F(ContentsTest, ThousandsOfEntriesMakeOnlyTheRowsInSight)
{
    QString sections;
    for (int i = 0; i < 5000; ++i)
        sections += entry(QString("Section %1").arg(i), "c2.xhtml");
    // Keeps the panel closed at first, so that the chapter is opened and the reader moved while
    // the outline is hidden. The mark must be right as soon as the panel appears.
    BookState("tides").setShowTOCOnOpen(false);
    open(titleListing(entry("One", "c1.xhtml", sections) + entry("Three", "c3.xhtml")));
    EXPECT_FALSE(outline->isVisible());

    outline->expandAll();
    title->move([this] { CommandTable::entriesOf(Command::TableOfContents, title.get()).back().perform(); });
    split->setIndexPanelVisible(true, false);
    ASSERT_TRUE(waitUntil([this] { return marked() == QStringList{"Three"}; }));
    drainEvents();
    // The rows are "One", its 5,000 sections and "Three". Fewer than 30 of them may have a widget,
    // since one for each row would make large titles slow.
    EXPECT_EQ(outline->rowCount(), 5002);
    EXPECT_LT(outline->findChildren<TOCItemCellView*>().size(), 30);

    outline->setFocus(Qt::TabFocusReason);
    EXPECT_EQ(title->focusWidget(), findNamed("Three", outline)) << "Tab enters at the reader's place";
}

TEST_F(ContentsTest, TheSubmenuListsChaptersWithTheirSections)
{
    open(tallPagedTitle());
    const auto chapters = CommandTable::entriesOf(Command::TableOfContents, title.get());
    ASSERT_EQ(chapters.size(), 3u);
    const auto sections = chapters[1].children();
    // The chapter is the first entry of its own submenu, so it can be chosen as well as its
    // sections.
    EXPECT_EQ(sections.front().title, "Go to: " + waves);
    EXPECT_EQ(sections.back().title, "Neap Tides");
    title->move(sections.back().perform);
    EXPECT_EQ(title->pageLabel(), "2");

    // The menu entries can outlive the coordinator that made them. Performing one afterwards must
    // do no harm, and getting to the end of the test is the check.
    coordinator.reset();
    sections.front().perform();
}

TEST_F(ContentsTest, TabRunsThroughTheCitationSheetInTheOrderSeen)
{
    open(tallPagedTitle());
    CommandTable::perform(Command::ShowCitations, title.get());
    ASSERT_TRUE(waitUntil([] { return isShowing("Citation style"); }));
    showAndActivate(*findNamed("Citation style")->window());
    // The first name appears again at the end because Tab must go round within the sheet.
    for (const char* name : {"Copy Citation", "Close", "Citation style", "Cancel", "Copy Citation"}) {
        EXPECT_EQ(focusedName(), name);
        pressKey(Qt::Key_Tab);
    }
}

TEST_F(ContentsTest, ACitationAndALinkNameThePageOfTheSelection)
{
    QString text;
    for (const char* page : {"1", "2", "3"})
        text += EpubBuilder::pageBreak(page) + "<p>A line</p>";
    open(EpubBuilder("Tides").chapter("One", text));
    // All three labels are in sight together, so page 3 can be current while the selection starts
    // on page 1. Both sheets must name page 1.
    title->goToPage("3"); // in sight with the others
    for (const auto& [command, page] :
         {std::pair(Command::ShowCitations, "p. 1."), {Command::ShowCopyURL, "at page 1."}}) {
        // The sheet of the previous round had the keyboard, so the window and the page take it
        // back before everything is selected.
        showAndActivate(*title);
        title->view.setFocus();
        pressKey(Qt::Key_A, Qt::ControlModifier);
        ASSERT_TRUE(waitUntil([&] { return !title->view.getSelectionText().isEmpty(); }));
        CommandTable::perform(command, title.get());
        EXPECT_TRUE(waitUntil([&] { return !visibleNames().filter(page).isEmpty(); }));
        click("Cancel");
    }
}

TEST_F(ContentsTest, ALinkToADeepPlaceIsShownAndCopiedWhole)
{
    open(tallPagedTitle());
    // Repeating the step 120 times gives a link far longer than one line.
    const LXBookLocation deep("tides", "epubcfi(/6/2!/4" + QString("/2").repeated(120) + ")");
    const QString link = title->view.book()->linkTo(deep, title->view.book()->pageLabel(deep));
    CopyURLViewController::show(title.get(), title->model.bookViewModel, deep);
    drainEvents();
    const auto* label = findNamed<QLabel>(link);
    const QFontMetrics metrics = label->fontMetrics();
    // The number of whole lines times the width must be at least the length of the link on a
    // single line. A shortened or clipped link would have too little room.
    EXPECT_GE(label->height() / metrics.height() * label->width(), metrics.horizontalAdvance(link));

    ManualScheduler time;
    click("Copy URL");
    EXPECT_EQ(QGuiApplication::clipboard()->text(), link);
}

TEST_F(ContentsTest, TheOptionsMenuLeadsToTheSheets)
{
    open(tallPagedTitle());
    ManualScheduler time;
    click("More book options");
    pressKey(Qt::Key_Down);
    EXPECT_EQ(focusedName(), "Citation");
    // Choosing an entry also has to close the menu, which is why "Citation" may no longer show.
    click("Copy Link");
    EXPECT_FALSE(isShowing("Citation"));
    const LXBookLocation place = title->view.currentLocation();
    EXPECT_TRUE(isShowing(title->view.book()->linkTo(place, title->pageLabel())));
}

TEST(TOCButtonTest, GrowsWithItsTitle)
{
    const QString longText = QString("The living planet ").repeated(40);
    TOCButton contents;
    contents.resize(260, 40);
    contents.setTitle("Cells");
    // At a width of 260 the short title keeps the 40 the button already has. The longer one needs
    // 16 more, and the very long one outgrows the size of the page label.
    EXPECT_EQ(contents.titleSize(), 40);
    contents.setTitle("Cells, and how they divide in a growing root");
    EXPECT_EQ(contents.titleSize(), 56);
    contents.setTitle(longText);
    EXPECT_GT(contents.titleSize(), contents.pageLabelSize());
}

} // namespace
