/*
 * Measures 2000 single appends to a model that a shown outline already watches, so the model
 * announces each row separately.
 */
#include "support/Waiting.h"
#include "ui/lists/BasicOutlineView.h"
#include "ui/lists/BasicTableCellView.h"

#include <QStandardItemModel>
#include <benchmark/benchmark.h>

namespace {

void insertTwoThousandRowsOneByOne(benchmark::State& state)
{
    state.SetLabel("target: 16 ms");
    for (auto _ : state) {
        // Created before the outline and so destroyed after it; building and destroying both is
        // part of the time.
        QStandardItemModel model;
        BasicOutlineView outline;
        outline.setModel(&model, [](const QModelIndex&) { return new BasicTableCellView; });
        outline.show();
        for (int i = 0; i < 2000; ++i)
            model.appendRow(new QStandardItem);
        drainEvents();
    }
}
BENCHMARK(insertTwoThousandRowsOneByOne)->Unit(benchmark::kMillisecond)->Iterations(10);

} // namespace
