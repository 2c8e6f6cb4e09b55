#pragma once

#include "fixtures/EpubBuilder.h"
#include "praxion/PraxionLibraryService.h"
#include "praxion/PraxionSession.h"
#include "praxion/PraxionUserService.h"
#include "praxion/Session.h"
#include "publisher/support/TestPublisher.h"
#include "support/Waiting.h"

#include <QJsonArray>

/// The shared session, over the real service, both in temporary folders. Make it the first member of a
/// test fixture, so that it goes last. Every call returns once its work has ended.
///
///     TestEngine engine;
///     const BookPtr book = engine.addDownloadedTitle("tides");
class TestEngine
{
    Q_DISABLE_COPY_MOVE(TestEngine)

public:
    struct Options
    {
        /// As ada@example.org.
        bool signedIn = true;
        TestPublisher::Samples samples = TestPublisher::Samples::None;

        /// Null for a `TestAppConfig`.
        std::shared_ptr<const LXAppConfig> appConfig = nullptr;
    };

    TestEngine() : TestEngine(Options{}) {}
    explicit TestEngine(Options options);
    ~TestEngine();

    Session& session() const { return PraxionSession::shared(); }
    TestPublisher& publisher() { return m_publisher; }

    /// What the session is made from at each start.
    LXSessionConfig& config() { return m_config; }

    /// An access token for the account, which is registered when first named.
    QString tokenFor(const QString& email = "ada@example.org");
    void signIn(const QString& email = "ada@example.org");
    void signOut();

    /// Puts a title in the catalogue, or replaces it, and refreshes the library. `entry` is its part of
    /// the catalogue file (docs/publisher.md), such as {{"printLimit", 5}} or {{"access", "explore"}}.
    /// Answers null if that leaves it outside the library.
    BookPtr addTitle(const QString& id, const EpubBuilder& epub = EpubBuilder::textbook(),
                     const QJsonObject& entry = {});

    /// The same for an existing EPUB or PDF, or for no file at all.
    BookPtr addTitleFile(const QString& id, const QString& file, QJsonObject entry = {});

    BookPtr addDownloadedTitle(const QString& id, const EpubBuilder& epub = EpubBuilder::textbook(),
                               const QJsonObject& entry = {});
    BookPtr addDownloadedPdf(const QString& id, const QJsonObject& entry = {});
    BookPtr addDownloadedFile(const QString& id, const QString& file, const QJsonObject& entry = {});
    /// On a busy machine the service may have no time for a title at first.
    BookPtr waitUntilListed(const QString& id);
    void withdrawTitle(const QString& id);

    /// Sets another part of the catalogue file, such as "codes" or "explore".
    void setInCatalog(const QString& key, const QJsonValue& value);

    BookPtr sideLoad(const QString& fileName, const EpubBuilder& epub = EpubBuilder::textbook());

    /// Null if the library lacks it. After a restart, a title is a new object.
    BookPtr book(const QString& id) const { return PraxionLibraryService().getBook(id); }

    /// Downloads the title and answers it.
    static BookPtr download(BookPtr book);

    /// Both wait until `NetworkMonitor` has noticed.
    void stopService();
    void startService();

    /// Ends the session and makes a new one from the same folders, as quitting and launching do.
    /// `whileClosed` runs in between.
    void restart(const std::function<void()>& whileClosed = {});

private:
    void start();
    void stop();
    void publishCatalog();
    void waitUntilOnline(bool online);

    QTemporaryDir m_folder;
    TestPublisher m_publisher;
    const bool m_hasSamples;
    LXSessionConfig m_config;
    QStringList m_accounts;
    QMap<QString, QJsonObject> m_titles;
    QJsonObject m_catalog;
};
