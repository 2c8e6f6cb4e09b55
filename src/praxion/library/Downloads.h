#pragma once

#include "platform/Task.h"
#include "praxion/PraxionEnums.h"

#include <QHash>

#include <stop_token>

class AccountContext;
struct TitleRecord;

// A download's file name carries its title, version and checksum, and the file gets that name only
// once it is whole and checked. So the folder alone says what is on the device, whenever the
// program stopped.

QString downloadPath(const AccountContext& account, const TitleRecord& title);
LXContentKindEnum contentKindOfDownload(const QString& path);

/// The path of each of the account's downloads, by title id. An update that was cut short has left two files:
/// the older one counts until all that was kept in it has been moved to the newer.
QHash<QString, QString> findDownloads(const AccountContext& account);

/// Deletes every file of the title but `kept`.
void removeDownloads(const AccountContext& account, const QString& titleId, const QString& kept = {});

/// Streams a title to the disk, unless it is there, and answers its path. Throws `PraxionError`, or
/// `Cancelled` when stopped; either way it leaves nothing behind.
Task<QString> downloadTitle(std::shared_ptr<AccountContext> account, TitleRecord title,
                            std::function<void(double fraction)> progress, std::stop_token stop);
