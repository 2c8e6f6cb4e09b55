/*
 * Places sheets, progress indicators, tabs, popovers and a toast on one page, saves pictures of
 * it, and checks that panels turn dark and light with the appearance. The add functions lay out
 * one kind of widget each at fixed places. They run after the page is shown, when Qt no longer
 * shows new children by itself. The clock is then moved forward by hand before the pictures are
 * taken.
 */
#include "core/BrandImages.h"
#include "platform/Appearance.h"
#include "support/ManualScheduler.h"
#include "support/Waiting.h"
#include "ui/containers/NoScrollStackViewController.h"
#include "ui/containers/ProgressIndicatorViewController.h"
#include "ui/containers/TabbedViewController.h"
#include "ui/popups/Popovers.h"
#include "ui/popups/PopupHeaderViewController.h"
#include "ui/popups/PopupToastViewController.h"
#include "ui/popups/PopupWindows.h"
#include "ui/popups/SingleButtonViewController.h"
#include "ui/popups/SliderTooltipViewController.h"
#include "ui/sheets/AskQuestionThreeViewController.h"
#include "ui/sheets/AskQuestionVerticalViewController.h"
#include "ui/sheets/AskQuestionViewController.h"
#include "ui/sheets/Question.h"
#include "ui/sheets/SheetTitlebarViewController.h"
#include "ui/sheets/SingleMessageViewController.h"
#include "ui/support/Driving.h"
#include "ui/text/BasicLabel.h"

#include <gtest/gtest.h>

namespace {

void addSheets(QWidget& page)
{
    const Question removal{
        .title = "Remove from this device?",
        .question = "“The Living Planet” stays in your library, and you can download it again at any time.",
        .trueChoice = "Remove",
        .falseChoice = "Cancel"};
    const QList<QWidget*> contents{
        new AskQuestionViewController(
            {.title = "Unable to Open Book", .question = "The file is damaged.", .trueChoice = "OK"}),
        new AskQuestionViewController(removal),
        new AskQuestionVerticalViewController(removal),
        new AskQuestionThreeViewController(removal, "Later"),
        new SingleMessageViewController("One moment"),
        new BasicLabel("A sheet with a title bar and a line of text in it.")};
    // Six sheets go in two rows of three. Number 4, for example, is in column 1 of row 1 and lands
    // at (16 + 350, 130 + 270) = (366, 400).
    for (int index = 0; QWidget * content : contents) {
        auto* sheet = new Sheet(&page, content, "Sheet");
        // This turns the sheet from a window of its own into a plain child, so that it is placed
        // in page coordinates and appears when the page is grabbed. Changing the flags also hides
        // a widget, so show() has to come after it.
        sheet->setWindowFlags(Qt::Widget);
        // The last sheet shows the variant with a title bar; the others get a background colour
        // that is looked up in the palette.
        if (content == contents.last())
            sheet->setTitlebar(new SheetTitlebarViewController("Go to Page"));
        else
            sheet->setBackgroundColor(Colors::PaletteDefaultBackground);
        sheet->show();
        sheet->move(16 + index % 3 * 350, 130 + index / 3 * 270);
        ++index;
    }
}

void addIndicators(QWidget& page)
{
    using enum ProgressType;
    for (int x = 16; const ProgressType type : {FiveDots, Circle, Wheel, ThreeDots, Bar}) {
        auto* indicator = new ProgressIndicatorViewController(type, &page);
        // A value part of the way makes the indicators that draw progress differ from empty and
        // full ones.
        indicator->setProgress(0.4);
        indicator->showProgress(true);
        indicator->move(x, 24);
        // Each indicator starts 16 after the one before it, whatever its width.
        x += indicator->width() + 16;
    }
}

void addTabs(QWidget& page)
{
    // The same three tabs are shown with ample and with little room. The narrow set starts at 16 +
    // 420 + 16 = 452.
    for (int x = 16; const int width : {420, 240}) {
        auto* tabs = new TabbedViewController(&page);
        tabs->updateTabTitles(
            {{.title = "Content", .count = "12"}, {.title = "Figures", .count = "3"}, {.title = "Workbook"}});
        tabs->setGeometry(x, 770, width, 80);
        tabs->show();
        x += width + 16;
    }
}

void addPopovers(QWidget& page)
{
    auto* menu = new NoScrollStackViewController;
    menu->addItem(new PopupHeaderViewController("Add to Flashcard"));
    menu->addItem(new SingleButtonViewController("Biology", "missing_image"));
    auto* hovered = menu->addItem(new SingleButtonViewController("Chemistry", "missing_image"));
    (new Popovers(menu, {.style = PopoversStyle::AppDefined, .sourceView = &page}))
        ->show(QRect(880, 640, 1, 1));
    // Hovering needs the row on screen, so it follows show(). The picture then has a highlighted
    // row next to a plain one.
    hover(hovered);

    auto* tooltip = new SliderTooltipViewController;
    tooltip->setText("Page 12, Oceans and Climate");
    (new Popovers(tooltip,
                  {.style = PopoversStyle::AppDefined, .sourceView = &page, .preferredEdge = Qt::TopEdge}))
        ->show(QRect(520, 680, 1, 1));
}

} // namespace

TEST(DialogGallery, EverythingFollowsTheAppearance)
{
    // Declared first, so the widgets below are created under this clock and destroyed before it.
    ManualScheduler time;
    QWidget page;
    page.resize(1120, 870);
    showAndActivate(page);
    addSheets(page);
    addIndicators(page);
    addTabs(page);
    addPopovers(page);
    PopupToastViewController toasts;
    toasts.showMessage({.message = "Your access to “Star Atlas” ends in 3 days.",
                        .firstTitle = "Close",
                        .secondTitle = "Renew",
                        .image = defaultBookCover()});
    time.advance(900ms);
    saveSnapshots(page, "dialogs");

    // The light pass comes second, so the widgets have to change back as well, and the shared
    // preference is left on light.
    for (const bool dark : {true, false}) {
        Appearance::shared().setPreference(dark ? Appearance::Preference::Dark
                                                : Appearance::Preference::Light);
        // Pending updates have to run before the page is grabbed, or the picture could still have
        // the former colours.
        drainEvents();
        // findChild() returns one match, so a single sheet and a single set of tabs stand for
        // their kind.
        const QList<QWidget*> panels{page.findChild<Sheet*>(), toasts.currentPopup(),
                                     page.findChild<TabbedViewController*>()};
        const QImage picture = page.grab().toImage();
        // A lightness below 128 counts as dark. The point, 16 in and 4 down from the panel's
        // corner, has to be plain background in each of them. pos() is relative to the parent, so
        // it fits the picture only for panels placed directly on the page.
        for (const QWidget* panel : panels)
            EXPECT_EQ(picture.pixelColor(panel->pos() + QPoint(16, 4)).lightness() < 128, dark)
                << panel->metaObject()->className();
    }
}
