/*
 * Builds the page that stands in for the grid of an empty shelf, from texts and a picture in the
 * shelf's configuration. Everything sits in a centred column of fixed width. The buttons do
 * nothing themselves: their presses leave as topPressed and bottomPressed, and the owner decides
 * what happens.
 */
#include "features/library/shelves/NullLibraryViewController.h"

#include "core/Colors.h"
#include "ui/buttons/BigButton.h"
#include "ui/images/BasicImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>

namespace {

constexpr int widestText = 480;
constexpr int graphicHeight = 180;

QWidget* makeGraphic(const QString& imageName)
{
    auto* graphic = new BasicImageView;
    graphic->setImage(imageName, graphicHeight);
    graphic->setImageColor(Colors::ThemeColor2A);
    // The height is fixed to the one asked of the image, so the texts below start at the same
    // place for any picture.
    graphic->setFixedHeight(graphicHeight);
    setAccessibilityHidden(graphic);
    return graphic;
}

// Serves both the heading and the paragraphs, which is why the font comes from the caller. It
// returns the same label, ready to be added to a layout.
QWidget* centredText(BasicLabel* label, const QFont& font)
{
    label->setFont(font);
    label->setTextColor(Colors::PaletteBrightText);
    label->setAlignment(Qt::AlignHCenter);
    label->setWordWrap(true);
    return label;
}

} // namespace

NullLibraryViewController::NullLibraryViewController(const ShelfViewModel::Config& shelf, bool shopNowEnabled,
                                                     QWidget* parent)
    : QWidget(parent), m_topButton(new BigButton)
{
    m_topButton->configure(shelf.helpTitle);
    m_topButton->setToolTip(shelf.helpDescription);
    // It takes the focus as the page shows, so the page is spoken with it.
    m_topButton->setAccessibleDescription(shelf.introductionTitle + ". "
                                          + shelf.introductionParagraphs.join(' '));
    connect(m_topButton, &BasicButton::pressed, this, &NullLibraryViewController::topPressed);

    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(m_topButton);
    // The store button is offered on My Library only. On other shelves, or with the shop switched
    // off, bottomPressed is never emitted.
    if (shopNowEnabled && shelf.shelfType == ShelfType::myLibrary) {
        auto* store = new BigButton;
        store->configure(tr("Visit our Store"), true, "IconsMiscellaneoustag");
        connect(store, &BasicButton::pressed, this, &NullLibraryViewController::bottomPressed);
        buttons->addWidget(store);
    }
    // Together with the stretch before the first button, this keeps one or two buttons in the
    // middle.
    buttons->addStretch();

    auto* heading = new HeaderTextField(shelf.introductionTitle);

    auto* content = new QWidget;
    content->setFixedWidth(widestText);
    auto* column = new QVBoxLayout(content);
    column->setContentsMargins({});
    column->setSpacing(Spacing::small);
    // Spare height is shared 2 to 3 with the stretch at the end, which puts the content slightly
    // above the middle: of 500 spare pixels, 200 go above and 300 below.
    column->addStretch(2);
    column->addWidget(makeGraphic(shelf.emptyShelfImage));
    column->addSpacing(Spacing::medium);
    column->addWidget(centredText(heading, Fonts::semibold(20)));
    for (const QString& paragraph : shelf.introductionParagraphs)
        column->addWidget(centredText(new BasicLabel(paragraph), Fonts::system(14)));
    column->addSpacing(Spacing::medium);
    column->addLayout(buttons);
    column->addStretch(3);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    // Without an alignment, Qt centres a widget of fixed width in a wider cell.
    row->addWidget(content);
}

// The shelf's page uses this to put the keyboard focus here.
QWidget* NullLibraryViewController::topButton() const
{
    return m_topButton;
}
