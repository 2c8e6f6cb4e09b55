#pragma once

#include "publisher/http/Reply.h"
#include "publisher/http/Request.h"

#include <functional>
#include <vector>

namespace publisher {

/// Finds the handler for a request. Owned by the Service, and only read once that is set up.
class Router
{
public:
    using Handler = std::function<Reply(const Request&)>;

    /// `route` is a method and a path in which "*" stands for one segment: "GET /covers/*".
    void add(const QString& route, Handler handler);

    /// Throws a Refusal when no route matches.
    Reply dispatch(Request request) const;

private:
    struct Route
    {
        QString method;
        QStringList segments;
        Handler handler;
    };

    std::vector<Route> m_routes;
};

} // namespace publisher
