#pragma once

#include "ui/views/BasicView.h"

class SearchBoxViewController;
class UpdateOverlay;

/// The library's search page: the search box in a band, over whatever its coordinator has to show. Escape
/// anywhere on it cancels the search.
class HomeSearchViewController : public BasicView
{
    Q_OBJECT

public:
    explicit HomeSearchViewController(QWidget* parent = nullptr);

    SearchBoxViewController* const searchBox;

    /// Takes `content`, and deletes what was shown before.
    void showContent(QWidget* content);

    /// Covers the content but not the box, so that the student can go on typing.
    void setSearching(bool isSearching);

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    QWidget* makeHeader();
    void resetSearch();

    QWidget* m_contentView;
    UpdateOverlay* m_overlay;
};
