// The selection of `LXCollectionView`, and the keyboard focus that goes with it.

#include "ui/lists/LXCollectionView.h"

#include "ui/lists/CollectionSource.h"
#include "ui/lists/LXCollectionViewItem.h"
#include "ui/support/KeyboardAccess.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScopedValueRollback>

// Null only if there is nothing to select.
LXCollectionViewItem* LXCollectionView::currentItem()
{
    if (!m_selection)
        selectAndScroll(firstItemFrom(0));
    return selectedItem();
}

void LXCollectionView::selectAndScroll(std::optional<IndexPath> indexPath)
{
    if (!indexPath || !contains(*indexPath))
        return;
    // Scrolling first lets `select` place a card it has to make at the final offset.
    scrollToStartOf(*indexPath);
    select(*indexPath);
}

bool LXCollectionView::selectItem(const LXCollectionViewItem* item)
{
    // A recycled card keeps its last index path, so the path alone does not prove that the card is
    // in use.
    if (!item || itemAt(item->indexPath()) != item)
        return false;
    if (m_selection != item->indexPath())
        select(item->indexPath());
    return true;
}

void LXCollectionView::deselectAll()
{
    LXCollectionViewItem* item = selectedItem();
    if (!item)
        return;
    // The card may be reused from now on, which must not push the focus out of the collection.
    if (holdsFocus()) {
        // `setFocus` without a reason counts as a returning focus, for which `focusInEvent` could
        // select a card again. The flag holds that back, and `followFocus` too.
        const QScopedValueRollback moving(m_isMovingFocus, true);
        setFocus();
    }
    m_selection.reset();
    item->setFocused(false);
}

// The path must lie within the data. The former card only loses its focused look here; if it is
// out of sight, the next `placeItems` recycles it.
void LXCollectionView::select(IndexPath indexPath)
{
    LXCollectionViewItem* former = selectedItem();
    LXCollectionViewItem* item = ensureItem(indexPath);
    m_selection = indexPath;
    if (former && former != item)
        former->setFocused(false);
    if (holdsFocus())
        giveFocusToSelection();
    item->setFocused(true);
}

void LXCollectionView::giveFocusToSelection()
{
    const QScopedValueRollback moving(m_isMovingFocus, true);
    // A control inside the card that already has the focus keeps it, as after a click on it. The
    // window's focus widget is asked, which is known even while the window is inactive.
    if (LXCollectionViewItem* item = selectedItem(); itemContaining(window()->focusWidget()) != item)
        item->setFocus(Qt::TabFocusReason);
}

void LXCollectionView::focusCurrentOrFirst()
{
    const auto target = m_selection ? m_selection : firstItemFrom(0);
    if (!target || !m_source)
        return;
    scrollToItem(*target);
    // `select` hands the focus to the card only if the collection holds it, so the view takes it
    // first.
    if (!holdsFocus()) {
        const QScopedValueRollback moving(m_isMovingFocus, true);
        setFocus(Qt::TabFocusReason);
    }
    select(*target);
}

// Steps through the cards across sections, skipping empty ones. With sections of 3 and 2, forward
// from item 2 of section 0 tries item 3, finds it outside and takes item 0 of section 1. Without a
// selection, either direction starts at the first card; past an end, the focus leaves.
void LXCollectionView::moveByItem(bool forward)
{
    std::optional<IndexPath> target = firstItemFrom(0);
    if (m_selection) {
        const auto [item, section] = *m_selection;
        target = IndexPath{item + (forward ? 1 : -1), section};
        if (!contains(*target))
            target = forward ? firstItemFrom(section + 1) : lastItemUpTo(section - 1);
    }
    if (target)
        selectAndScroll(target);
    else
        leave(forward);
}

void LXCollectionView::moveUp(bool far)
{
    std::optional<IndexPath> target;
    if (m_selection) {
        const auto [item, section] = *m_selection;
        // With four cards per row, item 6 goes to 2, and a far move goes to 0 rather than -2. If
        // there are several sections, a far move goes to the start of the previous one that has
        // cards, as does any move from item 0.
        if (item > 0 && !(far && m_itemCounts.size() > 1))
            target = IndexPath{std::max(0, item - itemsPerRow() * (far ? 2 : 1)), section};
        else if (const auto before = lastItemUpTo(section - 1))
            target = IndexPath{0, before->section};
    }
    moveOrBeep(target, firstItemFrom(0));
}

