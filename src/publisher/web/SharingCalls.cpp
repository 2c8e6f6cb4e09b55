/*
 * Lets a signed-in account publish or withdraw a highlighter and fetch the ones that it may see.
 * The account comes from the claims that withToken passes in, while the name of the highlighter
 * comes from the address. What may be seen follows from the licences that still run.
 */
#include "publisher/Service.h"
#include "publisher/web/Routes.h"

namespace publisher {
namespace {

Reply publish(Service& service, const Request& request, const Claims& caller)
{
    service.sharing.publish(caller.account, request.arguments[0], SharedHighlighter::from(request.json()));
    return Reply::json(QJsonObject());
}

Reply withdraw(Service& service, const Request& request, const Claims& caller)
{
    service.sharing.withdraw(caller.account, request.arguments[0]);
    return Reply::json(QJsonObject());
}

/// A highlight quotes its title, so it goes only to someone who may read that.
Reply followed(Service& service, const Request&, const Claims& caller)
{
    const auto listing = service.catalog.latest();
    service.sharing.enrol(listing->settings.instructor);
    service.sharing.introduceInstructor(caller.account);
    QHash<QString, QString> titles;
    for (const Licence& licence : service.licences.library(caller.account, *listing)) {
        if (licence.hasEnded(service.store.now()))
            continue;
        // Either name leads to the id, so a highlighter filed under the alias still finds its
        // title.
        for (const QString& name : {licence.title->id, licence.title->alias})
            titles.insert(name, licence.title->id);
    }
    // A title with no alias has put in an empty key, which must not count as a title that the
    // caller may read.
    titles.remove(QString());
    return Reply::json({{"highlighters", service.sharing.highlightersFor(caller.account, titles)},
                        {"awaitedTitles", QJsonArray::fromStringList(listing->awaited)}});
}

} // namespace

void addSharingCalls(Router& router, Service& service)
{
    router.add("POST /api/highlighters/*", withToken(service, publish));
    router.add("DELETE /api/highlighters/*", withToken(service, withdraw));
    router.add("GET /api/followed", withToken(service, followed));
}

} // namespace publisher
