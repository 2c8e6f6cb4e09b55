#include "publisher/Service.h"

#include "publisher/Refusal.h"
#include "publisher/web/Routes.h"

namespace publisher {
namespace {

/// Browsers name the page that a form was posted from; the program's own calls name none.
void refuseForeignForm(const Request& request)
{
    if (request.method != "GET" && request.headers.value("origin", request.origin) != request.origin)
        throw Refusal(Refusal::Forbidden, tr("This form was sent from another site."));
}

} // namespace

Service::Service(const ServerOptions& options, std::stop_token stop)
    : options(options), store(options), accounts(store, options), recovery(store, accounts, options),
      sessions(store), sharing(store, accounts), catalog(store, options, std::move(stop)), licences(store),
      prints(store), practice(store, catalog, licences)
{
    addAccountCalls(m_router, *this);
    addLibraryCalls(m_router, *this);
    addLocationCalls(m_router, *this);
    addPracticeCalls(m_router, *this);
    addSharingCalls(m_router, *this);
    addSpeechCalls(m_router, *this);
    addAccountPages(m_router, *this);
    addPracticePages(m_router, *this);
    addSignInPages(m_router, *this);
    addTitlePages(m_router, *this);
    addTopicPages(m_router, *this);
}

Reply Service::answer(const Request& request) const
{
    refuseForeignForm(request);
    return m_router.dispatch(request);
}

QUrl Service::programLink(const QString& target) const
{
    return QUrl(options.schemes.value(0) + "://" + target);
}

} // namespace publisher
