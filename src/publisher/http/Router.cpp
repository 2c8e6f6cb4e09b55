/*
 * Matches requests to handlers by method and path segments. Routes are tried in the order they
 * were added and the first fit wins, so a specific route must be added before a "*" that would
 * also cover it.
 */
#include "publisher/http/Router.h"

#include "publisher/Refusal.h"

namespace publisher {

void Router::add(const QString& route, Handler handler)
{
    m_routes.push_back(
        {route.section(' ', 0, 0), route.section(' ', 1).split('/', Qt::SkipEmptyParts), std::move(handler)});
}

Reply Router::dispatch(Request request) const
{
    const QStringList segments = request.path.split('/', Qt::SkipEmptyParts);
    const auto fits = [](const QString& pattern, const QString& segment) {
        return pattern == u'*' || pattern == segment;
    };
    for (const Route& route : m_routes) {
        if (route.method != request.method || !std::ranges::equal(route.segments, segments, fits))
            continue;
        for (qsizetype i = 0; i < segments.size(); ++i) {
            if (route.segments[i] == u'*')
                request.arguments.append(segments[i]);
        }
        return route.handler(request);
    }
    throw Refusal(Refusal::NotFound, tr("There is nothing at this address."));
}

} // namespace publisher
