#pragma once

#include "ui/containers/TabbedViewController.h"

enum class ResultsTabs { Titles, Content };

/// The results of a search of the library, under the tabs "Titles" and "Book Content". `tabChanged` is sent
/// for every selection.
class ResultsContainerViewController : public TabbedViewController
{
    Q_OBJECT

public:
    explicit ResultsContainerViewController(QWidget* parent = nullptr);

    /// Takes the two pages. A former page that is not given again is deleted.
    void populate(QWidget* titles, QWidget* content, ResultsTabs selected);

    void selectTab(ResultsTabs tab) { TabbedViewController::selectTab(int(tab) + 1); }
    ResultsTabs selectedResults() const { return ResultsTabs(std::max(0, selectedTab() - 1)); }
};
