#pragma once

#include "platform/Timer.h"
#include "ui/lists/RowListView.h"

#include <any>
#include <ranges>
#include <vector>

class QStringListModel;

/// A flat list of items, each shown by a `BasicTableCellView` of any height.
///
///     table->configure<Deck>([](int, const Deck& deck) { return new DeckRow(deck); });
///     table->updateContent(decks);
class BasicTableView : public RowListView
{
    Q_OBJECT

public:
    explicit BasicTableView(QWidget* parent = nullptr);

    /// `viewForRow(row, item)` makes a row's view, or null for none. The table owns the view.
    template <class Item, class Factory>
    void configure(Factory viewForRow)
    {
        m_viewForRow = [viewForRow](int row, const std::any& item) -> BasicTableCellView* {
            return viewForRow(row, std::any_cast<const Item&>(item));
        };
    }

    /// Replaces all rows and selects none; `resized` is sent now and again a second later. The items
    /// are of the type given to `configure`.
    template <std::ranges::range Items>
    void updateContent(const Items& items)
    {
        reload(std::vector<std::any>(items.begin(), items.end()));
    }

    /// The first row whose item equals `item`, or -1.
    template <class Item>
    int indexOfItem(const Item& item) const
    {
        return indexWhere<Item>([&](const Item& candidate) { return candidate == item; });
    }

    template <class Item, class Predicate>
    int indexWhere(Predicate matches) const
    {
        for (int row = 0; row < rowCount(); ++row) {
            if (const Item* item = std::any_cast<Item>(&m_items[row]); item && matches(*item))
                return row;
        }
        return -1;
    }

    /// Selects the row and gives it the focus. A row that is missing gives null, and none is selected.
    BasicTableCellView* selectRow(int row, bool focusFirstItem = true);
    void resetCurrentCell() { markSelected({}); }

    /// The first row, or the second if the first has no controls.
    void focusFirstRow();

    /// Focuses the selected row's next control. False says that the focus should leave the list.
    bool restoreSelection();

    /// Whether the focus enters at the first row, and not where it left.
    void setFirstOnFirst(bool on) { m_entersAtFirstRow = on; }

    QSize sizeHint() const override { return {RowListView::sizeHint().width(), fittingHeight()}; }

protected:
    void decorateRow(const QModelIndex& item, BasicTableCellView* view) const override;
    void enterRows() override;

private:
    void reload(std::vector<std::any> items);
    BasicTableCellView* makeRow(int row);

    QStringListModel* m_blankRows; ///< One for each item.
    std::function<BasicTableCellView*(int, const std::any&)> m_viewForRow;
    std::vector<std::any> m_items;
    Timer m_secondReport;
    bool m_entersAtFirstRow = false;
};
