/*
 * Shows a source's cards in a scrolling viewport, making them only for what is in sight and
 * reusing those that have left. New data or a new size goes through `updateLayout`, which prepares
 * the layout, sets the scroll ranges and ends in `placeItems`; scrolling goes straight to
 * `placeItems`. That step recycles, fetches and positions cards in `m_items`, which is kept in
 * reading order. The layout works in unscrolled left-to-right coordinates, and `toViewport` and
 * `visibleArea` convert between those and the viewport. Item counts are cached at each reload, and
 * range checks go by them.
 */
#include "ui/lists/LXCollectionView.h"

#include "ui/lists/CollectionFlowLayout.h"
#include "ui/lists/CollectionSource.h"
#include "ui/lists/LXCollectionViewItem.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Discard.h"
#include "ui/support/HoverTracker.h"
#include "ui/support/TabOrder.h"

#include <QApplication>
#include <QPainter>
#include <QScrollArea>
#include <QScrollBar>
#include <QStyle>

namespace {

constexpr int spaceAboveSection = 25;
constexpr int scrollStep = 40;

// Climbs from the view to its window, so the innermost area comes first.
QList<QScrollArea*> enclosingScrollAreas(const QWidget* view)
{
    QList<QScrollArea*> areas;
    for (; !view->isWindow(); view = view->parentWidget()) {
        if (auto* area = qobject_cast<QScrollArea*>(view->parentWidget()))
            areas.append(area);
    }
    return areas;
}

void setScrollRange(QScrollBar* bar, int content, int page)
{
    bar->setSingleStep(scrollStep);
    bar->setPageStep(page);
    // Content shorter than the page gives the range 0 to 0, so the bar cannot move.
    bar->setRange(0, std::max(0, content - page));
}

void scrollToShow(QScrollBar* bar, int start, int length)
{
    // With a page of 500 at value 0, a card at 600 that is 100 long moves the bar to 200, just far
    // enough for its end. The outer minimum lets the start win when a card is longer than the
    // page.
    bar->setValue(std::min(start, std::max(bar->value(), start + length - bar->pageStep())));
}

} // namespace

LXCollectionView::LXCollectionView(CollectionFlowLayout* layout, QWidget* parent)
    : QAbstractScrollArea(parent), m_layout(layout)
{
    // As a child of the view, the layout is deleted along with it.
    m_layout->setParent(this);
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::StrongFocus);
    setAccessibleRole(this, QAccessible::List);
    viewport()->setAutoFillBackground(false);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    if (scrollsSideways()) {
        setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    }
    connect(qApp, &QApplication::focusChanged, this, &LXCollectionView::followFocus);
}

LXCollectionView::~LXCollectionView()
{
    // The base class gives up the focus as it goes.
    disconnect(qApp, nullptr, this, nullptr);
    // A page's scroll bar must not call `placeItems` while the rest of the view is being torn
    // down.
    for (QScrollArea* page : enclosingScrollAreas(this))
        disconnect(page->verticalScrollBar(), nullptr, this, nullptr);
}

void LXCollectionView::setDataSource(CollectionSource* source)
{
    // Comes before the cards are taken out, since the selected one is looked up in `m_items`.
    deselectAll();
    for (const auto& [indexPath, item] : std::exchange(m_items, {}))
        recycle(item);
    // Another source makes another kind of card.
    for (LXCollectionViewItem* item : std::exchange(m_spareItems, {}))
        discard(item);
    m_source = source;
    reloadData();
}

