#pragma once

#include "platform/Dependencies.h"
#include "platform/Task.h"

#include <stdexcept>

/// Thrown by an asynchronous operation that has no implementation. `what()` is the operation's name.
class UnimplementedOperation : public std::logic_error
{
public:
    using logic_error::logic_error;
};

template <class Signature>
class Operation;

/// One replaceable operation of a service client. Until a function is assigned to it, a call reports
/// "Unimplemented: 'Client.operation'" and gives an empty result, or a task that throws.
template <class Result, class... Arguments>
class Operation<Result(Arguments...)>
{
public:
    using Function = std::function<Result(Arguments...)>;

    Operation(const char* client, const char* name) : m_client(client), m_name(name) {}

    Operation& operator=(Function function)
    {
        m_function = std::move(function);
        m_alwaysReports = false;
        return *this;
    }

    /// Answers every call with `value`, without a report.
    template <class T>
    void answer(T value)
    {
        *this = [value](Arguments...) -> Result {
            if constexpr (isAsynchronous)
                return readyTask(value);
            else
                return value;
        };
    }

    /// Does nothing and answers the empty result, without a report.
    void ignore()
    {
        *this = [](Arguments...) -> Result {
            if constexpr (isAsynchronous)
                return emptyTask();
            else
                return Result();
        };
    }

    /// Stays unimplemented, but answers `value` after the report.
    template <class T>
    void reportAndAnswer(T value)
    {
        answer(value);
        m_alwaysReports = true;
    }

    Result operator()(Arguments... arguments) const
    {
        if (!m_function || m_alwaysReports)
            Dependencies::reportIssue(QString("Unimplemented: '%1.%2'").arg(m_client, m_name));
        if (m_function)
            return m_function(std::forward<Arguments>(arguments)...);
        if constexpr (std::is_same_v<Result, Task<std::optional<QString>>>)
            return emptyTask(); // an address is missing, never an error
        else if constexpr (isAsynchronous)
            return failedTask(m_name);
        else
            return Result();
    }

private:
    static constexpr bool isAsynchronous = requires { typename Result::promise_type; };

    template <class T>
    static Result readyTask(T value)
    {
        co_return value;
    }

    static Result emptyTask() { co_return typename Result::value_type(); }

    static Result failedTask(const char* name)
    {
        throw UnimplementedOperation(name);
        co_return typename Result::value_type();
    }

    const char* m_client;
    const char* m_name;
    Function m_function;
    bool m_alwaysReports = false;
};

/// Declares an operation in a client that has a `clientName`.
#define CLIENT_OPERATION(name, ...)                                                                          \
    Operation<__VA_ARGS__> name                                                                              \
    {                                                                                                        \
        clientName, #name                                                                                    \
    }