void LXCollectionView::moveDown(bool far)
{
    std::optional<IndexPath> target;
    if (m_selection) {
        const auto [item, section] = *m_selection;
        const int last = m_itemCounts[section] - 1;
        // Stops at the last card: with four per row and ten cards, item 7 goes to 9, not 11. From
        // the last card, or on a far move among several sections, it goes to the next section that
        // has cards.
        if (item < last && !(far && m_itemCounts.size() > 1))
            target = IndexPath{std::min(last, item + itemsPerRow() * (far ? 2 : 1)), section};
        else
            target = firstItemFrom(section + 1);
    }
    moveOrBeep(target, lastItemUpTo(int(m_itemCounts.size()) - 1));
}

void LXCollectionView::moveOrBeep(std::optional<IndexPath> target, std::optional<IndexPath> edge)
{
    if (!target)
        QApplication::beep();
    // Even after a beep the edge card is selected and scrolled to, which also gives a start where
    // there was no selection. With no cards both are empty and nothing happens.
    selectAndScroll(target ? target : edge);
}

void LXCollectionView::leave(bool forward)
{
    // Brings the focus from the card back to the view, so that the step to the neighbour starts
    // there.
    deselectAll();
    // Calls the base class directly, since this class's own override would move among the cards
    // again.
    if (hasFocus())
        QAbstractScrollArea::focusNextPrevChild(forward);
    emit unhandledTab(forward);
}

bool LXCollectionView::focusNextPrevChild(bool next)
{
    if (!holdsFocus() || !isVisible() || !isEnabled())
        return QAbstractScrollArea::focusNextPrevChild(next);

    // A card whose focused control is being hidden or disabled keeps the selection.
    if (const QWidget* control = window()->focusWidget(); !control->isVisible() || !control->isEnabled()) {
        // The moving flag is not set here, so `focusInEvent` may pass the focus on to the selected
        // card.
        setFocus();
        return true;
    }
    if (m_overrideTabHandling) {
        moveByItem(next);
        return true;
    }
    // Tab goes on from the view rather than from a control inside a card. The selection remains
    // and only its look goes, so coming back finds the same card.
    const QScopedValueRollback moving(m_isMovingFocus, true);
    setFocus();
    if (LXCollectionViewItem* item = selectedItem())
        item->setFocused(false);
    return QAbstractScrollArea::focusNextPrevChild(next);
}

void LXCollectionView::focusInEvent(QFocusEvent* event)
{
    const bool byKeyboard = event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason
                            || event->reason() == Qt::OtherFocusReason;
    // A click is left to `followFocus`, which selects the card that gets the focus.
    if (!byKeyboard || m_isMovingFocus)
        return;
    // A focus that comes back, say from a reader's tab, leaves the view where it was scrolled to, but takes
    // someone who works by keys to the selection.
    const bool comesBack = event->reason() == Qt::OtherFocusReason;
    if (comesBack && m_selection && !isFullKeyboardAccessEnabled())
        return;
    // The first card that exists is the first one in sight, so nothing has to scroll.
    if (comesBack && !m_selection && !m_items.empty())
        select(m_items.begin()->first);
    else if (event->reason() == Qt::BacktabFocusReason && !m_selection) // Tab left it from there
        selectAndScroll(lastItemUpTo(int(m_itemCounts.size()) - 1));
    else
        focusCurrentOrFirst();
}

