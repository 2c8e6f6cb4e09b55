#pragma once

#include "platform/sqlite/Salvage.h"

/// The steps that build the store. A released step is never edited: append another.
std::span<const sqlite::Sql> storeMigrations();

/// What a student would call the rows of a table.
QString contentsOfTable(const QString& table);

/// At opening, a draft is left only by a run that was killed while a note or card was open: saves it.
void adoptDrafts(sqlite::Database& database);

/// After a salvage, makes good what other rows still name: accounts, highlighters, decks and settings'
/// owners.
void adoptOrphans(const sqlite::DamagedFile& damaged, sqlite::Database& salvaged);
