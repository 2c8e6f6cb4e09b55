#pragma once

#include "features/reader/contents/TOCMenuCoordinator.h"
#include "features/reader/model/TableOfContentsItemViewModel.h"
#include "state/BookViewModel.h"
#include "ui/views/BasicView.h"

class BasicLabel;
class ExpandCollapseBar;
class TOCHeaderView;
class TOCOutlineView;

/// The contents panel: the title's header, "Expand" and "Collapse", and the entries once they have loaded.
/// Made by `TOCCoordinator`, and owned by the split view.
class TOCViewController : public BasicView
{
    Q_OBJECT

public:
    static constexpr std::chrono::milliseconds coverFocusDelay{1000};

    explicit TOCViewController(const BookViewModelPtr& book, QWidget* parent = nullptr);

    TOCMenuCoordinator tocMenuCoordinator;

    /// Marks the entry that holds the reader's place. Only the first place opens chapters.
    void setLocation(const LXBookLocation& location);

    /// Opens the chapters above the current entry and scrolls to it.
    void revealCurrentPage();

signals:
    void locationChosen(const LXBookLocation& location);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void loadTOCData(const TableOfContentsItemViewModel& root);

    TOCHeaderView* m_header;
    TOCOutlineView* m_outline;
    ExpandCollapseBar* m_buttonBar;
    BasicLabel* m_noTOCLabel;
    LXBookLocation m_location;
};
