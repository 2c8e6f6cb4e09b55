/*
 * Replaces a forgotten password directly in the data folder's database, then removes what else
 * could still open the account: its recovery question and its sessions.
 */
#include "publisher/accounts/PasswordReset.h"

#include "publisher/Refusal.h"
#include "publisher/ServerOptions.h"
#include "publisher/Store.h"
#include "publisher/accounts/Accounts.h"
#include "publisher/accounts/Recovery.h"
#include "publisher/accounts/Sessions.h"

#include <sodium.h>

namespace publisher {
namespace {

/// Easy to copy by hand: without letters and digits that look alike.
QString makePassword()
{
    // Twelve draws from 31 characters give about 59 bits. The result looks like "abcd-2345-wxyz".
    constexpr QStringView characters = u"abcdefghjkmnpqrstuvwxyz23456789";
    constexpr int groups = 3;
    constexpr int groupSize = 4;
    QStringList password;
    for (int i = 0; i < groups; ++i) {
        QString& group = password.emplace_back();
        for (int j = 0; j < groupSize; ++j)
            group += characters[randombytes_uniform(characters.size())];
    }
    return password.join('-');
}

} // namespace

QString resetPassword(const ServerOptions& options, const QString& email)
{
    if (!QFile::exists(Store::pathIn(options.dataFolder)))
        throw std::runtime_error("There are no accounts in " + options.dataFolder.toStdString());
    Store store(options);
    Accounts accounts(store, options);
    // Comes after Accounts is constructed, which starts libsodium for the random numbers.
    const QString password = makePassword();
    // Throws for an unknown address before anything is changed, so the GUID asked for next exists.
    accounts.setPassword(email, password);
    const QString account = accounts.guidOf(email).value();
    Recovery(store, accounts, options).forgetQuestion(account); // its answer must have been forgotten, too
    Sessions(store).endAll(account);
    return password;
}

} // namespace publisher
