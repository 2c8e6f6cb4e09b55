/*
 * Opens titles in a real reader window and holds the test until the page has arrived. beginOpening
 * only starts the work; open then waits for the view model, a first navigation and at least one
 * stop, and move waits for the end of one movement. A wait that fails throws, which ends the test
 * before it can use a reader that is not ready.
 */
#include "features/reader/window/ReaderFixture.h"

namespace {

// The default location is that of the caller, so a failure inside open points to open, while move
// passes on the line of whoever called it.
void require(const std::function<bool()>& condition,
             const std::source_location& where = std::source_location::current())
{
    if (!waitUntil(condition))
        throw WaitedInVain("the reader to get there", where);
}

} // namespace

ReaderFixture::ReaderFixture()
{
    browser->openExternalBrowser = [this](const QUrl& url) { browsed << url; };
}

BookViewModelPtr ReaderFixture::addTitle(const QString& id, const EpubBuilder& epub)
{
    engine.addDownloadedTitle(id, epub);
    return library.awaitBook(id);
}

BookViewModelPtr ReaderFixture::addPdf()
{
    engine.addDownloadedPdf("notes");
    return library.awaitBook("notes");
}

void ReaderFixture::beginOpening(const BookViewModelPtr& book, const OpenBookRequest& request)
{
    reader = std::make_unique<BookViewController>();
    reader->resize(1200, 700);
    showAndActivate(*reader);
    reader->populate({windows, user, library, configuration, libraryView}, book, request);
}

void ReaderFixture::open(const BookViewModelPtr& book, const OpenBookRequest& request)
{
    beginOpening(book, request);
    require([this] {
        // The order matters: model() dereferences the view model, which is null until it has been
        // made.
        return reader->readerViewModel() && model().bookReaderDelegate.didNavigateSubject.value()
               && model().navigation.stops.value().count() > 0;
    });
}

void ReaderFixture::move(const std::function<void()>& action, const std::source_location& where)
{
    const QObject listener;
    bool hasArrived = false;
    // Subscribes before the action runs, so an arrival during the action itself is not missed.
    model().bookReaderDelegate.didEndMove.subscribe(&listener, [&] { hasArrived = true; });
    action();
    require([&] { return hasArrived; }, where);
}

void ReaderFixture::goToPage(const QString& label)
{
    move([&] { model().navigation.goToPage(label); });
}

QString ReaderFixture::pageLabel() const
{
    return view().book()->pageLabel(view().currentLocation());
}

void ReaderFixture::perform(Command command) const
{
    // A command that is refused fails the test under its own title, without ending it.
    EXPECT_TRUE(CommandTable::perform(command, reader.get())) << describe(command).title.toStdString();
}
