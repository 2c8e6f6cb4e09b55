#pragma once

#include "publisher/ServerOptions.h"

#include <QUrl>

#include <memory>

namespace publisher {

/// The publisher's service on a loopback port (see docs/publisher.md). It answers on threads of its
/// own from construction to destruction. Owned by the program's `main`, or by a test.
class Server
{
public:
    /// Only binds the port: the database is opened and the catalogue read in the background, and
    /// early requests wait for that. Throws std::runtime_error when no port can be had.
    explicit Server(ServerOptions options);

    /// Breaks off the requests under way and waits for the threads.
    ~Server();

    /// Returns once the catalogue and its practice questions have been read as they are now, and their
    /// mistakes are in the log. Throws std::runtime_error when the data folder can't be used.
    void awaitCatalogue();

    /// Such as "http://127.0.0.1:40123", without a closing slash.
    QUrl url() const;

private:
    struct Running;
    std::unique_ptr<Running> m_running;
};

} // namespace publisher