void LXCollectionView::reloadData()
{
    m_itemCounts.clear();
    // Without a source there are no sections, and every index path counts as outside the data.
    for (int section = 0; m_source && section < m_source->numberOfSections(); ++section)
        m_itemCounts.append(m_source->numberOfItems(section));

    // Judged by the new counts, but while the old card is still in `m_items`, so that
    // `deselectAll` can find it and take the focus off it.
    const bool selectionIsGone = m_selection && !contains(*m_selection);
    if (selectionIsGone)
        deselectAll();
    for (const auto& [section, header] : std::exchange(m_headers, {}))
        discard(header);
    // Loops over a copy, because cards are erased from `m_items` on the way.
    for (const auto& [indexPath, item] : std::map(m_items)) {
        if (contains(indexPath)) {
            configure(item, indexPath);
        } else {
            m_items.erase(indexPath);
            recycle(item);
        }
    }
    updateLayout();
    // The height for a width may have changed with the counts, so the surrounding layout has to
    // ask again.
    updateGeometry();

    // If card 9 was selected and only six are left in the last section, card 5 is selected. A
    // selection that stays gets its focused look again, as its card has just been refilled.
    if (const auto last = lastItemUpTo(int(m_itemCounts.size()) - 1); selectionIsGone && last)
        select(*last);
    else if (m_selection && holdsFocus())
        selectedItem()->setFocused(true);
}

// Needs a selection. Only the keys in `m_items` change: moving from 2 to 5 files the card of 5
// under 2. The cards' own index paths and contents follow when `reloadData` configures them.
void LXCollectionView::moveSelectedItem(IndexPath indexPath)
{
    auto moved = m_items.extract(*m_selection);
    if (auto displaced = m_items.extract(indexPath)) {
        displaced.key() = *m_selection;
        m_items.insert(std::move(displaced));
    }
    moved.key() = indexPath;
    m_items.insert(std::move(moved));
    m_selection = indexPath;
    for (const auto& [place, item] : m_items)
        item->raise(); // screen readers go through the cards in stacking order
}

void LXCollectionView::setBackgroundColor(DynamicColor color)
{
    m_backgroundColor = color;
    viewport()->update();
}

// A growing view takes its height from `heightForWidth`, and its own vertical bar stays out of
// use.
void LXCollectionView::setGrowsToFit(bool grows)
{
    m_growsToFit = grows;
    QSizePolicy policy(QSizePolicy::Expanding, grows ? QSizePolicy::Preferred : QSizePolicy::Expanding);
    policy.setHeightForWidth(grows);
    setSizePolicy(policy);
    setVerticalScrollBarPolicy(grows ? Qt::ScrollBarAlwaysOff : Qt::ScrollBarAsNeeded);
}

LXCollectionViewItem* LXCollectionView::itemAt(IndexPath indexPath) const
{
    const auto found = m_items.find(indexPath);
    return found == m_items.end() ? nullptr : found->second;
}

int LXCollectionView::itemsPerRow() const
{
    return m_layout->itemsPerRow();
}

// Moves the view's own bars first and then the pages around it, because `revealInPage` goes by the
// offset the bars have reached.
void LXCollectionView::scrollToItem(IndexPath indexPath)
{
    if (!contains(indexPath))
        return;
    const QRect frame = m_layout->itemFrame(indexPath);
    scrollToShow(horizontalScrollBar(), frame.x(), frame.width());
    scrollToShow(verticalScrollBar(), frame.y(), frame.height());
    revealInPage(indexPath);
}

void LXCollectionView::scrollToStartOf(IndexPath indexPath)
{
    const QRect frame = m_layout->itemFrame(indexPath);
    const CollectionFlowLayout::Metrics& metrics = m_layout->metrics();
    const bool isInFirstRow = indexPath.item < itemsPerRow();
    // Cards in a section's first row leave room for what is above them: a header of 30 and an
    // inset of 10 give 40, while neither gives the minimum of 25. Later rows go right to the top
    // edge.
    const int above =
        isInFirstRow ? std::max(spaceAboveSection, metrics.headerHeight + metrics.sectionInset.top()) : 0;
    horizontalScrollBar()->setValue(frame.x() - metrics.sectionInset.left());
    verticalScrollBar()->setValue(frame.y() - above);
    revealInPage(indexPath);
}

