/*
 * Shows the titles that can be borrowed, lends them, and offers a page that opens a title in the
 * program and a panel on its accessibility. A successful loan redirects to the explore page with
 * the title's id, from which explore makes its notice and borrowAction sets the focus. A refused
 * loan draws the same page directly, with the reason. Only exploring and borrowing need the
 * cookie, as their results depend on the account.
 */
#include "publisher/Service.h"
#include "publisher/web/AccessibilityClaims.h"
#include "publisher/web/Page.h"
#include "publisher/web/Routes.h"

#include <cmath>

namespace publisher {
namespace {

constexpr double secondsPerDay = 24 * 60 * 60;

Html titleCard(const Title& title, const Html& action)
{
    // Without a stamp there is no image at all. The empty alt text makes screen readers pass over
    // the cover, since the card gives the title in words.
    const Html cover = title.coverStamp.isEmpty()
                           ? Html()
                           : Html::fill(R"(<img src="{{address}}" alt="" loading="lazy">)",
                                        {{"address", title.coverAddress()}});
    return Html::fromFile("title-card.html", {{"cover", cover},
                                              {"title", title.metadata.title},
                                              {"authors", title.metadata.authors.join(", ")},
                                              {"description", title.metadata.description},
                                              {"action", action}});
}

Html openLink(const Service& service, const Title& title, const QString& label, const QString& query = {},
              bool takesFocus = false)
{
    QUrl link = service.programLink("books/" + title.id);
    // Setting an empty query that is not null would leave a bare question mark at the end of the
    // link.
    if (!query.isEmpty())
        link.setQuery(query);
    // Many cards show the same words on their links, so the spoken label adds the title to tell
    // them apart.
    return Html::fill(
        R"(<a class="button secondary" href="{{link}}" aria-label="{{label}}: {{title}}" {{focus}}>{{label}}</a>)",
        {{"link", link.toString(QUrl::FullyEncoded)},
         {"label", label},
         {"title", title.metadata.title},
         {"focus", QString(takesFocus ? "autofocus" : "")}});
}

Html remark(const QString& text)
{
    return Html::fill(R"(<span class="quiet">{{text}}</span>)", {{"text", text}});
}

QString describeLoan(const Title& title)
{
    // With no loan period, the title's own end date counts, cut at the T to leave the day:
    // 2030-05-01T12:00:00Z gives 2030-05-01.
    if (!title.licenceSeconds)
        return title.expires ? tr("Until %1").arg(isoTime(*title.expires).section('T', 0, 0))
                             : tr("Free to keep");
    // Rounds up, so that a part of a day counts as a whole one: 129600 seconds are 1.5 days and
    // give 2, and 3600 seconds give 1. The divisor is a double, as whole-number division would
    // drop the fraction before it could be rounded.
    const int days = std::ceil(*title.licenceSeconds / secondsPerDay);
    return days == 1 ? tr("For up to a day") : tr("For %1 days").arg(days);
}

/// `isNew` keeps the keyboard where it was when the title was borrowed.
Html borrowAction(const Service& service, const Title& title, BorrowStatus status, bool isNew)
{
    // An obstacle comes first and replaces the button with its reason; what remains is either
    // owned or can be borrowed.
    if (const QString obstacle = Licences::obstacle(status); !obstacle.isEmpty())
        return remark(obstacle);
    if (status == BorrowStatus::Owned)
        return openLink(service, title, tr("Open"), {}, isNew) += remark(tr("In your library"));
    // A form that posts, not a link, because borrowing changes the library and must not happen
    // when an address is merely opened.
    return Html::fill(
               R"(<form method="post" action="/explore/{{id}}/borrow">)"
               R"(<button aria-label="{{label}}: {{title}}">{{label}}</button></form>)",
               {{"id", title.id},
                {"title", title.metadata.title},
                {"label", status == BorrowStatus::FreeToKeep ? tr("Add to Library") : tr("Borrow")}}) +=
           remark(describeLoan(title));
}

Page explorePage(Service& service, const QString& query, const QString& account, const Html& message,
                 const QString& addedId = {})
{
    const auto listing = service.catalog.latest();
    Html cards;
    for (const Title* title : listing->explore(query))
        cards += titleCard(*title, borrowAction(service, *title,
                                                service.licences.borrowStatus(account, *title, *listing),
                                                title->id == addedId));
    // Tells an empty catalogue from a search without results, so that nobody takes a mistyped
    // search for a lack of titles.
    if (cards.isEmpty())
        cards = remark(query.isEmpty() ? tr("There is nothing to borrow at the moment.")
                                       : tr("No title matches your search."));

    const int limit = listing->settings.borrowLimit;
    const QString terms = limit == noLimit
                              ? tr("Borrow titles for your library.")
                              : tr("Borrow titles for your library, up to %1 at a time.").arg(limit);
    return {tr("Explore"),
            Html::fromFile("explore.html",
                           {{"terms", terms}, {"query", query}, {"message", message}, {"cards", cards}}),
            Page::Layout::Shelf};
}

Reply explore(Service& service, const Request& request, const Claims& visitor)
{
    const auto listing = service.catalog.latest();
    const QString addedId = request.fields.value("added");
    Html message;
    // The id comes from the address, so it is looked up in the listing first; an unknown or absent
    // one simply gives no notice.
    if (const auto added = listing->titles.find(addedId); added != listing->titles.end()) {
        message = Html::fill(R"(<p class="notice" role="alert">{{text}}</p>)",
                             {{"text", tr("“%1” is now in your library.").arg(added->metadata.title)}});
    }
    return explorePage(service, request.fields.value("q"), visitor.account, message, addedId)
        .replyTo(request);
}

Reply borrow(Service& service, const Request& request, const Claims& visitor)
{
    // Held until the end, as the title below is a reference into this listing.
    const auto listing = service.catalog.latest();
    const Title& title = listing->title(request.arguments[0]);
    try {
        service.licences.borrow(visitor.account, title, *listing);
        // The redirect means that reloading the page repeats only the visit and not the loan.
        return Reply::redirect(QUrl(request.origin + "/explore?added=" + title.id));
    } catch (const Refusal& refusal) {
        // The shelf comes back whole, without an earlier search, and carries the refusal's status
        // so that the reply does not count as a success.
        Page page = explorePage(service, {}, visitor.account, Page::alert(refusal.message()));
        page.status = refusal.reason().status;
        return page.replyTo(request);
    }
}

Reply titlePage(Service& service, const Request& request)
{
    const Title title = service.catalog.latest()->title(request.arguments[0]);
    Html content =
        Html::fill("<p>{{text}}</p>",
                   {{"text", tr("This service has no web reader. Titles are read in the Pellora app.")}});
    // Passes on the query of this page's address, so that whatever the link asked for reaches the
    // program.
    content += titleCard(title, openLink(service, title, tr("Open in Pellora"), request.query));
    return Page{tr("Read in Pellora"), content}.replyTo(request);
}

Reply claimsPanel(Service& service, const Request& request)
{
    // A side-loaded title is unknown here, and simply has no claims.
    const Title title = service.catalog.latest()->titles.value(request.fields.value("lxbid"));
    return Page{tr("Accessibility"), describeAccessibility(title.metadata.accessibility), Page::Layout::Panel}
        .replyTo(request);
}

} // namespace

void addTitlePages(Router& router, Service& service)
{
    router.add("GET /explore", withCookie(service, explore));
    router.add("POST /explore/*/borrow", withCookie(service, borrow));
    router.add("GET /books/*", std::bind_front(titlePage, std::ref(service)));
    router.add("GET /accessibility/claims", std::bind_front(claimsPanel, std::ref(service)));
}

} // namespace publisher
