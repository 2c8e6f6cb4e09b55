#pragma once

#include "platform/sqlite/DamagedFile.h"
#include "platform/sqlite/Database.h"

#include <QStringList>

namespace sqlite {

/// What became of a database that was found damaged.
struct Damage
{
    QString keptAs; ///< The file as it was found.
    QStringList incompleteTables;
    bool wasUnreadable = false; ///< Nothing at all could be carried over.
};

struct Opened
{
    std::unique_ptr<Database> database;
    std::optional<Damage> damage;
};

/// Gives rows that have lost their parents new ones.
using Mend = std::function<void(const DamagedFile& damaged, Database& salvaged)>;

/// Opens, checks and migrates a database. A damaged one is set aside, and replaced by one with every row that
/// can still be read. Throws `Error`, leaving the file where it is, if that or anything else fails.
Opened openOrSalvage(const QString& path, std::span<const Sql> migrations, const Mend& mend = {});

} // namespace sqlite
