#include "ui/lists/RowListView.h"

#include "core/Colors.h"
#include "platform/Timer.h"
#include "ui/lists/BasicTableCellView.h"
#include "ui/support/Discard.h"
#include "ui/support/FocusRing.h"
#include "ui/support/HoverTracker.h"
#include "ui/support/Spacing.h"
#include "ui/support/TabOrder.h"

#include <QAccessible>
#include <QApplication>
#include <QPaintEvent>
#include <QPainter>
#include <QScopedValueRollback>
#include <QScrollBar>

namespace {

constexpr int scrollStep = 20;

/// A screen reader says nothing of where the focus went if it finds that where it came from is gone.
constexpr std::chrono::seconds screenReaderLag{5};

int heightOf(const QWidget& view, int width)
{
    const int wanted = view.hasHeightForWidth() ? view.heightForWidth(width) : view.sizeHint().height();
    // A view with neither a layout nor a size of its own still gets a row.
    const int height = wanted < 0 ? Metrics::controlHeight : wanted;
    return std::max({1, view.minimumHeight(), std::min(height, view.maximumHeight())});
}

} // namespace

RowListView::RowListView(QWidget* parent)
    : QAbstractScrollArea(parent), m_backgroundColor(Colors::PaletteAllOnes)
{
    setFrameShape(QFrame::NoFrame);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    verticalScrollBar()->setSingleStep(scrollStep);
    viewport()->setAutoFillBackground(false);
    setAcceptsFirst(true);
    FocusRing::of(this);

    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) { followFocus(now); });
}

RowListView::~RowListView()
{
    // The rows give up the focus later, in the base class's destructor.
    disconnect(qApp, nullptr, this, nullptr);
    if (m_rows.model())
        disconnect(m_rows.model(), nullptr, this, nullptr);
}

void RowListView::setModel(QAbstractItemModel* model, RowFactory makeRow)
{
    if (m_rows.model())
        disconnect(m_rows.model(), nullptr, this, nullptr);
    m_rows.setModel(model);
    m_makeRow = std::move(makeRow);
    if (model) {
        connect(model, &QAbstractItemModel::modelReset, this, &RowListView::reloadRows);
        connect(model, &QAbstractItemModel::layoutChanged, this, &RowListView::reloadRows);
        connect(model, &QAbstractItemModel::rowsInserted, this, &RowListView::scheduleReload);
        connect(model, &QAbstractItemModel::rowsRemoved, this, &RowListView::scheduleReload);
        connect(model, &QAbstractItemModel::rowsMoved, this, &RowListView::scheduleReload);
        connect(model, &QObject::destroyed, this, [this] { m_rows.invalidate(); });
        connect(model, &QAbstractItemModel::dataChanged, this, [this](QModelIndex first, QModelIndex last) {
            for (int row = first.row(); row <= last.row(); ++row)
                reloadItem(first.sibling(row, 0));
        });
    }
    reloadRows();
}

void RowListView::setAcceptsFirst(bool accepts)
{
    setFocusPolicy(accepts ? Qt::TabFocus : Qt::NoFocus);
}

void RowListView::setBackgroundColor(DynamicColor color)
{
    m_backgroundColor = color;
    viewport()->update();
}

int RowListView::rowForView(const QWidget* view) const
{
    for (const RowView& made : m_views) {
        if (made.view && made.view->isAncestorOf(view))
            return m_rows.find(made.item);
    }
    return -1;
}

BasicTableCellView* RowListView::viewOf(const QModelIndex& item) const
{
    for (const RowView& made : m_views) {
        if (item.isValid() && made.item == item && made.view)
            return made.view;
    }
    return nullptr;
}

void RowListView::scrollToRow(int row)
{
    if (!m_rows.item(row).isValid())
        return;
    // Until it settles, since the rows that come into sight may differ from their estimates.
    QScrollBar* bar = verticalScrollBar();
    int before = 0;
    do {
        before = bar->value();
        const int lowest = m_rows.top(row + 1) - viewport()->height();
        bar->setValue(std::min(std::max(before, lowest), m_rows.top(row)));
    } while (bar->value() != before);
}

/// Rows that come or go one by one are laid out once.
void RowListView::scheduleReload()
{
    m_rows.invalidate();
    if (!std::exchange(m_needsReload, true))
        QCoreApplication::postEvent(viewport(), new QEvent(QEvent::LayoutRequest));
}

void RowListView::reloadRows()
{
    m_needsReload = false;
    m_rows.invalidate();
    holdScrollPlace();

    // A selection that was folded away passes to the item that hides it.
    const bool hadFocus = isAncestorOf(window()->focusWidget());
    QModelIndex selected = m_selected;
    while (selected.isValid() && m_rows.find(selected) < 0)
        selected = selected.parent();
    const bool selectionMoved = m_selected != selected;
    markSelected(selected);

    layOutRows();
    for (const RowView& made : QList(m_views)) {
        if (made.view)
            decorateRow(made.item, made.view);
    }
    if (hadFocus && selectionMoved)
        focusSelectedRow();
}

/// Keeps the first row in sight where it is. A list at its top stays there, and so shows a new first row.
void RowListView::holdScrollPlace()
{
    QScrollBar* bar = verticalScrollBar();
    if (bar->value() == 0)
        return;
    for (const RowView& made : std::as_const(m_views)) {
        const int row = m_rows.find(made.item);
        if (row < 0 || !made.view || made.view->isHidden()
            || !made.view->geometry().intersects(viewport()->rect()))
            continue;
        const int position = m_rows.top(row) - made.view->y();
        const QScopedValueRollback later(m_isLayingOut, true);
        bar->setMaximum(std::max(bar->maximum(), position));
        bar->setValue(position);
        return;
    }
}

