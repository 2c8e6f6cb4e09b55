#pragma once

#include "features/study/searchresults/HitRow.h"
#include "platform/Job.h"

class SearchResultsFigureButton;
struct FigureViewModel;

/// A figure that a search found: its thumbnail, title, caption and page. One that was found only by its
/// alternative text shows that instead.
class FigureMatchItemCellView : public HitRow
{
    Q_OBJECT

public:
    /// `pageLabel` may be empty.
    FigureMatchItemCellView(const FigureViewModel& figure, const QString& pageLabel, QString searchTerm);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void showAltText(const QString& altText);
    void refreshCaption();
    Job<> loadThumbnail(FigureViewModel figure);

    SearchResultsFigureButton* m_content;
    const QString m_searchTerm;

    /// None while the alternative text is shown.
    std::optional<QString> m_caption;
};
