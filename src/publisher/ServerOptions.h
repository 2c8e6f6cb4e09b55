#pragma once

#include <QDateTime>
#include <QStringList>
#include <QUrl>

#include <chrono>
#include <functional>
#include <optional>

namespace publisher {

/// How a Server is set up. Only `dataFolder` has no usable default.
struct ServerOptions
{
    /// Holds the database, with the signing key in it. Made when missing, for its owner alone.
    QString dataFolder;

    /// Read in this order; where two name the same id or setting, the later one holds.
    QStringList catalogFolders;

    /// Whether a folder that is missing and never had titles keeps the service from starting, since whoever
    /// typed its name has mistyped it.
    bool refusesUnknownFolders = false;

    /// The program's URL schemes, its own first: the only places that a sign-in may lead to.
    QStringList schemes{QStringLiteral("pellora"), QStringLiteral("lbk")};

    /// 0 takes the port of the previous run when it is free, and any free one otherwise.
    quint16 port = 0;

    /// Answers only this user's programs. Otherwise every user of the machine may open an account.
    std::optional<uint> onlyForUser;

    /// The HTTPS address of a proxy in front of the service. Empty when it is reached directly.
    QUrl publicUrl;

    /// Argon2id at its lowest cost. For tests only.
    bool cheapPasswordHashing = false;

    /// Bytes a second for each download, to try a slow line. 0 is no limit.
    qint64 downloadRate = 0;

    /// Waited before every answer, to try a slow service.
    std::chrono::milliseconds latency{0};

    /// How long a client may take to send its request.
    std::chrono::milliseconds requestDeadline{10'000};

    /// How long a sign-in may wait for its turn before the browser is asked to send it again. Less than a
    /// proxy waits for an answer.
    std::chrono::milliseconds signInPatience{40'000};

    /// For a service with one student, who is told what was lost from a damaged database, and stays signed in
    /// even if their password is gone. Called on a thread of the service.
    std::function<void(const QString& message)> reportDamage = {};

    /// The GUIDs by which the one student's program already keeps notes for an email address, the oldest
    /// first. Called on a thread of the service.
    std::function<QStringList(const QString& email)> knownGuids = [](const QString&) {
        return QStringList();
    };

    /// Called on the service's threads.
    std::function<QDateTime()> clock = [] { return QDateTime::currentDateTimeUtc(); };
};

/// The sample catalogue that came with the running program, or nothing when it is missing.
QString sampleCatalogFolder();

} // namespace publisher
