/*
 * Shows chapters and their hits as an expanded outline of two levels. setContentHits turns grouped
 * results into chapters that can each make their own rows, and setChapters stores them and builds
 * a model of the same shape. The model holds no content, so makeRow looks it up in m_chapters by
 * row number, and the two must match.
 */
#include "features/study/searchresults/HitOutlineView.h"

#include "features/study/common/ChapterRow.h"
#include "features/study/searchresults/ContentMatchItemCellView.h"
#include "features/study/searchresults/HitMarker.h"
#include "ui/lists/KeyedModel.h"

namespace {

constexpr int typicalRowHeight = 64;

/// Only the shape: a row's place in it says which chapter or hit it is.
using Shape = KeyedModel<std::monostate>;

// The numbering runs on through chapters and hits so that no key occurs twice: chapters with two
// hits and one get 1 (2, 3) and 4 (5).
Shape* shapeOf(const QList<HitOutlineView::Chapter>& chapters, QObject* parent)
{
    int count = 0;
    std::vector<Shape::Entry> entries;
    for (const auto& chapter : chapters) {
        entries.push_back({QString::number(++count), {}});
        for (qsizetype hit = 0; hit < chapter.hitCount; ++hit)
            entries.back().children.push_back({QString::number(++count), {}});
    }
    auto* shape = new Shape(parent);
    shape->setEntries(std::move(entries));
    return shape;
}

} // namespace

HitOutlineView::HitOutlineView(QWidget* parent) : BasicOutlineView(parent)
{
    rows().setEstimatedHeight(typicalRowHeight);
}

void HitOutlineView::setChapters(QList<Chapter> chapters)
{
    // The view lets go of the old model before it is deleted, and m_chapters changes only while no
    // model is set, so no index meets the wrong chapters.
    QAbstractItemModel* former = rows().model();
    setModel(nullptr, {});
    delete former;

    m_chapters = std::move(chapters);
    setModel(shapeOf(m_chapters, this), [this](const QModelIndex& item) { return makeRow(item); });
    expandAll();
}

void HitOutlineView::setContentHits(const QList<ContentResultsDataItem>& groups, HitMarker& marker)
{
    QList<Chapter> chapters;
    for (const ContentResultsDataItem& group : groups) {
        // The hits are captured by value because rows are made after this call has returned. The
        // marker is only referred to and must live as long as rows can be made.
        chapters.append({group.title, group.children.size(), [hits = group.children, &marker](int index) {
                             auto* row = new ContentMatchItemCellView(hits[index]);
                             marker.track(row, hits[index].location());
                             return row;
                         }});
    }
    setChapters(std::move(chapters));
}

BasicTableCellView* HitOutlineView::makeRow(const QModelIndex& item)
{
    if (item.parent().isValid())
        return m_chapters.at(item.parent().row()).makeRow(item.row());

    const Chapter& chapter = m_chapters.at(item.row());
    auto* row = new ChapterRow(*this, chapter.title);
    row->setResultCount(int(chapter.hitCount));
    return row;
}
