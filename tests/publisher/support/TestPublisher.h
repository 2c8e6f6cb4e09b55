#pragma once

#include "publisher/Server.h"

#include <QJsonObject>
#include <QTemporaryDir>

#include <atomic>
#include <chrono>
#include <optional>

/// The real service in a temporary folder, with cheap password hashing and a clock that can be put
/// forward. Running once constructed. Owned by a test fixture.
class TestPublisher
{
public:
    enum class Samples { Included, None };

    static constexpr auto password = "correct horse battery";

    explicit TestPublisher(Samples samples = Samples::Included);

    /// Read at each start.
    publisher::ServerOptions options;

    /// The address stays the same across stop() and start(), so they stand for going offline and back.
    QUrl url() const { return m_url; }
    void start();
    void stop();

    /// Registers on the service's own page; answers the access token.
    QString createAccount(const QString& email = "ada@example.org", const QString& firstName = "Ada",
                          const QString& lastName = "Lovelace");
    /// Answers a new access token for an existing account.
    QString signIn(const QString& email = "ada@example.org");
    /// A single-sign-on link for the account that owns the token.
    QString signInLink(const QString& accessToken, const QString& bookId = {});

    /// The user's own catalogue, empty at first.
    QString catalogFolder() const;
    void addToCatalog(const QString& file, const QString& name = {});
    void writeCatalogFile(const QJsonObject& contents);

    void advanceClock(std::chrono::seconds time) { m_clockOffset += time.count(); }

private:
    QTemporaryDir m_folder;
    std::atomic<qint64> m_clockOffset = 0;
    QUrl m_url;
    std::optional<publisher::Server> m_server;
};
