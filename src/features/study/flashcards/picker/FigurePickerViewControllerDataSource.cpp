/*
 * Feeds the picker's grid and handles presses in it. The grid asks for items and headers, and has
 * an item filled in by its index path. A press goes the other way, from the item through
 * `selectFigure` to `m_selected`, which the picker reads with `selectedFigure`. The choice is kept
 * as an index path and not as an item, because scrolling gives items to other figures.
 */
#include "features/study/flashcards/picker/FigurePickerViewControllerDataSource.h"

#include "features/study/flashcards/picker/FigureChooserCollectionViewItem.h"
#include "platform/Announcements.h"
#include "ui/lists/LXCollectionView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/CountedClick.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

namespace {

class FigureChooserHeaderView : public BasicLabel
{
public:
    explicit FigureChooserHeaderView(const QString& title)
        : BasicLabel(title, Fonts::medium(14), Colors::PaletteBrighterText)
    {
        setMaxLines(1);
        // The same inset as the sections of the grid, so that a title lines up with the figures
        // below it.
        setContentsMargins(Spacing::large, 0, Spacing::large, 0);
        setAccessibleHeading(this);
    }
};

} // namespace

FigurePickerViewControllerDataSource::FigurePickerViewControllerDataSource(QList<FiguresInTOCItem> figures,
                                                                           LXCollectionView& grid)
    : CollectionSource(&grid), m_figures(std::move(figures)), m_grid(grid)
{}

std::optional<FigureViewModel> FigurePickerViewControllerDataSource::selectedFigure() const
{
    return m_selected ? std::optional(figureAt(*m_selected)) : std::nullopt;
}

LXCollectionViewItem* FigurePickerViewControllerDataSource::makeItem()
{
    auto* item = new FigureChooserCollectionViewItem;
    // By the end of a wait, scrolling might have given the item to another figure.
    item->countedClick().setWaitsForSecondClick(false);
    connect(item, &BasicView::pressed, this, [this, item] { selectFigure(*item); });
    return item;
}

void FigurePickerViewControllerDataSource::configureItem(LXCollectionViewItem& item, IndexPath indexPath)
{
    // The cast holds because `makeItem` makes no other type. While nothing is chosen, `m_selected`
    // equals no path, and the item is drawn unselected.
    static_cast<FigureChooserCollectionViewItem&>(item).configure(figureAt(indexPath),
                                                                  indexPath == m_selected);
}

QWidget* FigurePickerViewControllerDataSource::makeHeader(int section)
{
    return new FigureChooserHeaderView(m_figures.value(section).title);
}

/// A figure that cannot be seen cannot be chosen.
void FigurePickerViewControllerDataSource::selectFigure(FigureChooserCollectionViewItem& item)
{
    // Has to come before `m_selected` changes. If the old choice has no item at the moment,
    // `configureItem` draws it unselected when it next gets one. Pressing the chosen figure again
    // unselects it here and selects it again below.
    if (LXCollectionViewItem* previous = m_selected ? m_grid.itemAt(*m_selected) : nullptr)
        static_cast<FigureChooserCollectionViewItem*>(previous)->updateSelection(false);
    // A press on a figure without a thumbnail also drops the earlier choice, so `selectedFigure`
    // is then empty.
    m_selected = item.hasThumbnail() ? std::optional(item.indexPath()) : std::nullopt;
    item.updateSelection(m_selected.has_value());
    m_grid.selectItem(&item);
    // Comes after `updateSelection`, as the name says whether the figure is selected.
    announceForAccessibility(item.accessibleName());
}
