/*
 * Measures how long a shelf of two thousand titles takes to appear, and to move by one frame. The
 * covers are made in memory, so no download enters the figures. showShelf() returns a shelf that
 * has been laid out and painted; one benchmark times that call, the other makes it once and then
 * times the scroll bar.
 */
#include "clients/MockBook.h"
#include "core/BrandImages.h"
#include "core/Theme.h"
#include "features/library/bookoptions/BookOptionsMenuCoordinator.h"
#include "features/library/model/support/FakeLibrary.h"
#include "features/library/shelves/BookListViewController.h"
#include "formats/Images.h"
#include "praxion/support/TestEngine.h"
#include "state/UserState.h"

#include <QApplication>
#include <QPixmapCache>
#include <QScrollBar>
#include <benchmark/benchmark.h>

namespace {

constexpr int titleCount = 2000;

class CoveredBook : public MockBook
{
public:
    // Editions run from 0 to 8 and start over: volume 8 has edition 8, volume 9 has 0.
    explicit CoveredBook(int number)
        : MockBook(std::make_shared<LXBookMetadata>(LXBookMetadata::Fields{
            .id = QString::number(number),
            .title = QString("Principles of Environmental Science and Engineering, Volume %1").arg(number),
            .editionNumber = number % 9}))
    {}

    /// The id after the end of the picture makes each cover one that has to be decoded.
    Task<std::optional<LXImage>> loadCover() override
    {
        // Drawn and encoded once, at the first call, and then shared by all books. Later calls
        // only copy the bytes and append the id.
        static const QByteArray png = formats::encodePng(brandImage("default-cover", {600, 800}).toImage());
        co_return LXImage::fromPng(png + id().toLatin1());
    }
};

struct LargeLibrary
{
    LargeLibrary()
    {
        installTheme();
        BookList books;
        for (int number = 0; number < titleCount; ++number)
            books.append(std::make_shared<BookViewModel>(std::make_shared<CoveredBook>(number)));
        // Set once with the whole list, so that observers see one change and not two thousand.
        library.unfilteredBooklist.set(books);
    }

    std::unique_ptr<BookListViewController> showShelf()
    {
        auto shelf =
            std::make_unique<BookListViewController>(ShelfType::myLibrary, library, optionsMenu, userState);
        shelf->resize(1696, 1040); // beside the sidebar on a full HD screen
        shelf->show();
        // Handles the events that showing has queued; the repaint() after it then paints at once,
        // without waiting for another event.
        QApplication::processEvents();
        shelf->repaint();
        // The caller owns the shelf and must drop it before this library, whose members it was
        // given.
        return shelf;
    }

    TestEngine engine;
    FakeLibrary library;
    BookOptionsMenuCoordinator optionsMenu{library};
    UserState userState;
};

void showShelfOfTwoThousandTitles(benchmark::State& state)
{
    state.SetLabel("target: 300 ms");
    LargeLibrary library;
    for (auto _ : state) {
        // The cache belongs to the whole process, so pictures from the iteration before would
        // otherwise be drawn without decoding.
        QPixmapCache::clear();
        // The returned shelf is destroyed right here, so taking it down is part of the figure.
        library.showShelf();
    }
}

void scrollShelfOneFrame(benchmark::State& state)
{
    state.SetLabel("target: 16 ms");
    LargeLibrary library;
    const auto shelf = library.showShelf();
    QScrollBar* bar = shelf->verticalScrollBar();
    for (auto _ : state) {
        // Wraps round, so that the shelf moves however many iterations run: with a maximum of
        // 1000, 900 plus 120 gives 20. This needs a maximum above zero, that is, more titles than
        // fit in the view.
        bar->setValue((bar->value() + int(state.range())) % bar->maximum());
        QApplication::processEvents();
    }
}

} // namespace

BENCHMARK(showShelfOfTwoThousandTitles)->Unit(benchmark::kMillisecond);

// A notch of the wheel, and a fling that brings a new row into sight with every frame.
BENCHMARK(scrollShelfOneFrame)->ArgName("pixels")->Arg(120)->Arg(468)->Unit(benchmark::kMillisecond);