// Hears of each focus change in the application. The focused widget inside a card carries this
// view's event filter, so that arrow keys reach the collection first.
void LXCollectionView::followFocus(QWidget* before, QWidget* now)
{
    LXCollectionViewItem* entered = itemContaining(now);
    if (before && itemContaining(before))
        before->removeEventFilter(this);
    if (entered)
        now->installEventFilter(this);
    // The filters above are kept up even during the view's own focus moves; only the selection is
    // left alone then.
    if (m_isMovingFocus)
        return;

    LXCollectionViewItem* selected = selectedItem();
    const bool wasInSelection = selected && itemContaining(before) == selected;
    // Selecting the same card again when the focus returns from outside restores its look. A step
    // between two controls of the selected card changes nothing.
    if (entered && (entered != selected || !wasInSelection))
        select(entered->indexPath());
    else if (!entered && wasInSelection)
        selected->setFocused(false);
}

/// A control inside a card has its own Return and Space, but the arrows are the collection's.
bool LXCollectionView::eventFilter(QObject* watched, QEvent* event)
{
    // Return and Space act only if the card itself has the focus; for a control inside it
    // `handleKey` returns false, and the key goes on to the control.
    if (event->type() == QEvent::KeyPress && watched == window()->focusWidget())
        return handleKey(*static_cast<QKeyEvent*>(event), watched == selectedItem());
    return QAbstractScrollArea::eventFilter(watched, event);
}

void LXCollectionView::keyPressEvent(QKeyEvent* event)
{
    if (handleKey(*event, true))
        return;
    if (m_growsToFit)
        event->ignore(); // it is the page around it that scrolls
    else
        QAbstractScrollArea::keyPressEvent(event);
}

// True means the key is used up. `acts` tells whether Return and Space belong to the card.
bool LXCollectionView::handleKey(const QKeyEvent& event, bool acts)
{
    if (event.modifiers() & (Qt::ControlModifier | Qt::AltModifier))
        return false;
    const bool far = event.modifiers() & Qt::ShiftModifier;
    switch (event.key()) {
    case Qt::Key_Left:
    case Qt::Key_Right:
        // In a right-to-left layout Left is the forward key, so the comparison flips.
        moveByItem((event.key() == Qt::Key_Right) != isRightToLeft());
        return true;
    case Qt::Key_Up:
        moveUp(far);
        return true;
    case Qt::Key_Down:
        moveDown(far);
        return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
    case Qt::Key_Space:
        // `currentItem` selects the first card if need be, so there is a selection inside the
        // block. Repeats of a held key are used up without acting again.
        if (acts && !event.isAutoRepeat() && currentItem()) {
            scrollToItem(*m_selection); // or its menu would open over another card
            selectedItem()->performAction();
        }
        return acts;
    default:
        return false;
    }
}

bool LXCollectionView::holdsFocus() const
{
    const QWidget* focus = window()->focusWidget();
    // Also true when the view itself has the focus, since `isAncestorOf` counts the widget itself.
    return focus && isAncestorOf(focus);
}

LXCollectionViewItem* LXCollectionView::selectedItem() const
{
    return m_selection ? itemAt(*m_selection) : nullptr;
}

LXCollectionViewItem* LXCollectionView::itemContaining(const QWidget* widget) const
{
    for (const auto& [indexPath, item] : m_items) {
        if (item->isAncestorOf(widget))
            return item;
    }
    return nullptr;
}

bool LXCollectionView::contains(IndexPath indexPath) const
{
    // `value` gives 0 for a section that does not exist, negative ones included, so such a path is
    // never contained.
    return m_source && indexPath.item >= 0 && indexPath.item < m_itemCounts.value(indexPath.section);
}

std::optional<IndexPath> LXCollectionView::firstItemFrom(int section) const
{
    // Counts of 0, 0 and 4 from section 0 give item 0 of section 2. Starting past the last section
    // gives nothing.
    for (; section < m_itemCounts.size(); ++section) {
        if (m_itemCounts[section] > 0)
            return IndexPath{0, section};
    }
    return std::nullopt;
}

std::optional<IndexPath> LXCollectionView::lastItemUpTo(int section) const
{
    // A section of -1 gives nothing, which covers both a step back from the first section and data
    // without sections. Larger values must be existing sections.
    for (; section >= 0; --section) {
        if (m_itemCounts[section] > 0)
            return IndexPath{m_itemCounts[section] - 1, section};
    }
    return std::nullopt;
}
