#pragma once

#include "platform/Task.h"

#include <QString>

/// Keeps one account's access token in the desktop's keyring or, where there is none, in a file that
/// only the user can read. A value; nothing here blocks.
class TokenVault
{
public:
    TokenVault(QString appName, const QString& dataFolder, QString accountGuid);

    /// Empty when there is none, or the keyring won't give it up.
    Task<QString> load() const;

    /// Throws `PraxionError` if the token could be kept nowhere.
    Task<> save(QString token) const;
    void erase() const;

private:
    template <class KeyringJob>
    KeyringJob* keyringJob() const;
    void writeFile(const QString& token) const;

    QString m_appName;
    QString m_accountGuid;
    QString m_filePath;
};
