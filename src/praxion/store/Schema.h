#pragma once

#include "platform/sqlite/Database.h"

/// The steps that build the store. A released step is never edited: append another.
std::span<const sqlite::Sql> storeMigrations();

/// What a student would call the rows of a table.
QString contentsOfTable(const QString& table);

/// After a salvage, makes good the accounts and highlighters that other rows still name.
void adoptOrphans(sqlite::Database& damaged, sqlite::Database& salvaged);
