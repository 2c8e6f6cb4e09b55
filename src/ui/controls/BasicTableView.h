#pragma once

#include "platform/Timer.h"
#include "ui/controls/BasicScrollView.h"

#include <QPointer>

#include <any>
#include <functional>
#include <map>
#include <ranges>
#include <vector>

class BasicTableCellView;

/// A list of row views, usually `BasicTableCellView`s, of any height. Only the rows in sight and the
/// selected one exist; the others are made again when they are needed. Up and Down move the selection
/// and the focus with it, and Return or Space presses the selected row.
///
///     table->configure<Deck>([](int, const Deck& deck) { return new DeckRow(deck); });
///     table->updateContent(decks);
class BasicTableView : public BasicScrollView
{
    Q_OBJECT

public:
    explicit BasicTableView(QWidget* parent = nullptr);
    ~BasicTableView() override;

    /// `viewForRow(row, item)` makes a row's view, or null for none. The table owns the view.
    template <class Item, class Factory>
    void configure(Factory viewForRow)
    {
        m_viewForRow = [viewForRow](int row, const std::any& item) -> QWidget* {
            return viewForRow(row, std::any_cast<const Item&>(item));
        };
    }

    /// Replaces all rows and selects none. The items are of the type given to `configure`.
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

    int rowCount() const { return int(m_items.size()); }
    /// Rows that have not been made yet count as high as the first.
    int fittingHeight() const { return m_tops.back(); }
    QRect rectOfRow(int row) const;
    /// Null unless the row is in sight or selected.
    QWidget* viewAtRow(int row) const;
    void scrollRowToVisible(int row);

    /// -1 for none.
    int selectedRow() const { return m_selectedRow; }
    /// Selects the row and gives it the focus. Null for a row that is missing or no cell.
    BasicTableCellView* selectRow(int row, bool focusFirstItem = true);
    void resetCurrentCell();
    /// The first row, or the second if the first has no controls.
    void focusFirstRow();
    bool focusSelectedRow() { return selectRow(m_selectedRow) != nullptr; }
    /// Focuses the selected row's next control. False says that the focus should leave the list.
    bool restoreSelection();

    /// Whether the focus enters at the first row, and not where it left.
    void setFirstOnFirst(bool on) { m_entersAtFirstRow = on; }

    QSize sizeHint() const override;

signals:
    /// After each update, again a second later, and whenever the rows' total height changes.
    void resized(int fittingHeight);
    void selectionChanged(int row);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    void reload(std::vector<std::any> items);
    void layOutRows();
    bool measureRows();
    void dropRowsOutside(int first, int last);
    QWidget* makeRow(int row);
    int rowAt(int y) const;
    int rowContaining(const QWidget* widget) const;
    BasicTableCellView* cellAt(int row) const;
    void markSelected(int row);

    std::function<QWidget*(int, const std::any&)> m_viewForRow;
    std::vector<std::any> m_items;
    std::vector<int> m_heights; ///< -1 until the row has been measured.
    std::vector<int> m_tops{0}; ///< Of each row, and then the bottom of the last.
    std::map<int, QPointer<QWidget>> m_views;
    QMetaObject::Connection m_followingFocus;
    Timer m_secondReport;
    int m_selectedRow = -1;
    bool m_entersAtFirstRow = false;
    bool m_isLayingOut = false;
};
