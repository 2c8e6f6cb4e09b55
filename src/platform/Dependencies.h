#pragma once

#include <QString>

#include <functional>
#include <optional>
#include <utility>

/// Which of a service client's three values the container hands out.
enum class DependencyContext { Live, Preview, Test };

/// The container of service clients. A client type is its own key, and supplies the static
/// functions `liveValue()`, `previewValue()` and `testValue()`. Main thread only.
class Dependencies
{
public:
    using IssueReporter = std::function<void(const QString& message)>;

    template <class Client>
    static const Client& get()
    {
        if (const auto& replacement = overrideOf<Client>())
            return *replacement;
        switch (context()) {
        case DependencyContext::Preview:
            return kept<Client, &Client::previewValue>();
        case DependencyContext::Test:
            return kept<Client, &Client::testValue>();
        case DependencyContext::Live:
            break;
        }
        return kept<Client, &Client::liveValue>();
    }

    static DependencyContext context();
    static void setContext(DependencyContext context);

    /// Tells of a call to an operation that has no implementation: a warning, unless a test listens.
    static void reportIssue(const QString& message);
    static void setIssueReporter(IssueReporter reporter);

private:
    template <class>
    friend class DependencyOverride;

    template <class Client>
    static std::optional<Client>& overrideOf()
    {
        static std::optional<Client> replacement;
        return replacement;
    }

    template <class Client, Client (*make)()>
    static const Client& kept()
    {
        static const Client client = make();
        return client;
    }
};

/// The current client of a type: `dependency<LocationsClient>().getSupportUrl()`.
template <class Client>
const Client& dependency()
{
    return Dependencies::get<Client>();
}

/// Replaces a client for as long as it lives; its operations can be changed through `->`.
template <class Client>
class DependencyOverride
{
    Q_DISABLE_COPY_MOVE(DependencyOverride)

public:
    explicit DependencyOverride(Client client = dependency<Client>())
        : m_previous(std::exchange(Dependencies::overrideOf<Client>(), std::move(client)))
    {}
    ~DependencyOverride() { Dependencies::overrideOf<Client>() = std::move(m_previous); }

    Client* operator->() const { return &*Dependencies::overrideOf<Client>(); }

private:
    std::optional<Client> m_previous;
};
