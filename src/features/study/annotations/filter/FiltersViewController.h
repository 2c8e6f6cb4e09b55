#pragma once

#include "praxion/LXHighlighter.h"
#include "ui/views/BasicView.h"

class AnnotationsFilterViewModel;
class BasicButton;
class BasicLabel;
class FilterSwatch;
class HighlightersCoordinator;

/// The bar above a list of highlights: a swatch for each of the latest highlighters, the rest in a popup,
/// and a button for highlights with notes. It starts by clearing the filter, and announces every change.
class FiltersViewController : public BasicView
{
    Q_OBJECT

public:
    /// Both outlive the bar.
    FiltersViewController(AnnotationsFilterViewModel& model, HighlightersCoordinator& coordinator,
                          QWidget* parent = nullptr);

    void clearAllFilters();

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void makeButtons();
    void layOut();
    void follow(FilterSwatch* swatch);
    void showHighlighters(const QList<LXHighlighter>& highlighters);
    void showFilter();
    void showSummary();
    void announceFilter();
    void layoutHighlighterButtons();
    int swatchesThatFit() const;
    void showOverflow();
    void toggleNotesFilter();

    AnnotationsFilterViewModel& m_model;
    HighlightersCoordinator& m_coordinator;
    QList<LXHighlighter> m_highlighters;
    int m_shownCount = 0;

    BasicLabel* m_summary = nullptr;
    QList<FilterSwatch*> m_swatches;
    BasicButton* m_overflowButton = nullptr;
    BasicButton* m_notesButton = nullptr;
    BasicButton* m_addHighlighterButton = nullptr;
    BasicButton* m_clearFiltersButton = nullptr;
};
