/*
 * Lets two buttons open or shut a whole outline, and keeps them in step with it. A press goes
 * through setAllExpanded to the outline. The outline's expansionChanged signal runs refresh, which
 * reads the rows anew to decide which button is enabled and whether the bar shows. Between calls
 * only the row count is kept.
 */
#include "features/study/common/ExpandCollapseBar.h"

#include "ui/buttons/DimmableButton.h"
#include "ui/lists/BasicOutlineView.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/views/Divider.h"

#include <QBoxLayout>

ExpandCollapseBar::ExpandCollapseBar(BasicOutlineView& outline, QWidget* parent)
    : QWidget(parent), m_outline(outline), m_expand(new DimmableButton(tr("Expand"), this)),
      m_collapse(new DimmableButton(tr("Collapse"), this))
{
    for (BasicButton* button : {m_expand, m_collapse}) {
        button->setFont(Fonts::system(13));
        button->setHorizontalPadding(Spacing::small);
        button->setToolTip(button->title());
    }
    auto* between = new Divider(Qt::Vertical);
    between->setFixedHeight(Spacing::medium);

    auto* row = new QHBoxLayout;
    row->setContentsMargins(Spacing::small, Spacing::tiny, Spacing::small, Spacing::tiny);
    row->setSpacing(Spacing::tiny);
    row->addWidget(m_expand);
    row->addWidget(between);
    row->addWidget(m_collapse);
    row->addStretch();

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addLayout(row);
    column->addWidget(new Divider);

    connect(m_expand, &BasicButton::pressed, this, [this] { setAllExpanded(true); });
    connect(m_collapse, &BasicButton::pressed, this, [this] { setAllExpanded(false); });
    connect(&outline, &BasicOutlineView::expansionChanged, this, &ExpandCollapseBar::refresh);
    connect(&outline, &BasicOutlineView::resized, this, [this] {
        // A resize that leaves the count as refresh last saw it is ignored, which spares a walk
        // over all the rows.
        if (m_outline.rowCount() != m_rowCount)
            refresh();
    });
    refresh();
}

void ExpandCollapseBar::setHasRoom(bool hasRoom)
{
    if (std::exchange(m_hasRoom, hasRoom) != hasRoom)
        refresh();
}

void ExpandCollapseBar::setAllExpanded(bool expanded)
{
    // The button that was pressed is about to be disabled, and would drop the focus.
    BasicButton* opposite = expanded ? m_collapse : m_expand;
    // Enabled first, since a disabled widget cannot take the focus.
    opposite->setEnabled(true);
    opposite->setFocus();
    if (expanded)
        m_outline.expandAll();
    else
        m_outline.collapseAll();
}

void ExpandCollapseBar::refresh()
{
    m_rowCount = m_outline.rowCount();
    bool anyOpen = false;
    bool anyShut = false;
    for (int row = 0; row < m_rowCount; ++row) {
        // Rows without children count for neither side. With one chapter open and another shut,
        // both flags end up true and both buttons work.
        if (const QModelIndex item = m_outline.itemAtRow(row); item.model()->hasChildren(item))
            (m_outline.isItemExpanded(item) ? anyOpen : anyShut) = true;
    }
    m_expand->setEnabled(anyShut);
    m_collapse->setEnabled(anyOpen);

    // Without a parent, show() would open the bar as a window of its own.
    if (!m_hasRoom || (!anyOpen && !anyShut))
        hide();
    else if (parentWidget())
        show();
}
