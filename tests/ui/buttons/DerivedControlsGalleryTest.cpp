/*
 * Builds one window with a sample of the buttons, rows, text fields and image views in various
 * states, then checks it in both layout directions. Small helpers switch a control on or off and
 * pack controls into rows and columns, so that each part of the window is one nested expression.
 * The test lays the parts side by side, checks that every button has a spoken name and enough
 * height, and saves pictures for a person to look at.
 */
#include "core/Colors.h"
#include "core/Theme.h"
#include "support/Waiting.h"
#include "ui/buttons/BasicRadioButton.h"
#include "ui/buttons/BigButton.h"
#include "ui/buttons/ButtonWithTwoImages.h"
#include "ui/buttons/CheckmarkButton.h"
#include "ui/buttons/DimmableButton.h"
#include "ui/buttons/DisclosureButton.h"
#include "ui/buttons/ImageOnlyStateButton.h"
#include "ui/buttons/ImageTextStateButton.h"
#include "ui/buttons/IndentedButton.h"
#include "ui/buttons/LinkButton.h"
#include "ui/buttons/SmallImageAndTextButton.h"
#include "ui/buttons/TintedImageButton.h"
#include "ui/buttons/TwoLineButton.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Driving.h"
#include "ui/text/BasicSearchField.h"
#include "ui/text/HeaderTextField.h"
#include "ui/text/TextFieldWithPlaceholder.h"
#include "ui/text/TextViewWithPlaceholder.h"
#include "ui/views/PercentCircleView.h"
#include "ui/views/PercentHalfCircleView.h"

#include <QBoxLayout>
#include <gtest/gtest.h>

