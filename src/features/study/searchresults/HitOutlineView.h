#pragma once

#include "features/study/searchresults/SearchHitViewModel.h"
#include "ui/lists/BasicOutlineView.h"

class HitMarker;

/// Hits under their chapters, which say how many they hold.
class HitOutlineView : public BasicOutlineView
{
    Q_OBJECT

public:
    struct Chapter
    {
        QString title;
        qsizetype hitCount;

        /// Called as a hit comes into sight.
        std::function<BasicTableCellView*(int hit)> makeRow;
    };

    explicit HitOutlineView(QWidget* parent = nullptr);

    /// Either starts afresh: at the top, with every chapter expanded and nothing selected.
    void setChapters(QList<Chapter> chapters);

    /// `marker` must last for as long as the list is in use.
    void setContentHits(const QList<ContentResultsDataItem>& groups, HitMarker& marker);

private:
    BasicTableCellView* makeRow(const QModelIndex& item);

    QList<Chapter> m_chapters;
};
