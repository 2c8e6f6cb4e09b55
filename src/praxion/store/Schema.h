#pragma once

#include "platform/sqlite/Database.h"

/// The steps that build the store. A released step is never edited: append another.
std::span<const sqlite::Sql> storeMigrations();