namespace {

// Long enough to put the rows' wrapping and shortening to the test.
const QString sentence =
    "Energy flows through an ecosystem from the sun to producers, and on to those that eat them";

// Hands back the control with its own type, not as a QWidget, so that the result can still be
// configured or put in a list of that type.
template <class Control>
Control* on(Control* control)
{
    control->setOn(true);
    return control;
}

QWidget* disabled(QWidget* control)
{
    control->setEnabled(false);
    return control;
}

// Adding a control to the layout makes the new widget its parent, so whoever takes the returned
// widget owns the whole stack.
QWidget* stacked(QBoxLayout::Direction direction, const QList<QWidget*>& controls)
{
    auto* stack = new QWidget;
    auto* layout = new QBoxLayout(direction, stack);
    layout->setContentsMargins({});
    for (QWidget* control : controls)
        layout->addWidget(control);
    // Takes up the spare room at the end, so the controls stay together at the start instead of
    // spreading out.
    layout->addStretch();
    return stack;
}

QWidget* row(const QList<QWidget*>& controls)
{
    return stacked(QBoxLayout::LeftToRight, controls);
}
QWidget* column(const QList<QWidget*>& controls)
{
    return stacked(QBoxLayout::TopToBottom, controls);
}

QWidget* buttons()
{
    auto* full = new BasicRadioButton("Full");
    full->setImage("info.circle");
    auto* known = on(new ImageTextStateButton("I Know it"));
    known->setImages("check", "checkmark.circle.fill");
    auto* big = new BigButton;
    big->configure("Explore titles", true, "search_icon");
    // Made without an image and given one afterwards, to cover the setter as well as the
    // constructor that the search button uses.
    auto* open = new TintedImageButton({}, "Contents");
    open->setBaseImage("contents", Colors::PaletteBrandPrimary, true);
    // The list's type is deduced from its elements, which works because on() returns a
    // DisclosureButton pointer. One is closed, one is open and the third gets the large form.
    const QList chevrons{new DisclosureButton, on(new DisclosureButton), new DisclosureButton};
    chevrons[2]->setLargeDisclosure(Colors::PaletteAllOnes);
    // A chevron has no text of its own, so this supplies the name that the test demands of each
    // button.
    for (DisclosureButton* chevron : chevrons)
        chevron->setToolTip("Chapter");
    auto* tab = new SmallImageAndTextButton("General", "house");
    tab->setSelected(true);

    return column({new HeaderTextField("Buttons"),
                   row({on(new CheckmarkButton("Favorite")), new CheckmarkButton("Scroll"),
                        disabled(on(new CheckmarkButton("Double")))}),
                   row({on(new BasicRadioButton("Simplified")), full}),
                   row({on(new TextStateButton("Default")), new TextStateButton("Sepia"),
                        new ImageOnlyStateButton("contents", "Margin"), known}),
                   row({big, new LinkButton("Print")}),
                   row({open, new TintedImageButton("search_icon", "Search"), chevrons[0], chevrons[1],
                        chevrons[2], disabled(new DimmableButton("Expand All"))}),
                   row({new ImageAndTextButton("What's new in this version", "info.circle"), tab,
                        new SmallImageAndTextButton("Updates", "refresh_icon")})});
}

QWidget* rows()
{
    auto* menuRow = new ButtonWithImageSpace("Copy link", "copy-icon");
    menuRow->setCentered(false);
    menuRow->setSelected(true);
    auto* twoImages = new ButtonWithTwoImages;
    twoImages->setTitle(sentence);
    // Limits the long title to two rows, to compare with TwoLineButton, which shows the same
    // sentence without being told a limit.
    twoImages->setMaxRows(2);
    twoImages->setImage("book_icon_new");
    twoImages->setSecondImage("chevron_right_list");
    auto* entry = new TwoLineButton(sentence);
    entry->setSelected(true);

    return column({new HeaderTextField("Rows"), menuRow, twoImages, entry, new IndentedButton("mitosis")});
}

QWidget* textsAndImages()
{
    // Filled in, while another search field in the same column stays empty, so both looks appear
    // in the picture.
    auto* search = new BasicSearchField;
    search->setText("cell");
    auto* deck = new TextFieldWithPlaceholder;
    deck->setCustomPlaceholder(QString("Deck name"));
    auto* note = new TextViewWithPlaceholder;
    note->setPlaceholderString("Add a note");
    // Fixes the height so that the note cannot take the column's spare room.
    note->setFixedHeight(80);
    auto* cover = new BasicImageView;
    // A plain colour is enough to show the rounded corners and needs no image file.
    QPixmap ocean(60, 90);
    ocean.fill(Colors::ocean5);
    cover->setImage(ocean);
    cover->setCornerRadius(8);
    auto* ring = new PercentCircleView;
    ring->animatePercent(0.65);
    auto* gauge = new PercentHalfCircleView;
    gauge->setColors(Colors::ocean5, Colors::orange5);
    gauge->setProgress(20, 30, 15);

    return column({new HeaderTextField("Texts and images"), new BasicSearchField, search, deck, note,
                   row({cover, ring, gauge}), new TintedImageView("warning", 32, Colors::warning)});
}

} // namespace

TEST(DerivedControlsGallery, EveryControlIsNamedAndFitsInBothDirections)
{
    // Comes before the controls are made, so that they start out with the theme in place.
    installTheme();
    QWidget window;
    auto* columns = new QHBoxLayout(&window);
    columns->setSpacing(32);
    for (QWidget* part : {buttons(), rows(), textsAndImages()})
        columns->addWidget(part, 1);
    window.resize(1080, 560);
    showAndActivate(window);

    for (const auto direction : {Qt::LeftToRight, Qt::RightToLeft}) {
        window.setLayoutDirection(direction);
        // A change of direction is laid out through posted events. Without this the heights
        // checked below could belong to the previous layout.
        drainEvents();
        for (BasicButton* button : window.findChildren<BasicButton*>()) {
            // Adds the class name to a failure, since the loop covers many kinds of button.
            SCOPED_TRACE(button->metaObject()->className());
            EXPECT_FALSE(spokenName(button).isEmpty());
            // Only buttons whose height depends on their width are measured. One that is lower
            // than its text needs at its present width would cut the text off.
            if (button->hasHeightForWidth())
                EXPECT_GE(button->height(), button->heightForWidth(button->width()));
        }
        // Each direction has its own name, so the second pass does not overwrite the pictures of
        // the first.
        saveSnapshots(window, direction == Qt::LeftToRight ? "derived-controls" : "derived-controls-rtl");
    }
}