void LXCollectionView::revealInPage(IndexPath indexPath)
{
    const QRect frame = toViewport(m_layout->itemFrame(indexPath));
    for (QScrollArea* page : enclosingScrollAreas(this)) {
        if (page->widget() && page->widget()->isAncestorOf(this))
            scrollToShow(page->verticalScrollBar(), viewport()->mapTo(page->widget(), frame.topLeft()).y(),
                         frame.height());
    }
}

QSize LXCollectionView::sizeHint() const
{
    const CollectionFlowLayout::Metrics& metrics = m_layout->metrics();
    // Room for a single card with its margins.
    return metrics.itemSize.grownBy(metrics.sectionInset);
}

QSize LXCollectionView::minimumSizeHint() const
{
    return m_growsToFit ? QSize(sizeHint().width(), 0) : QAbstractScrollArea::minimumSizeHint();
}

int LXCollectionView::heightForWidth(int width) const
{
    return m_growsToFit ? m_layout->contentSize(width).height() : -1;
}

// Both events can change where cards belong without a resize: a new direction mirrors them, and a
// move within a page brings other parts into sight.
bool LXCollectionView::event(QEvent* event)
{
    const bool handled = QAbstractScrollArea::event(event);
    if (event->type() == QEvent::LayoutDirectionChange || event->type() == QEvent::Move)
        placeItems();
    return handled;
}

void LXCollectionView::paintEvent(QPaintEvent* event)
{
    QPainter(viewport()).fillRect(event->rect(), m_backgroundColor.resolved());
}

void LXCollectionView::resizeEvent(QResizeEvent*)
{
    updateLayout();
}

// Pages are looked up here because the view may have been given its parents after construction.
// The unique connections keep repeated showing from adding further calls.
void LXCollectionView::showEvent(QShowEvent*)
{
    // What is in sight also changes when a page around the view scrolls or is resized.
    for (QScrollArea* page : enclosingScrollAreas(this)) {
        const QScrollBar* bar = page->verticalScrollBar();
        connect(bar, &QScrollBar::valueChanged, this, &LXCollectionView::placeItems, Qt::UniqueConnection);
        connect(bar, &QScrollBar::rangeChanged, this, &LXCollectionView::placeItems, Qt::UniqueConnection);
    }
    // Cards are not placed while the view is hidden, so that is made up for now.
    updateLayout();
}

void LXCollectionView::scrollContentsBy(int dx, int dy)
{
    // Moves the existing cards along with the pixels; `placeItems` then deals with those at the
    // edges. Offsets grow leftwards in a right-to-left layout, hence the changed sign.
    viewport()->scroll(isRightToLeft() ? -dx : dx, dy);
    placeItems();
    refreshHover(viewport());
}

void LXCollectionView::updateLayout()
{
    // The layout must know the counts and width before it is asked for a size or frames.
    m_layout->prepare(m_itemCounts, viewport()->width());
    const QSize content = m_layout->contentSize(viewport()->width());
    setScrollRange(horizontalScrollBar(), content.width(), viewport()->width());
    // A growing view claims no content height, so its range is 0 to 0 and only the page scrolls.
    setScrollRange(verticalScrollBar(), m_growsToFit ? 0 : content.height(), viewport()->height());
    placeItems();
}

