/*
 * Operates the derived buttons as a user would, by click and key, and checks what they report to
 * assistive technology, along with their row heights and choice of image. A manual clock lets the
 * chevron's animation finish without a real wait.
 */
#include "support/ManualScheduler.h"
#include "ui/buttons/BasicRadioButton.h"
#include "ui/buttons/CheckmarkButton.h"
#include "ui/buttons/DisclosureButton.h"
#include "ui/buttons/TintedImageButton.h"
#include "ui/buttons/TwoLineButton.h"
#include "ui/support/Driving.h"

#include <QAccessible>
#include <QSignalSpy>
#include <QVBoxLayout>
#include <gtest/gtest.h>

TEST(DerivedButtons, ChoicesAndChevronsWorkByKeyboardAndTellTheirState)
{
    ManualScheduler clock;
    QWidget window;
    auto* column = new QVBoxLayout(&window);
    auto* box = new CheckmarkButton("Q&A");
    auto* simple = new BasicRadioButton("Simplified");
    auto* full = new BasicRadioButton("Full");
    auto* chevron = new DisclosureButton;
    for (QWidget* button : QList<QWidget*>{box, simple, full, chevron})
        column->addWidget(button);
    showAndActivate(window);

    // The ampersand must survive as part of the name and not be taken for a shortcut marker.
    click("Q&A");
    EXPECT_EQ(QAccessible::queryAccessibleInterface(box)->role(), QAccessible::CheckBox);
    EXPECT_TRUE(QAccessible::queryAccessibleInterface(box)->state().checked);

    QSignalSpy chosen(full, &BasicButton::pressed);
    simple->setFocus();
    pressKey(Qt::Key_Space);
    // The arrow moves from "Simplified" to "Full" and selects it, which switches the first off.
    // This must count as exactly one press of "Full".
    pressKey(Qt::Key_Down);
    EXPECT_TRUE(full->isOn());
    EXPECT_FALSE(simple->isOn());
    EXPECT_EQ(chosen.size(), 1);
    EXPECT_EQ(QAccessible::queryAccessibleInterface(full)->role(), QAccessible::RadioButton);

    chevron->setFocus();
    pressKey(Qt::Key_Return);
    chevron->setToolTip("Tides, Expanded, click to collapse");
    EXPECT_TRUE(QAccessible::queryAccessibleInterface(chevron)->state().expanded);
    // The tool tip spells out a state that is already exposed as expanded, so it is not repeated
    // as a description.
    EXPECT_EQ(QAccessible::queryAccessibleInterface(chevron)->text(QAccessible::Description), "");
    clock.advance(600ms);
    EXPECT_EQ(chevron->angle(), DisclosureButton::expandedAngle);
}

TEST(DerivedButtons, ARowGrowsWithItsTextUpToTwoLines)
{
    // 18 characters repeated 40 times make 720, far more than two lines can hold at a width of
    // 200. The height still stops at 48, 16 more than for one line.
    const QString longText = QString("The living planet ").repeated(40);

    TwoLineButton entry("Favorites");
    EXPECT_EQ(entry.heightForWidth(200), 32);
    entry.setTitle(longText);
    entry.setSelected(true);
    EXPECT_EQ(entry.heightForWidth(200), 48);
    EXPECT_GE(entry.maximumHeight(), 48);
}

TEST(DerivedButtons, ToolbarButtonShowsTheImageInUse)
{
    TintedImageButton button("bookmark", "Bookmark");
    button.setAltImage("bookmarks");
    EXPECT_EQ(button.image(), "bookmark");
    button.setUsingBaseImage(false);
    // An empty name is ignored, even while the alternative image is the one in use.
    button.setAltImage({});
    EXPECT_EQ(button.image(), "bookmarks");
}
