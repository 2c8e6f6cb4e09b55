/*
 * Lays out the sheet in which a figure is picked for a flashcard: a tip, the grid of figures and a
 * row of buttons. The data source keeps the choice, and the sheet asks for it only when the add
 * button is pressed. With a figure chosen, the sheet ends and `figureChosen` is emitted; with
 * none, an error appears and the sheet stays open. When first shown, the grid scrolls to the
 * section that fits the location given at construction.
 */
#include "features/study/flashcards/picker/FlashcardFigurePickerViewController.h"

#include "features/study/flashcards/picker/FigurePickerViewControllerDataSource.h"
#include "platform/Announcements.h"
#include "ui/buttons/BasicButton.h"
#include "ui/images/TintedImageView.h"
#include "ui/lists/CollectionFlowLayout.h"
#include "ui/lists/LXCollectionView.h"
#include "ui/sheets/Sheet.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/text/BasicLabel.h"
#include "ui/views/Divider.h"

#include <QBoxLayout>

namespace {

constexpr QSize pickerSize{644, 477};
constexpr CollectionFlowLayout::Metrics gridMetrics{
    .itemSize = {84, 84},
    .minimumInteritemSpacing = Spacing::medium,
    .minimumLineSpacing = Spacing::medium,
    .sectionInset = {Spacing::large, 0, Spacing::large, Spacing::small},
    .headerHeight = 40,
};

/// The last section to begin at or before `location`, or else the first.
int sectionAt(const QList<FiguresInTOCItem>& figures, const LXBookLocation& location)
{
    // With sections that begin at 10, nowhere, 30 and 50, a location of 35 sets this to 0 and then
    // to 2, which is the result. A location of 5 matches none and leaves 0.
    int found = 0;
    for (int section = 0; section < figures.size(); ++section) {
        // A section without a location cannot be compared, so it is passed over and the search
        // goes on behind it.
        if (figures[section].location && *figures[section].location <= location)
            found = section;
    }
    return found;
}

} // namespace

// The source's initialiser dereferences `m_grid`, so the class must declare the grid before the
// source.
FlashcardFigurePickerViewController::FlashcardFigurePickerViewController(
    const QList<FiguresInTOCItem>& figures, const LXBookLocation& location)
    : m_grid(new LXCollectionView(new CollectionFlowLayout(gridMetrics))),
      m_source(new FigurePickerViewControllerDataSource(figures, *m_grid)),
      m_errorLabel(new BasicLabel(tr("Please select a figure"), Fonts::system(14), Colors::PaletteRedError)),
      m_startingSection(sectionAt(figures, location))
{
    setFixedSize(pickerSize);
    m_grid->setAccessibleName(tr("Figures in book"));
    m_grid->setOverrideTabHandling(false);
    m_grid->setDataSource(m_source);
    // Hidden explicitly, because otherwise showing the sheet would show the label with it.
    m_errorLabel->hide();

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addLayout(makeTip());
    column->addWidget(new Divider);
    // The only row with a stretch factor, so the grid takes the height that the others leave in
    // the fixed size.
    column->addWidget(m_grid, 1);
    column->addWidget(new Divider);
    column->addLayout(makeButtons());
}

QLayout* FlashcardFigurePickerViewController::makeTip()
{
    auto* icon = new TintedImageView("tips_icon", Metrics::iconSize, Colors::PaletteBrandPrimary);
    setAccessibilityHidden(icon);
    auto* text = new BasicLabel(tr("Tip: Add images to flashcards directly from the book by hovering over an "
                                   "image and clicking the flashcard icon"),
                                Fonts::system(13), Colors::PaletteNormalText);
    text->setWordWrap(true);

    auto* row = new QHBoxLayout;
    row->setContentsMargins(Spacing::large, Spacing::medium, Spacing::large, Spacing::medium);
    row->setSpacing(Spacing::small);
    row->addWidget(icon);
    row->addWidget(text, 1);
    return row;
}

QLayout* FlashcardFigurePickerViewController::makeButtons()
{
    auto* cancel = new BasicButton(tr("Cancel"), BasicButton::Look::Bordered);
    auto* add = new BasicButton(tr("Add to Card"), BasicButton::Look::Primary);
    connect(cancel, &BasicButton::pressed, this, [this] { endSheet(this); });
    connect(add, &BasicButton::pressed, this, &FlashcardFigurePickerViewController::addToCard);

    auto* row = new QHBoxLayout;
    row->setContentsMargins(Spacing::large, Spacing::medium, Spacing::large, Spacing::medium);
    row->setSpacing(Spacing::small);
    row->addWidget(m_errorLabel);
    // Keeps the buttons at the trailing edge whether or not the error label is visible.
    row->addStretch();
    row->addWidget(cancel);
    row->addWidget(add);
    return row;
}

/// Only now does the grid have its width, and so know where a section lies.
void FlashcardFigurePickerViewController::showEvent(QShowEvent*)
{
    // The exchange empties the member, so a later show leaves the scroll position and the focus
    // alone.
    if (const auto section = std::exchange(m_startingSection, std::nullopt)) {
        m_grid->selectAndScroll(IndexPath{.section = *section});
        m_grid->setFocus();
    }
}

void FlashcardFigurePickerViewController::addToCard()
{
    const auto figure = m_source->selectedFigure();
    if (!figure) {
        m_errorLabel->show();
        // The focus does not move to the label, so its text is announced for those who cannot see
        // it appear.
        announceForAccessibility(m_errorLabel->text());
        return;
    }
    // The picker must outlive this call, since it still emits the signal afterwards. `figure` is a
    // copy and does not depend on the grid or its source.
    endSheet(this, SheetResponse::Confirm);
    emit figureChosen(*figure);
}