void RowListView::reloadItem(const QModelIndex& item)
{
    BasicTableCellView* view = viewOf(item);
    if (!view)
        return;
    if (!view->refresh(item)) {
        for (RowView& made : m_views)
            made.isStale |= made.view == view;
    }
    layOutRows();
}

void RowListView::remakeStaleViews()
{
    for (const auto& [item, old, isStale] : QList(m_views)) {
        if (!isStale || !old || old->isEditing())
            continue;
        const bool hadFocus = old->isAncestorOf(window()->focusWidget());
        const int control = old->currentResponder().value_or(0);
        discardView(old);

        BasicTableCellView* view = hadFocus ? ensureView(m_rows.find(item)) : nullptr;
        if (!view)
            continue;
        view->show();
        if (!view->focusResponderAt(control) && !view->focusFirstResponder())
            view->setFocus();
    }
}

void RowListView::layOutRows()
{
    if (m_needsReload)
        return reloadRows();
    if (std::exchange(m_isLayingOut, true))
        return;
    remakeStaleViews();

    // Measuring changes the range, and so perhaps the position, which brings other rows into sight.
    QScrollBar* bar = verticalScrollBar();
    int measuredAt = 0;
    do {
        measuredAt = makeRowsInSight();
        bar->setPageStep(viewport()->height());
        bar->setRange(0, std::max(0, fittingHeight() - viewport()->height()));
        bar->setValue(measuredAt);
    } while (bar->value() != measuredAt);
    placeViews();

    m_isLayingOut = false; // whoever hears of the height may resize the list
    if (std::exchange(m_reportedHeight, fittingHeight()) != fittingHeight())
        emit resized(fittingHeight());
}

/// Gives the scroll position that keeps the rows steady although those above changed height.
int RowListView::makeRowsInSight()
{
    const int reach = std::max(1, viewport()->height()); // a list sized to its rows starts with no height
    int position = verticalScrollBar()->value();
    for (int row = m_rows.rowAt(position); row < rowCount() && m_rows.top(row) < position + reach; ++row) {
        const BasicTableCellView* view = m_rows.shownHeight(row) > 0 ? ensureView(row) : nullptr;
        if (!view)
            continue;
        const int height = heightOf(*view, viewport()->width());
        if (m_rows.top(row) < position)
            position = std::max(m_rows.top(row), position + height - m_rows.height(row));
        m_rows.setHeight(row, height);
    }
    return position;
}

void RowListView::placeViews()
{
    m_views.removeIf([](const RowView& made) { return !made.view; });
    for (const auto& [item, view, isStale] : QList(m_views)) {
        const int row = m_rows.find(item);
        if (row < 0) {
            if (item.isValid() && view->isEditing())
                view->hide();
            else
                discardView(view);
            continue;
        }
        const QRect shown(0, m_rows.top(row) - verticalScrollBar()->value(), viewport()->width(),
                          m_rows.shownHeight(row));
        if (!shown.intersects(viewport()->rect()) && item != m_selected && !view->isEditing()) {
            discardView(view);
            continue;
        }
        view->setGeometry(shown.x(), shown.y(), shown.width(), m_rows.height(row));

        // An empty mask would mean none, so a row with no room is masked to a point outside it.
        view->setMask(shown.height() == view->height() ? QRegion()
                                                       : QRegion(0, -1, shown.width(), shown.height() + 1));
        view->show();
    }
}

BasicTableCellView* RowListView::ensureView(int row)
{
    const QModelIndex item = m_rows.item(row);
    if (BasicTableCellView* existing = viewOf(item); existing || !item.isValid())
        return existing;

    BasicTableCellView* view = m_makeRow(item);
    if (!view)
        return nullptr;
    insertInOrder(row, view);
    view->ensurePolished();

    leaveTabOrder(view);
    decorateRow(item, view);
    showSelection(view, m_selected == item);
    return view;
}

/// Screen readers take the rows in stacking order.
void RowListView::insertInOrder(int row, BasicTableCellView* view)
{
    view->setParent(viewport());
    const auto following = std::find_if(m_views.cbegin(), m_views.cend(), [&](const RowView& made) {
        return made.view && m_rows.find(made.item) > row;
    });
    if (following != m_views.cend())
        view->stackUnder(following->view);
    m_views.insert(following, RowView{m_rows.item(row), view});
}

void RowListView::discardView(BasicTableCellView* view)
{
    m_views.removeIf([view](const RowView& made) { return made.view == view; });
    if (view->isEditing())
        callSoon(view, [view] { view->finishEditing(); }); // it may change the model
    const bool hadFocus = view->isAncestorOf(window()->focusWidget());
    if (hadFocus)
        holdFocus();
    if (QAccessible::isActive() && (hadFocus || view->isSelected.value())) {
        view->hide();
        callAfter(screenReaderLag, view, [view] { view->deleteLater(); });
    } else {
        discard(view);
    }
}

bool RowListView::viewportEvent(QEvent* event)
{
    if (event->type() == QEvent::LayoutRequest) // a row wants another height
        layOutRows();
    return QAbstractScrollArea::viewportEvent(event);
}

void RowListView::paintEvent(QPaintEvent* event)
{
    QPainter(viewport()).fillRect(event->rect(), m_backgroundColor.resolved());
}

void RowListView::resizeEvent(QResizeEvent*)
{
    // To paint a shadow elsewhere in the window, Qt resizes hidden widgets while their updates are off. Rows
    // made in that moment would never be painted.
    if (viewport()->updatesEnabled())
        layOutRows();
    else
        QCoreApplication::postEvent(viewport(), new QEvent(QEvent::LayoutRequest));
}

void RowListView::scrollContentsBy(int, int)
{
    layOutRows();
    refreshHover(viewport());
}
