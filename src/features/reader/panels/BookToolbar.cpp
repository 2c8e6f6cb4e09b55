/*
 * Builds a fixed-height row of image buttons: the contents button, a tip bar that takes the spare
 * width, then the rest. The constructor makes the buttons through one helper before it lays them
 * out, and hides the three whose panels have yet to be added. Later changes to the contents button
 * go through updateContentsButton; the other buttons are switched from outside through the public
 * pointers.
 */
#include "features/reader/panels/BookToolbar.h"

#include "core/Colors.h"
#include "ui/buttons/TintedImageButton.h"
#include "ui/popups/TipBar.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Spacing.h"

#include <QHBoxLayout>
#include <QPainter>

namespace {

constexpr int barHeight = 48;

} // namespace

BookToolbar::BookToolbar(QWidget* parent)
    : BasicView(parent), toggleTOCButton(makeButton("contents", {}, tr("Table of Contents"))),
      searchButton(makeButton("search_icon", tr("Search Book"), tr("Open %1 Panel").arg(tr("Search Book")))),
      readerPreferencesButton(
          makeButton("reader_preferences", tr("Reader Preferences"), tr("Reader Preferences"))),
      workbookButton(makeButton("workbook", tr("Highlights, Notes, Bookmarks, & Flashcards"),
                                tr("Open %1 Panel").arg(tr("Workbook")))),
      mentivaButton(makeButton("mentiva-icon", tr("Mentiva"), tr("Mentiva"))),
      menuButton(makeButton("3-dot_menu", tr("More Options"), tr("More Options"))), tips(new TipBar)
{
    setBackgroundColor(Colors::PaletteAllOnes);
    setAccessibleRole(this, QAccessible::Pane, tr("Book Reader Tools"));
    setAccessibleRole(menuButton, QAccessible::ButtonMenu);
    // The contents button was made with an empty tooltip, so this call gives it its first one
    // along with its closed state.
    updateContentsButton(false);

    setFixedHeight(barHeight);
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(Spacing::medium, 0, Spacing::medium, 0);
    row->setSpacing(Spacing::small);
    row->addWidget(toggleTOCButton);
    row->addWidget(tips, 1);
    for (QWidget* button : {searchButton, readerPreferencesButton, workbookButton, mentivaButton, menuButton})
        row->addWidget(button);
    for (QWidget* button : {searchButton, workbookButton, mentivaButton})
        button->hide();
}

// The base image is the look of an open panel and the alternative image the look at rest, so a new
// button starts on the alternative.
TintedImageButton* BookToolbar::makeButton(const QString& image, const QString& toolTip, const QString& name)
{
    auto* button = new TintedImageButton(image, toolTip, this);
    button->setAccessibleName(name);
    button->setBaseImage(image, Colors::PaletteBrightText, true);
    button->setAltImage(image, Colors::PaletteBrightText);
    button->setUsingBaseImage(false);
    return button;
}

void BookToolbar::updateContentsButton(bool isOpen)
{
    toggleTOCButton->setBaseImage("contents", Colors::ThemeColor6A);
    toggleTOCButton->setUsingBaseImage(isOpen);
    // Built from the accessible name, which makeButton must have set by now: a closed panel gives
    // "Open Table of Contents Panel".
    toggleTOCButton->setToolTip(
        (isOpen ? tr("Close %1 Panel") : tr("Open %1 Panel")).arg(toggleTOCButton->accessibleName()));
    setAccessibleExpanded(toggleTOCButton, isOpen);
}

void BookToolbar::paintEvent(QPaintEvent* event)
{
    BasicView::paintEvent(event);
    // Drawn after the base class has painted, so that the background cannot cover the line. At a
    // height of 48 it fills pixel row 47.
    QPainter(this).fillRect(0, height() - 1, width(), 1, Colors::separator.resolved());
}
