/*
 * Sorts SQLite's result codes into the kinds that callers act on, whatever detail an extended code
 * adds.
 */
#include "platform/sqlite/Error.h"

#include <sqlite3.h>

namespace sqlite {

namespace {

int primaryCode(int extendedCode)
{
    // The low byte is the primary code: SQLITE_CONSTRAINT_UNIQUE, 2067 or 0x813, gives 0x13,
    // SQLITE_CONSTRAINT.
    return extendedCode & 0xff;
}

} // namespace

bool Error::isDiskFull() const
{
    return primaryCode(m_code) == SQLITE_FULL;
}

bool Error::isDamage() const
{
    return primaryCode(m_code) == SQLITE_CORRUPT || primaryCode(m_code) == SQLITE_NOTADB;
}

bool Error::isMisfit() const
{
    return primaryCode(m_code) == SQLITE_CONSTRAINT || primaryCode(m_code) == SQLITE_MISMATCH;
}

} // namespace sqlite
