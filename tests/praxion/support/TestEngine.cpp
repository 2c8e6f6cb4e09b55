/*
 * Runs the shared session against a local publisher and turns asynchronous work into calls that
 * return when it is done. Titles are kept as catalogue entries in m_titles; a change to them goes
 * through publishCatalog, which rewrites the whole catalogue file and refreshes the library if
 * someone is signed in. Accounts, titles and folders belong to this object and not to the session,
 * so they outlast a restart, while the session itself is torn down by stop and made anew by start.
 */
#include "praxion/support/TestEngine.h"

#include "fixtures/PdfBuilder.h"
#include "praxion/NetworkMonitor.h"
#include "praxion/support/TestAppConfig.h"

#include <QFileInfo>
#include <QThreadPool>

TestEngine::TestEngine(Options options)
    : m_publisher(options.samples), m_hasSamples(options.samples == TestPublisher::Samples::Included),
      m_config(options.appConfig ? options.appConfig : std::make_shared<TestAppConfig>())
{
    // start() hands m_config over as it stands, so the folders and the service's address have to
    // be in it by then.
    m_config.dataFolder = m_folder.filePath("data");
    m_config.cacheFolder = m_folder.filePath("cache");
    m_config.serviceUrl = m_publisher.url();
    start();
    if (options.signedIn)
        signIn();
}

TestEngine::~TestEngine()
{
    stop();
}

QString TestEngine::tokenFor(const QString& email)
{
    if (m_accounts.contains(email))
        return m_publisher.signIn(email);
    m_accounts.append(email);
    return m_publisher.createAccount(email);
}

void TestEngine::signIn(const QString& email)
{
    await(PraxionUserService().signIn(tokenFor(email)));
    if (m_hasSamples) {
        waitUntilListed("living-planet");
        waitUntilListed("field-notes");
    }
}

void TestEngine::signOut()
{
    await(PraxionUserService().signOut());
}

BookPtr TestEngine::addTitle(const QString& id, const EpubBuilder& epub, const QJsonObject& entry)
{
    return addTitleFile(id, epub.write(m_folder.filePath(id + ".epub")), entry);
}

BookPtr TestEngine::addTitleFile(const QString& id, const QString& file, QJsonObject entry)
{
    // The entry is a copy, and its id and file are set here whatever the caller put there. Id
    // "waves" with /tmp/w.pdf is published as waves.pdf.
    entry["id"] = id;
    if (!file.isEmpty()) {
        const QString name = id + '.' + QFileInfo(file).suffix();
        m_publisher.addToCatalog(file, name);
        entry["file"] = name;
    }
    m_titles.insert(id, entry);
    publishCatalog();
    return book(id);
}

BookPtr TestEngine::addDownloadedTitle(const QString& id, const EpubBuilder& epub, const QJsonObject& entry)
{
    return addDownloadedFile(id, epub.write(m_folder.filePath(id + ".epub")), entry);
}

BookPtr TestEngine::addDownloadedPdf(const QString& id, const QJsonObject& entry)
{
    return addDownloadedFile(id, PdfBuilder::textbook().write(m_folder.filePath(id + ".pdf")), entry);
}

BookPtr TestEngine::addDownloadedFile(const QString& id, const QString& file, const QJsonObject& entry)
{
    // The answer may still be null here, so it is dropped; waitUntilListed refreshes until the
    // title shows, and download throws if it never does.
    addTitleFile(id, file, entry);
    return download(waitUntilListed(id));
}

void TestEngine::withdrawTitle(const QString& id)
{
    // take() removes the entry while giving the name of its file, so the catalogue published next
    // no longer lists the title.
    QFile::remove(m_publisher.catalogFolder() + '/' + m_titles.take(id).value("file").toString());
    publishCatalog();
    // Until then its file might only be being replaced.
    m_publisher.advanceClock(10min);
    await(PraxionLibraryService().refresh());
}

void TestEngine::setInCatalog(const QString& key, const QJsonValue& value)
{
    m_catalog[key] = value;
    publishCatalog();
}

BookPtr TestEngine::sideLoad(const QString& fileName, const EpubBuilder& epub)
{
    epub.write(m_config.appConfig->getSideLoadedBooksFolder() + '/' + fileName);
    await(PraxionLibraryService().scanForSideLoadedBooks());
    return PraxionLibraryService().getBookForPath(fileName);
}

BookPtr TestEngine::download(BookPtr book)
{
    if (!book)
        throw std::runtime_error("The title is not in the library");
    await(book->download());
    return book;
}

void TestEngine::stopService()
{
    m_publisher.stop();
    waitUntilOnline(false);
}

void TestEngine::startService()
{
    m_publisher.start();
    waitUntilOnline(true);
}

void TestEngine::restart(const std::function<void()>& whileClosed)
{
    // start() configures from m_config again, so what whileClosed changes there holds for the new
    // session.
    stop();
    if (whileClosed)
        whileClosed();
    start();
}

void TestEngine::start()
{
    PraxionSession::configure(m_config);
    session().applicationStartup();
}

void TestEngine::stop()
{
    // The work under way ends first, while it can still find a session and its folders.
    if (PraxionSession::isConfigured())
        session().applicationShutdown();
    // True only if the pool had work and has finished it. Finished work may leave events that
    // start more, so the loop ends after a pass that finds both pools idle.
    const auto finish = [](QThreadPool& pool) { return pool.activeThreadCount() > 0 && pool.waitForDone(); };
    do
        drainEvents();
    while (finish(workers()) || finish(spareWorker()));
    drainEvents();
    PraxionSession::reset();
}

void TestEngine::publishCatalog()
{
    // Built afresh from the map, in the order of the ids. A "titles" key given to setInCatalog is
    // therefore overwritten.
    QJsonArray titles;
    for (const QJsonObject& entry : std::as_const(m_titles))
        titles.append(entry);
    m_catalog["titles"] = titles;
    m_publisher.writeCatalogFile(m_catalog);
    if (PraxionUserService().isSignedIn())
        await(PraxionLibraryService().refresh());
}

BookPtr TestEngine::waitUntilListed(const QString& id)
{
    const auto isListed = [&] {
        if (!book(id))
            await(PraxionLibraryService().refresh());
        return book(id) != nullptr;
    };
    return waitUntil(isListed) ? book(id) : nullptr;
}

void TestEngine::waitUntilOnline(bool online)
{
    // The call is made for its effect on the monitor; its result is not used, and failing is
    // expected while the service is stopped.
    const auto hasNoticed = [&] {
        try {
            await(session().getLocations());
        } catch (const PraxionError&) {
            // Any call tells the monitor, but one may share the fate of another that began before the change.
        }
        return NetworkMonitor::shared().isOnline() == online;
    };
    if (!waitUntil(hasNoticed))
        throw std::runtime_error("The engine did not notice the change in the service");
}
