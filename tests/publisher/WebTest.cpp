/*
 * Drives a running publisher over real HTTP and checks its pages, its JSON answers and the
 * requests it must turn down. The tests speak through clients such as `ada` and `stranger`, whose
 * public fields they change in place, or through a browser that `browserOf` makes for an account.
 * Where other settings are needed, a test stops the service, changes `service.options` and starts
 * it again, as options are read only at a start. Whether a request took effect is then read back
 * from the account's library.
 */
#include "publisher/ServiceTest.h"

#include <QRegularExpression>

#include <future>

using testing::Contains;
using testing::Not;

namespace {

using Web = ServiceTest;

TEST_F(Web, EveryLocationAndEveryLinkFromItLeadsToAPage)
{
    QJsonObject locations = stranger.get("/api/locations").json();
    locations.remove("supportEmail");
    ASSERT_EQ(locations.size(), 38);
    // Two addresses need more than the location itself. The second gets its path put in before the
    // query: one ending in `/?a=1` becomes `/products/winter-term?a=1`.
    QStringList addresses{locations["online"].toString() + "books/living-planet",
                          locations["bookExpireCta"].toString().replace('?', "products/winter-term?")};
    for (const QJsonValue& location : std::as_const(locations))
        addresses.append(location.toString().replace(QRegularExpression(R"(\{.*\})"), "lbk://"));

    const HttpClient browser = browserOf(ada, "/account");
    // Catches only values that begin with a slash, so links with a scheme of their own are not
    // followed.
    const QRegularExpression link(R"re((?:href|src)="(/[^"]*)")re");
    // The list grows while it is walked, hence an index and a size read anew on each pass.
    // removeDuplicates() keeps the first of equal entries, so nothing up to `i` moves and the walk
    // ends once no page brings a new address.
    for (qsizetype i = 0; i < addresses.size(); ++i) {
        const HttpAnswer page = browser.get(addresses[i]);
        EXPECT_EQ(page.status, 200) << addresses[i].toStdString();
        for (const auto& match : link.globalMatch(QString::fromLatin1(page.body)))
            addresses.append(match.captured(1));
        addresses.removeDuplicates();
    }
}

TEST_F(Web, TheExplorePageBorrowsButNotForAnotherSite)
{
    HttpClient browser = browserOf(ada, "/explore");
    EXPECT_EQ(stranger.postForm("/explore/tides/borrow").status, 401);
    // The same post is sent twice by the same browser, first with a foreign origin and then with
    // the service's own, so that only this header can explain the different outcome.
    browser.headers["Origin"] = "http://127.0.0.1:1";
    EXPECT_THAT(browser.postForm("/explore/tides/borrow"), IsPageWith(403, "another site"));
    EXPECT_THAT(libraryOf(ada), Not(Contains("tides")));

    browser.headers["Origin"] = service.url().toString();
    // The client follows no redirect, so the page the borrowing leads to has to be fetched from
    // Location by hand.
    const HttpAnswer page = browser.get(browser.postForm("/explore/tides/borrow").headers["Location"]);
    EXPECT_THAT(page, IsPageWith(200, "href=\"pellora://books/tides\""));
    EXPECT_THAT(page, IsPageWith(200, "aria-label=\"Open: Tides\" autofocus"));
    EXPECT_THAT(libraryOf(ada), Contains("tides"));
}

TEST_F(Web, OutsideTextIsNeverMarkup)
{
    service.addToCatalog(sample("tides.epub"));
    // The raw string leaves the backslashes to the JSON parser, so the title reads
    // `"><i>{{style}}`. Written into an attribute unescaped, it would close the attribute and open
    // a tag.
    writeCatalog(
        R"({"titles": [{"file": "tides.epub", "id": "x", "access": "explore", "title": "\"><i>{{style}}",
                                 "authors": ["<i>"], "description": "<i>"}], "supportEmail": "\"><i>"})");
    libraryOf(ada);
    ada.post("/api/explore/x/borrow");
    const HttpClient browser = browserOf(ada, "/explore");
    // The queries carry the same text, percent-encoded or raw, and the last one tries to add a
    // second declaration to a style. Escaped output such as `&lt;i&gt;` passes the check below,
    // since it no longer contains `<i>`.
    for (const char* path :
         {"/explore?added=x", "/explore?q=%22%3E%3Ci%3E", "/account", "/books/x?a=\"><i>", "/contact",
          "/accessibility/claims?lxbid=x&mode=%22%3E%3Ci%3E&bgColor=fff;color:evil"}) {
        const HttpAnswer page = browser.get(path);
        EXPECT_EQ(page.status, 200) << path;
        EXPECT_FALSE(page.body.contains("<i>") || page.body.contains("evil")) << path;
    }
}

TEST_F(Web, AccessibilityClaimsComeFromTheTitle)
{
    // The title's id comes last so that it can simply be appended.
    const QString panel = "/accessibility/claims?mode=dark&bgColor=202020&lxbid=";
    EXPECT_THAT(stranger.get(panel + "living-planet"), IsPageWith(200, "Images have text alternatives"));
    EXPECT_THAT(stranger.get(panel + "field-notes"), IsPageWith(200, "makes no accessibility claims"));
    EXPECT_THAT(stranger.get(panel + "field-notes"), IsPageWith(200, "background: #202020"));
}

