/*
 * Answers the calls about a caller's titles: listing, downloading, redeeming codes, borrowing and
 * printing. A typical handler takes a listing from the catalog, finds the title that the address
 * names, and lets the licences decide what the caller may have before it answers, mostly in JSON.
 * The cover call stands apart and asks for no token.
 */
#include "publisher/Service.h"
#include "publisher/web/Routes.h"

#include <QJsonArray>

namespace publisher {
namespace {

constexpr int longestPageLabel = 64;

QJsonArray titleList(const QList<Licence>& licences)
{
    QJsonArray titles;
    for (const Licence& licence : licences)
        titles.append(licence.toJson());
    return titles;
}

QJsonArray refusedFiles(const Listing& listing)
{
    QJsonArray files;
    for (const auto& [file, reason] : listing.refusedFiles.asKeyValueRange())
        files.append(QJsonObject{{"file", file}, {"reason", reason}});
    return files;
}

Reply library(Service& service, const Request&, const Claims& caller)
{
    const auto listing = service.catalog.rescan();
    QJsonObject answer{{"titles", titleList(service.licences.library(caller.account, *listing))},
                       {"isComplete", listing->isComplete}};
    if (service.options.onlyForUser) // whose own folder it is
        answer.insert("refusedFiles", refusedFiles(*listing));
    return Reply::json(answer);
}

Reply title(Service& service, const Request& request, const Claims& caller)
{
    const auto listing = service.catalog.rescan();
    return Reply::json(
        service.licences.licence(caller.account, listing->title(request.arguments[0])).toJson());
}

Reply content(Service& service, const Request& request, const Claims& caller)
{
    // A copy, because the listing it comes from is let go at the end of this statement.
    const Title title = service.catalog.rescan()->title(request.arguments[0]);
    // Called for the exception it can throw, as its result is dropped. It stands ahead of
    // noteDownload, so no download is noted for a caller it refuses.
    service.licences.currentLicence(caller.account, title);
    if (!title.isReadable)
        throw Refusal(Refusal::Unavailable,
                      tr("This title can't be downloaded just now. Please try again later."));
    service.catalog.noteDownload(title);
    Reply reply = Reply::download(title.path);
    reply.headers.append({"X-Checksum-Sha256", title.sha256.toLatin1()});
    reply.headers.append({"X-Title-Version", QByteArray::number(title.version)});
    return reply;
}

Reply cover(Service& service, const Request& request)
{
    const QByteArray image = service.covers.imageOf(service.catalog.latest()->title(request.arguments[0]));
    if (image.isEmpty())
        throw Refusal(Refusal::NotFound, tr("This title has no cover."));
    // 86400 seconds are one day, so a client may go on showing an old cover for that long after it
    // changes.
    return {.contentType = "image/jpeg", .body = image, .headers = {{"Cache-Control", "max-age=86400"}}};
}

Reply redeem(Service& service, const Request& request, const Claims& caller)
{
    // A code that is missing or is not text becomes an empty string, and redeem is left to judge
    // it.
    const QString code = request.json().value("code").toString();
    return Reply::json(
        {{"titles", titleList(service.licences.redeem(caller.account, code, *service.catalog.rescan()))}});
}

Reply searchExplore(Service& service, const Request& request, const Claims& caller)
{
    const auto listing = service.catalog.latest();
    QJsonArray assets;
    for (const Title* title : listing->explore(request.fields.value("q"))) {
        QJsonObject asset = title->toJson(title->expires);
        // The status travels as its number, so renumbering the enumerators would change the API.
        asset.insert("borrowStatus", int(service.licences.borrowStatus(caller.account, *title, *listing)));
        assets.append(asset);
    }
    return Reply::json({{"assets", assets}});
}

Reply hasExplore(Service& service, const Request&, const Claims&)
{
    return Reply::json({{"hasAssets", !service.catalog.rescan()->explore().isEmpty()}});
}

Reply borrow(Service& service, const Request& request, const Claims& caller)
{
    const auto listing = service.catalog.latest();
    return Reply::json(
        service.licences.borrow(caller.account, listing->title(request.arguments[0]), *listing).toJson());
}

// Returns a copy, since the listing is released on return. It asks for licence where chargePrint
// asks for currentLicence, so the two need not refuse the same callers.
Title licensedTitle(Service& service, const Request& request, const Claims& caller)
{
    const auto listing = service.catalog.latest();
    return *service.licences.licence(caller.account, listing->title(request.arguments[0])).title;
}

Reply printAllowance(Service& service, const Request& request, const Claims& caller)
{
    return Reply::json(service.prints.allowance(caller.account, licensedTitle(service, request, caller)));
}

Reply chargePrint(Service& service, const Request& request, const Claims& caller)
{
    const Title title = service.catalog.latest()->title(request.arguments[0]);
    service.licences.currentLicence(caller.account, title);

    const QJsonObject body = request.json();
    // toInt gives 0 for pages that are missing, text or a fraction, and charge then gets that 0.
    // The labels are cut to 64 characters.
    const qint64 job =
        service.prints.charge(caller.account, title,
                              {body["pages"].toInt(), body["from"].toString().left(longestPageLabel),
                               body["to"].toString().left(longestPageLabel)});
    // Read after the charge, so that the answer takes it into account. The job number goes along
    // because refundPrint needs it in the address.
    QJsonObject allowance = service.prints.allowance(caller.account, title);
    allowance.insert("job", job);
    return Reply::json(allowance);
}

Reply refundPrint(Service& service, const Request& request, const Claims& caller)
{
    // arguments[1] is the second star of the route: for DELETE /api/titles/b7/prints/12 the job is
    // 12. Text that is no number becomes 0.
    service.prints.refund(caller.account, licensedTitle(service, request, caller),
                          request.arguments[1].toLongLong());
    // Works on this request too, as the title is the first argument in both routes.
    return printAllowance(service, request, caller);
}

} // namespace

void addLibraryCalls(Router& router, Service& service)
{
    router.add("GET /api/library", withToken(service, library));
    router.add("GET /api/titles/*", withToken(service, title));
    router.add("GET /api/titles/*/content", withToken(service, content));
    router.add("GET /covers/*", std::bind_front(cover, std::ref(service)));
    router.add("POST /api/codes/redeem", withToken(service, redeem));

    router.add("GET /api/explore", withToken(service, searchExplore));
    router.add("GET /api/explore/available", withToken(service, hasExplore));
    router.add("POST /api/explore/*/borrow", withToken(service, borrow));

    router.add("GET /api/titles/*/prints", withToken(service, printAllowance));
    router.add("POST /api/titles/*/prints", withToken(service, chargePrint));
    router.add("DELETE /api/titles/*/prints/*", withToken(service, refundPrint));
}

} // namespace publisher
