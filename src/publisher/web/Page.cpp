/*
 * Turns a Page into a Reply by setting its content in the shared template, and makes the pages
 * that explain a refusal. replyTo picks the script and the place of the focus from the layout, the
 * background from the request, and the mode from the request or a cookie. Mode and background are
 * checked first, so an unknown mode or a malformed colour counts as none.
 */
#include "publisher/web/Page.h"

#include "publisher/Refusal.h"

#include <QRegularExpression>

namespace publisher {
namespace {

constexpr auto modeCookie = "pellora_mode";

QString validMode(const QString& mode)
{
    return mode == "light" || mode == "dark" ? mode : QString();
}

QString backgroundStyle(const QString& hex)
{
    // The anchors demand the whole string: "FFEEDD" gives "background: #FFEEDD", while "FFF" and
    // "red" give nothing. Without them, text around six digits would reach the style.
    static const QRegularExpression color(R"(\A[0-9A-Fa-f]{6}\z)");
    return hex.contains(color) ? "background: #" + hex : QString();
}

QString className(Page::Layout layout)
{
    // In the order of Page::Layout, whose value is the index; a new layout needs its name at the
    // same place.
    static const QStringList names{"article", "form", "shelf", "panel", "practice"};
    return names[int(layout)];
}

} // namespace

Page Page::form(const QString& title, const Html& content)
{
    return {.title = title, .content = content, .layout = Layout::Form, .hasOwnFocus = true};
}

Page Page::explaining(const Refusal& refusal, const Request& request)
{
    const int status = refusal.reason().status;
    const QString title = status == Refusal::NotFound.status       ? tr("Not found")
                          : status == Refusal::Unauthorized.status ? tr("Open this page from Pellora")
                                                                   : tr("That didn't work");
    Html content = Html::fill("<p>{{message}}</p>", {{"message", refusal.message()}});
    const QString sender = request.headers.value("referer");
    // The slash after the origin matters: without it an origin ending in ":80" would also accept a
    // sender at ":8080".
    if (request.method == "POST" && sender.startsWith(request.origin + '/')) {
        content += Html::fill(R"(<p><a class="button secondary" href="{{sender}}">{{label}}</a></p>)",
                              {{"sender", sender}, {"label", tr("Back")}});
    }
    return {title, content, Layout::Article, status};
}

Html Page::alert(const QString& message)
{
    return message.isEmpty()
               ? Html()
               : Html::fill(R"(<p class="alert" role="alert">{{message}}</p>)", {{"message", message}});
}

Reply Page::replyTo(const Request& request) const
{
    // A valid mode in the request wins over the cookie and then replaces it.
    const QString askedMode = validMode(request.fields.value("mode"));
    // These files go through Html::fill without values, so double braces around a word in them
    // would make it throw.
    const Html script = layout == Layout::Practice ? Html::fromFile("practice.js")
                        : layout == Layout::Form   ? Html::fromFile("form.js")
                                                   : Html();
    // A page that replaces another within the program is spoken only if the keyboard comes to something in
    // it.
    const bool isInProgram = layout == Layout::Practice || layout == Layout::Form;
    const bool focusesTitle = isInProgram && !hasOwnFocus;
    const Html page = Html::fromFile(
        "page.html",
        {{"title", title},
         {"titleFocus", QString(focusesTitle ? "autofocus" : "")},
         {"mode", askedMode.isEmpty() ? validMode(request.cookie(modeCookie)) : askedMode},
         {"layout", className(layout)},
         {"background", backgroundStyle(request.fields.value("bgColor"))},
         {"logo", Html::fromFile("logo.svg")},
         {"style", Html::fromFile("style.css")},
         {"content", content},
         {"script",
          script.isEmpty() ? script : Html::fill("<script>{{script}}</script>", {{"script", script}})}});
    Reply reply{.status = status, .contentType = "text/html; charset=utf-8", .body = page.toUtf8()};
    // allowScript gets the same text that stands between the script tags.
    if (!script.isEmpty())
        reply.allowScript(script.toUtf8());
    if (!askedMode.isEmpty()) // so that it lasts through links and forms
        reply.setCookie(modeCookie, askedMode, request.origin);
    return reply;
}

Reply Page::replyTo(const Request& request, const Refusal& refusal) const
{
    Reply reply = replyTo(request);
    const int status = refusal.reason().status;
    // A browser would take 401 for a request to ask for a password itself.
    reply.status = status == Refusal::Unauthorized.status ? Refusal::Forbidden.status : status;
    return reply;
}

} // namespace publisher
