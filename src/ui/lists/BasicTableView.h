#pragma once

#include "platform/Timer.h"
#include "ui/lists/KeyedModel.h"
#include "ui/lists/RowListView.h"

#include <ranges>

/// A flat list of items, each shown by a `BasicTableCellView` of any height.
///
///     table->configure<Deck>(&Deck::uuid, [](int, const Deck& deck) { return new DeckRow(deck); });
///     table->updateContent(decks);
class BasicTableView : public RowListView
{
    Q_OBJECT

public:
    explicit BasicTableView(QWidget* parent = nullptr);

    /// `keyOf(item)` names an item for as long as it is listed. `viewForRow(row, item)` makes a row's view,
    /// or null for none; the table owns the view.
    template <class Item>
    void configure(std::function<QString(const Item&)> keyOf,
                   std::function<BasicTableCellView*(int, const Item&)> viewForRow)
    {
        install(new Model<Item>(std::move(keyOf), this), [viewForRow](const QModelIndex& index) {
            return viewForRow(index.row(), KeyedModel<Item>::itemAt(index));
        });
    }

    /// Items that stay keep their rows. `resized` is sent now and again a second later. The items are of the
    /// type given to `configure`.
    template <std::ranges::range Items>
    void updateContent(const Items& items)
    {
        using Item = std::ranges::range_value_t<Items>;
        auto& model = dynamic_cast<Model<Item>&>(*m_model);
        std::vector<typename Model<Item>::Entry> entries;
        for (const Item& item : items)
            entries.push_back({model.keyOf(item), item});
        reload([&] { model.setEntries(std::move(entries)); });
    }

    /// These give the first row that fits, or -1.
    int indexOfKey(const QString& key) const { return m_model->indexOfKey(key).row(); }

    template <class Item>
    int indexOfItem(const Item& item) const
    {
        for (int row = 0; dynamic_cast<const Model<Item>*>(m_model) && row < rowCount(); ++row) {
            if (KeyedModel<Item>::itemAt(m_model->index(row, 0)) == item)
                return row;
        }
        return -1;
    }

    /// Selects the row and gives it the focus. A row that is missing gives null, and none is selected.
    BasicTableCellView* selectRow(int row, bool focusFirstItem = true);
    void resetCurrentCell() { markSelected({}); }

    /// The first row, or the second if the first has no controls.
    void focusFirstRow();

    QSize sizeHint() const override { return {RowListView::sizeHint().width(), fittingHeight()}; }

protected:
    void decorateRow(const QModelIndex& item, BasicTableCellView* view) const override;
    void enterRows() override;

private:
    template <class Item>
    struct Model : KeyedModel<Item>
    {
        Model(std::function<QString(const Item&)> key, QObject* parent)
            : KeyedModel<Item>(parent), keyOf(std::move(key))
        {}

        const std::function<QString(const Item&)> keyOf;
    };

    void install(KeyedModelBase* model, const RowFactory& makeRow);
    void reload(const std::function<void()>& change);

    KeyedModelBase* m_model = nullptr;
    Timer m_secondReport;
};
