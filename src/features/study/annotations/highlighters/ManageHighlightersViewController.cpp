/*
 * Builds the pane from top to bottom and keeps its list in step with the account's highlighters.
 * Each new value of myHighlighters goes through showHighlighters, which filters and sorts it, and
 * then rebuildRows, which reuses the rows it can. The rows and the button only ask the coordinator
 * for a sheet; what the student confirms there shows here when the stream delivers the changed
 * list. m_highlighters and m_rows run parallel, in the order shown.
 */
#include "features/study/annotations/highlighters/ManageHighlightersViewController.h"

#include "features/study/annotations/highlighters/HighlighterListViewModel.h"
#include "features/study/annotations/highlighters/HighlightersCoordinator.h"
#include "features/study/annotations/highlighters/ManageHighlighterItemViewController.h"
#include "platform/StableSort.h"
#include "ui/buttons/SwitchRow.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/Discard.h"
#include "ui/support/TabOrder.h"
#include "ui/views/BasicScrollView.h"

#include <QVBoxLayout>

namespace {

constexpr auto focusWait = 500ms;

/// Half a row shows that the list goes on.
constexpr int listHeight = ManageHighlighterItemViewController::rowHeight * 11 / 2;

constexpr auto withoutTitle = HighlightersCoordinator::SheetTitle::Hidden;

} // namespace

ManageHighlightersViewController::ManageHighlightersViewController(
    HighlightersCoordinator& coordinator, const std::optional<FastHighlighting>& fastHighlighting,
    QWidget* parent)
    : PreferencesPane(parent), m_coordinator(coordinator)
{
    // Without a setting, the switch and its divider are left out and the list comes first.
    if (fastHighlighting)
        addSwitch(*fastHighlighting);
    addList();
    addNewButton();
    // Subscribed last, because showing highlighters needs both m_rowColumn and m_addNewButton.
    coordinator.highlighterListViewModel().myHighlighters.subscribe(
        this, [this](const QList<LXHighlighter>& highlighters) { showHighlighters(highlighters); });
}

void ManageHighlightersViewController::addSwitch(const FastHighlighting& fastHighlighting)
{
    auto* row = new SwitchRow(tr("Fast Highlight"), "fast_highlight");
    row->setToolTip(tr("Fast Highlight enables creation of highlights without using the popup menu"));
    // The subscription is tied to the switch, so it ends with the widget it updates.
    fastHighlighting.isOn.subscribe(row, [row](bool isOn) { row->setOn(isOn); });
    // The setter is copied into the connection, as the struct is only a reference argument here.
    connect(row, &BasicButton::pressed, this, [row, set = fastHighlighting.set] { set(row->isOn()); });
    m_column->addWidget(row);
    addDivider();
}

void ManageHighlightersViewController::addList()
{
    auto* rows = new QWidget;
    m_rowColumn = new QVBoxLayout(rows);
    m_rowColumn->setContentsMargins({});
    m_rowColumn->setSpacing(0);
    // The stretch stays last, since rows are inserted before it. It keeps a short list at the top
    // instead of spreading it over the height.
    m_rowColumn->addStretch();

    auto* list = new BasicScrollView;
    list->setAcceptsFirst(false);
    list->setAccessibleName(tr("My Highlighters"));
    list->setAccessibleDescription(tr("My Highlighters scroll area"));
    list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // Vertically the size hint is ignored, so a long list scrolls instead of making the pane
    // taller.
    list->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Ignored);
    // With rows of 46 this is 46 * 11 / 2 = 253, five rows and a half.
    list->setMinimumHeight(listHeight);
    list->setDocumentView(rows);

    QVBoxLayout* titled = section(tr("My Highlighters"), list);
    titled->setStretchFactor(list, 1);
    m_column->addLayout(titled, 1);
}

void ManageHighlightersViewController::addNewButton()
{
    m_addNewButton = new BasicButton(tr("Add New Highlighter"), BasicButton::Look::Primary);
    connect(m_addNewButton, &BasicButton::pressed, this,
            [this] { m_coordinator.showAddHighlighter(std::nullopt, m_highlighters, this, withoutTitle); });
    m_column->addWidget(m_addNewButton);
}

void ManageHighlightersViewController::showHighlighters(QList<LXHighlighter> highlighters)
{
    // A highlighter without a name gets no row. It is also missing from the names given to the add
    // sheet and from the count that allows deletion.
    highlighters.removeIf([](const LXHighlighter& each) { return each.getLabel().isEmpty(); });
    // Compared in lower case, so that "beta" comes between "Alpha" and "Gamma" and not after both.
    stableSort(highlighters, {}, [](const LXHighlighter& each) { return each.getLabel().toLower(); });
    m_highlighters = highlighters;
    rebuildRows();
}

/// A row stays through an edit, so that the focus comes back to it.
void ManageHighlightersViewController::rebuildRows()
{
    // m_rows starts again empty, and former gives up each row that is still wanted. What is left
    // in it afterwards belongs to highlighters that have gone.
    QList<Row*> former = std::exchange(m_rows, {});
    const bool wasEmpty = former.isEmpty();
    for (const LXHighlighter& highlighter : std::as_const(m_highlighters)) {
        const auto kept = std::ranges::find(former, highlighter, &Row::highlighter);
        Row* row = kept != former.end() ? former.takeAt(kept - former.begin()) : makeRow(highlighter);
        // The last remaining highlighter cannot be deleted. All rows are configured again, as a
        // second highlighter arriving changes this for the first.
        row->configure(m_highlighters.size() > 1);
        // Taken out and put back at its new place. With A, B, C shown and C renamed to sort first,
        // C goes in at 0, then A at 1 and B at 2.
        m_rowColumn->removeWidget(row);
        m_rowColumn->insertWidget(int(m_rows.size()), row);
        m_rows << row;
    }
    std::ranges::for_each(former, discard);

    QWidgetList regions(m_rows.begin(), m_rows.end());
    // The tab order follows the sorted rows and ends at the button, whatever order the rows were
    // made in.
    arrangeTabOrder(regions << m_addNewButton);
    // The focus moves to the first row when the list fills for the first time or a row has gone.
    // After a plain edit or addition it is left alone. discard leaves the list former itself as it
    // was, so its emptiness still tells.
    if (!m_rows.isEmpty() && (wasEmpty || !former.isEmpty()))
        focusAfter(focusWait, m_rows.first());
}

ManageHighlighterItemViewController*
ManageHighlightersViewController::makeRow(const LXHighlighter& highlighter)
{
    auto* row = new Row(highlighter, m_rowColumn->parentWidget());
    connect(row, &Row::editWanted, this, [this, highlighter] {
        // m_highlighters is read at the press, so the sheet compares with the current names and
        // not those from when the row was made.
        m_coordinator.showAddHighlighter(highlighter, m_highlighters, this, withoutTitle);
    });
    connect(row, &Row::removalWanted, this,
            [this, highlighter] { m_coordinator.showRemoveHighlighter(highlighter, this); });
    // The list may already be on screen, and Qt keeps a child made then hidden until it is shown.
    row->show();
    return row;
}
