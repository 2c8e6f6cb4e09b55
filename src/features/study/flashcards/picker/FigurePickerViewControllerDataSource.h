/*
 * Answers the grid from a list that is fixed at construction, so an index path keeps naming the
 * same figure.
 */
#pragma once

#include "features/study/figures/model/FigureListViewModel.h"
#include "ui/lists/CollectionSource.h"

class FigureChooserCollectionViewItem;
class LXCollectionView;

/// Fills the picker's grid, a section for each chapter, and keeps which figure is chosen. Owned by the grid.
class FigurePickerViewControllerDataSource : public CollectionSource
{
public:
    FigurePickerViewControllerDataSource(QList<FiguresInTOCItem> figures, LXCollectionView& grid);

    // A copy, so it does not depend on the source's lifetime; empty while nothing is chosen.
    std::optional<FigureViewModel> selectedFigure() const;

    int numberOfSections() const override { return int(m_figures.size()); }
    // For a section out of range, `value` gives an empty chapter and so 0.
    int numberOfItems(int section) const override { return int(m_figures.value(section).figures.size()); }
    LXCollectionViewItem* makeItem() override;
    void configureItem(LXCollectionViewItem& item, IndexPath indexPath) override;
    QWidget* makeHeader(int section) override;

private:
    // The path must exist: unlike `value`, indexing makes no allowance for one out of range.
    const FigureViewModel& figureAt(IndexPath path) const
    {
        return m_figures[path.section].figures[path.item];
    }
    void selectFigure(FigureChooserCollectionViewItem& item);

    const QList<FiguresInTOCItem> m_figures;
    LXCollectionView& m_grid;
    std::optional<IndexPath> m_selected;
};
