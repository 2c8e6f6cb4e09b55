/*
 * Sets up a library coordinator in a window over the test engine, with the steps that the tests
 * share. A title is published to the engine first and then awaited in the coordinator's list, so
 * start has to run before add or awaitBook. Through eventually, the manual scheduler is advanced
 * until a condition holds; shows and answer build on it.
 */
#include "features/library/window/LibraryTest.h"

#include "clients/SessionClient.h"
#include "ui/sheets/Sheet.h"

LibraryTest::LibraryTest(TestPublisher::Samples samples) : engine({.samples = samples})
{
    browser->openExternalBrowser = [this](const QUrl& url) { browsed << url; };
}

void LibraryTest::start(QSize size)
{
    library = std::make_unique<LibraryCoordinator>(&window, user, windows, *configuration);
    window.resize(size);
    showAndActivate(window);
    library->start();
    ASSERT_TRUE(waitUntil([&] { return library->unfilteredBooklist.value().has_value(); }));
}

BookViewModelPtr LibraryTest::add(const QString& id, const QJsonObject& entry)
{
    engine.addTitle(id, EpubBuilder::textbook(id), entry);
    return awaitBook(id);
}

BookViewModelPtr LibraryTest::addDownloaded(const QString& id, const QJsonObject& entry)
{
    const BookViewModelPtr book = add(id, entry);
    await(book->downloadAsset());
    // Forgets what this download announced, so that a test finds only later notifications.
    windows.notifications.clear();
    return book;
}

BookViewModelPtr LibraryTest::awaitBook(const QString& id)
{
    // Throws, because the ASSERT macros work only in functions that return void, and a null book
    // would fail later and less clearly.
    if (!waitUntil([&] { return library->findBookViewModel(id) != nullptr; }))
        throw std::runtime_error("The library never got " + id.toStdString());
    const BookViewModelPtr book = library->findBookViewModel(id);
    book->setActive(true);
    return book;
}

bool LibraryTest::eventually(const std::function<bool()>& condition)
{
    return scheduler.advanceUntil(condition);
}

bool LibraryTest::shows(const QString& name)
{
    return eventually([&] { return isShowing(name); });
}

void LibraryTest::answer(const QString& choice)
{
    ASSERT_TRUE(
        eventually([&] { return Sheet::attachedTo(&window) && Sheet::attachedTo(&window)->isVisible(); }));
    scheduler.advance(1s); // nobody has read it sooner
    click(findNamed<QAbstractButton>(choice, Sheet::attachedTo(&window)));
}

void LibraryTest::followLinkTo(const QString& id, const QString& query)
{
    user.links.set(dependency<SessionClient>().createLink("pellora://books/" + id + query));
}