TEST_F(Web, ForeignHostsAndOversizedOrMalformedBodiesAreRefused)
{
    const QJsonObject code{{"code", "WELCOME-2-READ"}};
    // Each header is tried alone on an otherwise good request: a foreign name with the right port,
    // the right name without its port, and a body said to be compressed.
    const std::pair<QString, QString> headers[] = {
        {"Host", "example.org:" + QString::number(service.url().port())},
        {"Host", "127.0.0.1"},
        {"Content-Encoding", "gzip"}};
    for (const auto& [name, value] : headers)
        EXPECT_THAT((HttpClient{service.url(), ada.token, {{name, value}}}.post("/api/codes/redeem", code)),
                    IsRefusal(400, "bad_request"));

    QJsonObject padded = code;
    // The padding alone is 1,048,576 characters, so the body is refused for its size although the
    // code in it is the same.
    padded["padding"] = QString(1 << 20, 'x');
    EXPECT_THAT(ada.post("/api/codes/redeem", padded), IsRefusal(413, "too_large"));
    // 60,000 bytes stay far below the padded body, so here it is the unclosed nesting that is
    // refused, not the size.
    EXPECT_THAT(ada.send("POST", "/api/codes/redeem", QByteArray(60'000, '['), "application/json"),
                IsRefusal(400, "bad_request"));
    EXPECT_THAT(libraryOf(ada), Not(Contains("logic-primer")));
}

TEST_F(Web, BehindAProxyAddressesAreThePublicOnes)
{
    service.stop();
    service.options.publicUrl = QUrl("https://books.example.org");
    service.start();
    // The connection still goes to the local address; only the Host header tells which public name
    // was asked for, as it would behind a proxy.
    ada.headers["Host"] = "old.example.org";
    EXPECT_TRUE(
        ada.get("/api/locations")["message"].toString().contains("moved to https://books.example.org"));
    ada.headers["Host"] = "books.example.org";
    EXPECT_EQ(ada.get("/api/locations")["support"], "https://books.example.org/help");
    // The link names the public host, which this test cannot reach, so only its query is taken
    // over to the local service. It stays fully encoded because the client sends a target as it is
    // written.
    const QUrl link(
        ada.post("/api/redirect", {{"to", "https://books.example.org/account"}})["url"].toString());
    EXPECT_TRUE(
        ada.get("/session?" + link.query(QUrl::FullyEncoded)).headers["Set-Cookie"].endsWith("; Secure"));
}

TEST_F(Web, AnInternalProblemIsAPageThatLeadsBackToTheForm)
{
    service.stop();
    // A path below a book file can never become a folder. The start still succeeds, and the
    // problem only comes up once a request needs the data.
    service.options.dataFolder = sample("tides.epub/data");
    service.start();
    // The client holds its own copy of the address, so it is set again after the restart.
    stranger.service = service.url();
    EXPECT_THAT(stranger.get("/api/account"), IsRefusal(500, "internal"));
    const QString form = service.url().toString() + "/register?mode=dark";
    // The form's address includes a query, and the error page has to link back to it with
    // `mode=dark` intact.
    stranger.headers["Referer"] = form;
    EXPECT_THAT(stranger.postForm("/register"), IsPageWith(500, ("href=\"" + form).toUtf8()));
}

TEST_F(Web, WhatKeepsTheServiceFromStartingIsNamed)
{
    // Starts a short-lived second server and answers the message of its runtime_error, or an empty
    // string if it came up, which then fails the check for a substring.
    const auto problemWith = [](const publisher::ServerOptions& options) -> std::string {
        try {
            publisher::Server(options).awaitCatalogue();
        } catch (const std::runtime_error& error) {
            return error.what();
        }
        return {};
    };
    publisher::ServerOptions options = service.options;
    // The fixture's service is still running on this port, so a second server cannot have it.
    options.port = service.url().port();
    EXPECT_THAT(problemWith(options), testing::HasSubstr(std::to_string(options.port)));
    // Takes the port clash away, leaving the data folder as the only cause.
    options.port = 0;
    options.dataFolder = sample("tides.epub/data");
    EXPECT_THAT(problemWith(options), testing::HasSubstr("tides.epub/data"));
    options = service.options;
    options.catalogFolders = {service.catalogFolder() + " mistyped"};
    options.refusesUnknownFolders = true;
    EXPECT_THAT(problemWith(options), testing::HasSubstr("Catalog mistyped"));
    // Refusing the folder must not have created it on the way.
    EXPECT_FALSE(QFile::exists(options.catalogFolders[0]));
}

TEST_F(Web, StoppingBreaksOffADownload)
{
    service.stop();
    service.options.downloadRate = 100; // twenty minutes for the textbook
    service.start();
    std::promise<void> begun;
    // The receiver runs for each piece, but a promise can be fulfilled only once; a second
    // set_value() would throw.
    std::once_flag once;
    // The call blocks until the transfer ends, so it needs a thread of its own. Waiting for the
    // first piece ensures that stop() meets a download under way rather than one not yet begun.
    auto download = std::async(std::launch::async, [&] {
        return ada.stream("/api/titles/living-planet/content", [&](QByteArrayView) {
            std::call_once(once, [&] { begun.set_value(); });
            return true;
        });
    });
    begun.get_future().wait();
    service.stop();
    EXPECT_FALSE(download.get());
    EXPECT_EQ(stranger.get("/api/status").status, 0);
}

} // namespace
