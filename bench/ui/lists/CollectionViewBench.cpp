/*
 * Measures a collection view with 2000 cards: how long it takes to build, show and destroy one,
 * and how long one scroll step takes. Shelf is both the data source and the owner of the view,
 * which asks it for the count, for new cards and for their contents.
 */
#include "core/BrandImages.h"
#include "ui/buttons/BasicButton.h"
#include "ui/images/BasicImageView.h"
#include "ui/lists/CollectionFlowLayout.h"
#include "ui/lists/CollectionSource.h"
#include "ui/lists/LXCollectionView.h"
#include "ui/lists/LXCollectionViewItem.h"
#include "ui/text/BasicLabel.h"

#include <QApplication>
#include <QBoxLayout>
#include <QScrollBar>
#include <benchmark/benchmark.h>

namespace {

struct Card : LXCollectionViewItem
{
    Card()
    {
        auto* column = new QVBoxLayout(this);
        column->addWidget(cover, 1);
        column->addWidget(title);
        column->addWidget(new BasicButton("Options"));
    }

    BasicImageView* cover = new BasicImageView;
    BasicLabel* title = new BasicLabel;
};

struct Shelf : CollectionSource
{
    Shelf()
    {
        view.setDataSource(this);
        view.resize(1280, 900);
        view.show();
        // Handles the events that show() has queued, so their work counts as part of building a
        // shelf.
        QApplication::processEvents();
    }

    int numberOfItems(int) const override { return 2000; }
    LXCollectionViewItem* makeItem() override { return new Card; }
    void configureItem(LXCollectionViewItem& item, IndexPath path) override
    {
        // The cast holds because makeItem creates nothing but cards.
        static_cast<Card&>(item).cover->setImage(cover);
        static_cast<Card&>(item).title->setText(QString("Title %1").arg(path.item));
    }

    QPixmap cover = defaultBookCover();
    // Declared last and so destroyed first, while the cover and the data source it was given still
    // exist.
    LXCollectionView view{new CollectionFlowLayout({.itemSize = {238, 456}})};
};

void showTwoThousandCards(benchmark::State& state)
{
    state.SetLabel("target: 300 ms");
    // The shelf is destroyed within the round, so tearing it down is timed too.
    for (auto _ : state)
        const Shelf shelf;
}

void scrollCardsOneFrame(benchmark::State& state)
{
    state.SetLabel("target: 16 ms");
    const Shelf shelf;
    QScrollBar* bar = shelf.view.verticalScrollBar();
    for (auto _ : state) {
        // Wraps round at the end: with a maximum of 1000, 960 goes to 80. The cards have to be
        // taller than the view, since a maximum of 0 cannot be divided by.
        bar->setValue((bar->value() + 120) % bar->maximum());
        QApplication::processEvents();
    }
}

} // namespace

BENCHMARK(showTwoThousandCards)->Unit(benchmark::kMillisecond);
BENCHMARK(scrollCardsOneFrame)->Unit(benchmark::kMillisecond);
