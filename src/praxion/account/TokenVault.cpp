#include "praxion/account/TokenVault.h"

#include "platform/Job.h"
#include "platform/SaveFile.h"
#include "praxion/EngineLog.h"
#include "praxion/store/Files.h"

#include <QDBusConnection>

#include <qt6keychain/keychain.h>

namespace {

/// Time enough to answer the keyring's prompt for its password.
constexpr auto keyringPatience = 60s;

/// Runs a job, and answers its text (empty for a write) unless it fails or the keyring stays silent.
Task<std::optional<QString>> run(QKeychain::Job* job)
{
    // Without a session bus there is no keyring, and asking for one may try to launch a bus.
    if (!QDBusConnection::sessionBus().isConnected()) {
        delete job;
        co_return std::nullopt;
    }

    const Deferred<std::optional<QString>> answer;
    QObject::connect(job, &QKeychain::Job::finished, job, [job, answer] {
        const auto* read = qobject_cast<QKeychain::ReadPasswordJob*>(job);
        if (job->error() == QKeychain::NoError)
            answer.resolve(read ? read->textData() : QString());
        else
            answer.resolve(std::nullopt);
    });
    callAfter(keyringPatience, job, [answer] { answer.resolve(std::nullopt); });
    job->start();
    co_return co_await answer.job().toTask();
}

} // namespace

TokenVault::TokenVault(QString appName, const QString& dataFolder, QString accountGuid)
    : m_appName(std::move(appName)), m_accountGuid(std::move(accountGuid)),
      m_filePath(dataFolder + "/token-" + m_accountGuid)
{}

template <class KeyringJob>
KeyringJob* TokenVault::keyringJob() const
{
    auto* job = new KeyringJob(m_appName); // deletes itself when it has finished
    job->setKey(m_accountGuid);
    return job;
}

Task<QString> TokenVault::load() const
{
    if (QFile file(m_filePath); file.open(QFile::ReadOnly))
        co_return QString::fromUtf8(file.readAll());
    co_return (co_await run(keyringJob<QKeychain::ReadPasswordJob>())).value_or(QString());
}

Task<> TokenVault::save(QString token) const
{
    const TokenVault vault = *this;
    auto* job = keyringJob<QKeychain::WritePasswordJob>();
    job->setTextData(token);
    if (co_await run(job)) {
        QFile::remove(vault.m_filePath);
        co_return;
    }
    qCInfo(engineLog) << "No keyring took the access token; keeping it in a private file";
    co_await inBackground([vault, token] { vault.writeFile(token); });
}

void TokenVault::erase() const
{
    if (!QFile::remove(m_filePath))
        run(keyringJob<QKeychain::DeletePasswordJob>());
}

void TokenVault::writeFile(const QString& token) const
{
    SaveFile file(m_filePath);
    if (!file.open(QFile::WriteOnly) || !file.setPermissions(QFile::ReadOwner | QFile::WriteOwner)
        || file.write(token.toUtf8()) < 0 || !file.commit())
        throw writeFailure(file);
}
