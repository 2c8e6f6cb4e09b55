/*
 * Lays out a chapter's heading with a disclosure button, a title and an optional count, and turns
 * presses into requests to the outline. The row does not change its own state when pressed: it
 * asks the outline to toggle the item, and `setDisclosureExpanded` then records the state and
 * words the tooltip. To a screen reader the button stands for the row, so the title and the count
 * are copied into its name and description.
 */
#include "features/study/common/ChapterRow.h"

#include "core/Colors.h"
#include "ui/buttons/DisclosureButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/FocusRing.h"
#include "ui/support/Fonts.h"
#include "ui/support/MirroredMargins.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"
#include "ui/views/Divider.h"

#include <QBoxLayout>

ChapterRow::ChapterRow(BasicOutlineView& outline, const QString& title)
    : m_outline(outline), m_disclosure(new DisclosureButton(this)),
      m_title(new BasicLabel({}, Fonts::bold(13), Colors::PaletteBrighterText, this)),
      m_count(new BasicLabel({}, Fonts::system(12), Colors::PaletteLightText, this))
{
    m_title->setMaxLines(2);
    // Stays hidden until `setResultCount` is called, so a list without a search shows no number.
    m_count->hide();
    // The button speaks for the whole row.
    setAccessibilityHidden(m_title);
    setAccessibilityHidden(m_count);

    auto* row = new QHBoxLayout;
    row->setContentsMargins(mirroredMargins(Spacing::small, Spacing::small, Spacing::medium, Spacing::small));
    row->setSpacing(Spacing::small);
    row->addWidget(m_disclosure);
    row->addWidget(m_title, 1);
    row->addWidget(m_count);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addLayout(row);
    column->addWidget(new Divider);

    // Until the outline says that there is something under it.
    m_disclosure->hide();
    setItemsResponders({m_disclosure});
    connect(m_disclosure, &BasicButton::pressed, this, &ChapterRow::toggle);
    connect(this, &BasicView::pressed, this, &ChapterRow::toggle);
    // The button's own focus ring is turned off, and the whole row is ringed while the button has
    // the focus.
    m_disclosure->setUseBasicFocusMe(false);
    connect(m_disclosure, &BasicButton::focusChange, this,
            [this](bool focused) { applyBasicFocusRing(this, focused); });
    setTitle(title);
}

void ChapterRow::setTitle(const QString& title)
{
    m_title->setText(title);
    m_title->setToolTip(title);
    m_disclosure->setAccessibleName(title);
    describe();
}

void ChapterRow::setResultCount(int count)
{
    // Zero takes the plural: "0 results".
    m_count->setText(count == 1 ? tr("1 result") : tr("%1 results").arg(count));
    m_count->show();
    m_disclosure->setAccessibleDescription(m_count->text());
}

void ChapterRow::setDisclosureExpanded(bool expanded)
{
    m_isExpanded = expanded;
    m_disclosure->show();
    describe();
}

void ChapterRow::toggle()
{
    // The row number is looked up at each press, since it shifts when chapters above expand or
    // collapse.
    m_outline.toggleItem(m_outline.itemAtRow(m_outline.rowForView(this)));
}

void ChapterRow::describe()
{
    const QString state =
        m_isExpanded ? tr("%1, Expanded, click to collapse") : tr("%1, Collapsed, click to expand");
    // Depends on both the title and the state, so whatever changes either must call `describe`
    // again.
    m_disclosure->setToolTip(state.arg(m_title->text()));
}
