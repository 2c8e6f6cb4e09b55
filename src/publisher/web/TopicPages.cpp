/*
 * Serves help topics cut from one HTML resource. The resource is read and split once, when the
 * routes are added, and each piece becomes a handler that fills in the contact line and replies
 * with a page.
 */
#include "publisher/Service.h"
#include "publisher/web/Page.h"
#include "publisher/web/Routes.h"

#include <QRegularExpression>

namespace publisher {
namespace {

Html contactLine(const QString& email)
{
    if (email.isEmpty())
        return tr("This service has no support desk. If someone else runs it for you, ask them.");
    return Html::fill(R"(Write to <a href="mailto:{{email}}">{{email}}</a>.)", {{"email", email}});
}

} // namespace

/// Each topic in topics.html follows a line such as `<!-- /path /other-path | Heading -->`.
void addTopicPages(Router& router, Service& service)
{
    // The lookahead stops at the next `<!--` without consuming it, so the next match can begin
    // there. Any other comment inside a topic would therefore end it early.
    static const QRegularExpression topic(R"(<!-- (/.*?) \| (.*?) -->(.*?)(?=<!--|\z))",
                                          QRegularExpression::DotMatchesEverythingOption);
    QFile file(":/publisher/topics.html");
    file.open(QIODevice::ReadOnly);
    for (const auto& match : topic.globalMatch(QString::fromUtf8(file.readAll()))) {
        // Title and markup are copied because `match` ends with the loop pass. `service` is held
        // by reference and must outlive the routes; its settings are read per request.
        const auto show = [&service, title = match.captured(2),
                           markup = match.captured(3).toUtf8()](const Request& request) {
            const Html contact = contactLine(service.catalog.settings().supportEmail);
            return Page{title, Html::fill(markup.constData(), {{"contact", contact}})}.replyTo(request);
        };
        for (const QString& path : match.captured(1).split(' '))
            router.add("GET " + path, show);
    }
}

} // namespace publisher