// Brings the cards in line with what is in sight. Those that left are recycled before new ones are
// needed, so that `ensureItem` can take them from the spares.
void LXCollectionView::placeItems()
{
    if (!isVisible() || !m_source)
        return;
    const QRect area = visibleArea();
    const QList<IndexPath> inSight = area.isEmpty() ? QList<IndexPath>() : m_layout->itemsIn(area);
    for (const auto& [indexPath, item] : std::map(m_items)) {
        // The selected card stays even when out of sight, since it may hold the keyboard focus.
        if (indexPath != m_selection && !inSight.contains(indexPath)) {
            m_items.erase(indexPath);
            recycle(item);
        }
    }
    for (const IndexPath indexPath : inSight)
        ensureItem(indexPath);
    for (LXCollectionViewItem* item : std::as_const(m_spareItems))
        item->hide(); // only now, since showing a card again costs as much as filling it
    // Covers the selected card too, which has to keep its true place beyond the edge.
    for (const auto& [indexPath, item] : m_items) {
        const QRect frame = m_layout->itemFrame(indexPath);
        item->setGeometry(toViewport(frame));
        item->setOpacity(m_layout->itemOpacity(frame, area));
    }
    placeHeaders(area);
    emit m_layout->didLayout();
}

void LXCollectionView::placeHeaders(const QRect& visibleArea)
{
    for (int section = 0; section < m_itemCounts.size(); ++section) {
        const QRect frame = m_layout->headerFrame(section);
        // A reference into the map, so that making or discarding a header updates the entry. A
        // section without a header leaves null there and is asked again at the next placement.
        QWidget*& header = m_headers[section];
        if (!frame.intersects(visibleArea)) {
            discard(std::exchange(header, nullptr));
        } else if (header || (header = m_source->makeHeader(section))) {
            header->setParent(viewport());
            header->setGeometry(toViewport(frame));
            header->show();
        }
    }
}

// Returns the card at a path, or files a spare or new one there. The path must lie within the
// data, and a source is needed unless the card already exists.
LXCollectionViewItem* LXCollectionView::ensureItem(IndexPath indexPath)
{
    if (LXCollectionViewItem* item = itemAt(indexPath))
        return item;
    LXCollectionViewItem* item = m_spareItems.isEmpty() ? m_source->makeItem() : m_spareItems.takeLast();
    // Spare cards are still children of the viewport; setting a parent again would hide them for
    // nothing.
    if (item->parentWidget() != viewport())
        item->setParent(viewport());
    const auto added = m_items.emplace(indexPath, item).first;
    item->setGeometry(toViewport(m_layout->itemFrame(indexPath)));
    configure(item, indexPath);

    // Screen readers go through the cards in stacking order.
    if (const auto next = std::next(added); next != m_items.end())
        item->stackUnder(next->second);
    else
        item->raise();
    item->show();
    return item;
}

void LXCollectionView::configure(LXCollectionViewItem* item, IndexPath indexPath)
{
    // `selectItem` and `followFocus` read this path to find out which card they were given.
    item->m_indexPath = indexPath;
    m_source->configureItem(*item, indexPath);
    leaveTabOrder(item);
}

// The card stays a visible child of the viewport until `placeItems` either reuses it or hides it.
void LXCollectionView::recycle(LXCollectionViewItem* item)
{
    item->prepareForReuse();
    m_spareItems.append(item);
}

QPoint LXCollectionView::scrollOffset() const
{
    return {horizontalScrollBar()->value(), verticalScrollBar()->value()};
}

/// In the layout's coordinates.
QRect LXCollectionView::visibleArea() const
{
    QRect area = viewport()->rect();
    // Each page cuts the area down to its own frame: a view 2000 tall in a page 600 tall has at
    // most 600 in sight. Scrolled out of the page, it has an empty area.
    for (QScrollArea* page : enclosingScrollAreas(this))
        area &= QRect(viewport()->mapFrom(page, QPoint()), page->size());
    return QStyle::visualRect(layoutDirection(), viewport()->rect(), area).translated(scrollOffset());
}

QRect LXCollectionView::toViewport(const QRect& frame) const
{
    // The offset comes off before mirroring. In a viewport 500 wide, a frame at x 10 that is 100
    // wide lands at 390 when the layout runs right to left.
    return QStyle::visualRect(layoutDirection(), viewport()->rect(), frame.translated(-scrollOffset()));
}

bool LXCollectionView::scrollsSideways() const
{
    return m_layout->scrollDirection() == Qt::Horizontal;
}
