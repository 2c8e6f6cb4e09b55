/*
 * Draws one cell of the figure grid and describes it to a screen reader. `configure` gives the
 * item a figure and starts its thumbnail, while `updateSelection` changes only the look and the
 * spoken name, so a press needs no new load. Items are reused, so `configure` has to set afresh
 * whatever depends on the figure.
 */
#include "features/study/flashcards/picker/FigureChooserCollectionViewItem.h"

#include "core/Colors.h"
#include "features/study/flashcards/model/BookImageModel.h"
#include "features/study/flashcards/rows/FlashcardPictureView.h"
#include "ui/images/TintedImageView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/FocusRing.h"

#include <QGridLayout>

namespace {

constexpr int checkmarkSide = 20;

} // namespace

FigureChooserCollectionViewItem::FigureChooserCollectionViewItem() : m_picture(new FlashcardPictureView)
{
    setBackgroundColor(Colors::PaletteAllOnes);
    setCornerRadius(Metrics::controlRadius);
    setAccessibleRole(this, QAccessible::Button);

    auto* checkmark = new TintedImageView("checkmark_filled", checkmarkSide, Colors::PaletteBrandPrimary);
    checkmark->setSurface({.background = Colors::PaletteAllOnes, .cornerRadius = FocusRingShape::round});
    // The checkmark shares the picture's grid cell and lies over its corner, so clicks there have
    // to pass through it.
    checkmark->setAttribute(Qt::WA_TransparentForMouseEvents);
    m_checkmark = checkmark;
    // The item's own name already tells the figure and whether it is selected; its parts would
    // only repeat that.
    setAccessibilityHidden(m_checkmark);
    setAccessibilityHidden(m_picture);

    auto* layers = new QGridLayout(this);
    layers->setContentsMargins(QMargins() + Spacing::tiny);
    layers->addWidget(m_picture, 0, 0);
    layers->addWidget(m_checkmark, 0, 0, Qt::AlignTop | Qt::AlignTrailing);
}

void FigureChooserCollectionViewItem::configure(const FigureViewModel& figure, bool isSelected)
{
    // Set first, since `updateSelection` builds the accessible name from it. Alt text that equals
    // the name is left out below, or it would be read twice.
    m_name = figure.name();
    setAccessibleDescription(figure.altText() == m_name ? QString() : figure.altText());
    m_picture->load(pictureOf(figure.loadThumbnail()));
    updateSelection(isSelected);
}

void FigureChooserCollectionViewItem::updateSelection(bool isSelected)
{
    const QString name =
        (isSelected ? tr("Figure: %1, selected") : tr("Figure: %1, not selected")).arg(m_name);
    setAccessibleName(name);
    setToolTip(name);
    setBorder(isSelected ? Colors::PaletteBrandPrimary : Colors::controlBorder, isSelected ? 2 : 1);
    m_checkmark->setVisible(isSelected);
}

bool FigureChooserCollectionViewItem::hasThumbnail() const
{
    // The data source asks this on a press, and drops the choice if there is no image.
    return !m_picture->image().isNull();
}

bool FigureChooserCollectionViewItem::performAction()
{
    takeAction();
    return true;
}

void FigureChooserCollectionViewItem::prepareForReuse()
{
    // The next `configure` overwrites the name, description and selection. The picture is cleared
    // so that the old figure does not show while the new one loads.
    m_picture->clear();
}
