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
        button->setToolTip(button->title());
    }
    auto* between = new Divider(Qt::Vertical);
    between->setFixedHeight(Spacing::medium);

    auto* row = new QHBoxLayout;
    row->setContentsMargins(Spacing::medium, Spacing::tiny, Spacing::medium, Spacing::tiny);
    row->setSpacing(Spacing::small);
    row->addStretch();
    row->addWidget(m_expand);
    row->addWidget(between);
    row->addWidget(m_collapse);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addLayout(row);
    column->addWidget(new Divider);

    connect(m_expand, &BasicButton::pressed, this, [this] { setAllExpanded(true); });
    connect(m_collapse, &BasicButton::pressed, this, [this] { setAllExpanded(false); });
    connect(&outline, &BasicOutlineView::expansionChanged, this, &ExpandCollapseBar::refresh);
    connect(&outline, &BasicOutlineView::resized, this, &ExpandCollapseBar::refresh); // chapters came or went
    refresh();
}

void ExpandCollapseBar::setAllExpanded(bool expanded)
{
    // The pressed button is about to be disabled, and the focus would wander off.
    BasicButton* opposite = expanded ? m_collapse : m_expand;
    if (isAncestorOf(window()->focusWidget())) {
        opposite->setEnabled(true);
        opposite->setFocus();
    }
    if (expanded)
        m_outline.expandAll();
    else
        m_outline.collapseAll();
}

void ExpandCollapseBar::refresh()
{
    bool anyOpen = false;
    bool anyShut = false;
    const QAbstractItemModel* model = m_outline.itemAtRow(0).model();
    for (int row = 0; model && row < model->rowCount(); ++row) {
        if (const QModelIndex chapter = model->index(row, 0); model->hasChildren(chapter))
            (m_outline.isItemExpanded(chapter) ? anyOpen : anyShut) = true;
    }
    m_expand->setEnabled(anyShut);
    m_collapse->setEnabled(anyOpen);
}
