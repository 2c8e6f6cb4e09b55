#pragma once

#include <stdexcept>

/// Why a confined process gave no answer.
class ProcessError : public std::runtime_error
{
public:
    enum class Reason {
        NotStarted, ///< The program is missing, or the system would not run it.
        Died,       ///< It crashed, ran out of memory or sent what is no message.
        TimedOut,
        Killed, ///< Its owner ended it. That says nothing about the request.
    };

    ProcessError(Reason reason, const std::string& message) : std::runtime_error(message), m_reason(reason) {}

    Reason reason() const { return m_reason; }

private:
    Reason m_reason;
};
