#pragma once

#include <stdexcept>

namespace sqlite {

/// A failure that SQLite reported, with its extended result code.
class Error : public std::runtime_error
{
public:
    Error(int code, const char* message) : std::runtime_error(message), m_code(code) {}

    int code() const { return m_code; }
    bool isDiskFull() const;
    bool isDamage() const;
    bool isMisfit() const; ///< A row broke a rule of its table.

private:
    int m_code;
};

} // namespace sqlite
