/*
 * Expands and collapses the rows of a tree, at once or with a sliding animation. Plain changes go
 * through `setExpanded`, animated ones through `slide`, and both first call `finishSlide`, so one
 * slide at most is under way. An opening slide stores the expanded state at its start and a
 * collapse at its end, because the children must have rows while their room shrinks.
 * `showExpansion` brings a row's disclosure button and accessible state into line with this.
 */
#include "ui/lists/BasicOutlineView.h"

#include "ui/buttons/DisclosureButton.h"
#include "ui/lists/BasicTableCellView.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Animate.h"

#include <QKeyEvent>
#include <QScrollBar>

namespace {

constexpr auto slideDuration = 500ms;

} // namespace

BasicOutlineView::BasicOutlineView(QWidget* parent) : RowListView(parent)
{
    setAccessibleRole(this, QAccessible::Tree);
}

void BasicOutlineView::expand(const QModelIndex& item)
{
    if (rowForItem(item) >= 0)
        setExpanded(item, true, false);
}

void BasicOutlineView::collapse(const QModelIndex& item)
{
    if (rowForItem(item) >= 0)
        setExpanded(item, false, false);
}

void BasicOutlineView::expandAll()
{
    // The invalid index stands for the whole tree.
    setExpanded({}, true, true);
}

void BasicOutlineView::collapseAll()
{
    setExpanded({}, false, true);
}

void BasicOutlineView::expandAnimated(const QModelIndex& item, bool withChildren)
{
    slide(item, true, withChildren);
}

Job<> BasicOutlineView::collapseAnimated(QPersistentModelIndex item, bool withChildren)
{
    return slide(item, false, withChildren);
}

Job<> BasicOutlineView::toggleItem(QPersistentModelIndex item)
{
    // An item that is still sliding shut counts as expanded. Settling it first makes the test
    // below see the state it was heading for, so a second toggle opens it again.
    finishSlide();
    if (isItemExpanded(item))
        co_await collapseAnimated(item);
    else
        expandAnimated(item);
}

void BasicOutlineView::setExpanded(const QModelIndex& item, bool expanded, bool withChildren)
{
    // The call may come from `finishSlide` itself; that has emptied `m_slide` by then, so the two
    // do not go round in circles.
    finishSlide();
    rows().setExpanded(item, expanded, withChildren);
    reloadRows();
    emit expansionChanged();
}

/// Grows or shrinks the room of the item's children, which stay expanded for as long as it lasts.
Job<> BasicOutlineView::slide(QPersistentModelIndex item, bool opening, bool withChildren)
{
    finishSlide();
    if (rowForItem(item) < 0 || !rows().isExpandable(item))
        co_return;
    // The item is already as asked, but its descendants may not be, so the change is applied
    // without an animation.
    if (isItemExpanded(item) == opening) {
        setExpanded(item, opening, withChildren);
        co_return;
    }

    // A slide that is finished early leaves its animation running. The ticket lets those late
    // steps see that a newer slide has taken over, and an empty `m_slide` that none has.
    const quint64 ticket = ++m_slideCount;
    m_slide = Slide{item, opening, withChildren, opening ? 0.0 : 1.0};
    if (opening) {
        rows().setExpanded(item, true, withChildren);
        // The room is closed before the rows are laid out, or the children would appear at full
        // height for a moment.
        rows().limitChildren(item, 0);
        reloadRows();
        emit expansionChanged();
    }
    const auto isCurrent = [this, ticket] { return m_slide && m_slideCount == ticket; };
    co_await animate(this, slideDuration, QEasingCurve::InOutQuad, [=, this](double progress) {
        if (!isCurrent())
            return;
        m_slide->openness = opening ? progress : 1 - progress;
        // Only the part of the children that can come into sight is animated, or a long chapter
        // would rush past. With a viewport of 600, scrolled to 1000, and the next row at 1100, 500
        // lie below the item, so the reach is 600. Children 5000 high then have a room of 300 at
        // half openness.
        const int reach = std::max(viewport()->height(), verticalScrollBar()->value() + viewport()->height()
                                                             - rows().top(rowForItem(item) + 1));
        rows().limitChildren(item, qRound(m_slide->openness * std::min(rows().childrenHeight(item), reach)));
        layOutRows();
        showExpansion(item, viewOf(item));
    });
    if (isCurrent())
        finishSlide();
}

void BasicOutlineView::finishSlide()
{
    const auto slide = std::exchange(m_slide, std::nullopt);
    if (!slide)
        return;
    rows().limitChildren({}, 0);
    // The item may have left the model during the slide, in which case there is nothing to
    // collapse and the rows are just reloaded.
    if (!slide->opening && slide->item.isValid())
        setExpanded(slide->item, false, slide->withChildren);
    else
        reloadRows();
}

void BasicOutlineView::showExpansion(const QModelIndex& item, BasicTableCellView* view) const
{
    if (!view || !rows().isExpandable(item))
        return;
    const bool isSliding = m_slide && m_slide->item == item;
    // During a slide the direction counts, since a closing item is still stored as expanded.
    const bool expanded = isSliding ? m_slide->opening : isItemExpanded(item);
    setAccessibleExpanded(view, expanded);
    if (auto* chapter = dynamic_cast<BasicOutlineChapterProtocol*>(view))
        chapter->setDisclosureExpanded(expanded);
    if (auto* button = view->findChild<DisclosureButton*>(); button && button->isVisibleTo(view)) {
        button->setOn(expanded);
        // Outside a slide the flag multiplies as 0 or 1, for the closed or the fully turned angle.
        button->setAngle(DisclosureButton::expandedAngle * (isSliding ? m_slide->openness : expanded));
    }
}

void BasicOutlineView::decorateRow(const QModelIndex& item, BasicTableCellView* view) const
{
    // Client is the role of a plain widget; a row that has chosen another keeps it.
    if (accessibleRole(view) == QAccessible::Client)
        setAccessibleRole(view, QAccessible::TreeItem);
    showExpansion(item, view);
}

void BasicOutlineView::keyPressEvent(QKeyEvent* event)
{
    const bool isSideways = event->key() == Qt::Key_Left || event->key() == Qt::Key_Right;
    // Arrow keys may carry the keypad modifier, so it is let through. Right expands, except in a
    // right-to-left layout, where it collapses.
    if (isSideways && !(event->modifiers() & ~Qt::KeypadModifier))
        slide(itemAtRow(selectedRow()), (event->key() == Qt::Key_Right) != isRightToLeft(), false);
    else
        RowListView::keyPressEvent(event);
}
