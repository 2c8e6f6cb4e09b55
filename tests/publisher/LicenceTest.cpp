/*
 * Checks over HTTP who may open, borrow and print a title, mostly by letting two accounts, `ada`
 * and `bo`, make the same calls. The steps of a test build on each other: loans, printed pages and
 * failed attempts add up, so moving a line changes the numbers after it. Time passes by advancing
 * the service's clock, and `race` sends requests at once where only one may win.
 */
#include "publisher/ServiceTest.h"

#include <future>

using std::chrono::days;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

class Licence : public ServiceTest
{
protected:
    // Looks at the first title found only, so the query has to bring the wanted one to the top. It
    // gives -1 if nothing is found, which keeps that apart from a real status of 0.
    static int statusOf(const HttpClient& client, const QString& query)
    {
        return client.get("/api/explore?q=" + query)["assets"][0]["borrowStatus"].toInt(-1);
    }

    /// How many of the clients succeed when all post at once.
    static int race(const QList<HttpClient>& clients, const QString& path, const QJsonObject& body)
    {
        // All requests are started, each on its own thread, before the first result is awaited.
        // Every result is fetched before returning, so the references to the arguments stay valid.
        std::vector<std::future<int>> statuses;
        for (const HttpClient& client : clients)
            statuses.push_back(
                std::async(std::launch::async, [&] { return client.post(path, body).status; }));
        return std::ranges::count_if(statuses, [](auto& status) { return status.get() == 200; });
    }

    // Signs up while the test object is being built, so the base class must have the service
    // running by the end of its constructor.
    HttpClient bo = newAccount("bo@example.org");
};

TEST_F(Licence, ACodeGrantsItsTitlesToTheRedeemerAlone)
{
    // Lower case, a space for the hyphen and full-width characters all lead to the code
    // WELCOME-2-READ, which is why the same code in its plain form counts as used below.
    EXPECT_THAT(idsOf(ada.post("/api/codes/redeem", {{"code", "welcome２ ｒead"}})["titles"]),
                ElementsAre("logic-primer", "writing-guide"));
    EXPECT_EQ(ada.get("/api/titles/logic-primer/content").status, 200);
    EXPECT_THAT(ada.post("/api/codes/redeem", {{"code", "WELCOME-2-READ"}}), IsRefusal(409, "code_used"));

    EXPECT_THAT(libraryOf(bo), Not(Contains("logic-primer")));
    for (const QString call : {"", "/content", "/prints"})
        EXPECT_THAT(bo.get("/api/titles/logic-primer" + call), IsRefusal(403, "not_licensed"));
    EXPECT_THAT(bo.post("/api/explore/logic-primer/borrow"), IsRefusal(403, "cannot_borrow"));

    // Five wrong codes are each refused as invalid. The sixth attempt is refused even with a real
    // code, so this has to stay the last thing bo does here.
    for (const char* guess : {"", "A", "B", "C", "' OR 1=1 --"})
        EXPECT_THAT(bo.post("/api/codes/redeem", {{"code", guess}}), IsRefusal(404, "invalid_code"));
    EXPECT_THAT(bo.post("/api/codes/redeem", {{"code", "WELCOME-2-READ"}}),
                IsRefusal(429, "too_many_attempts"));
}

TEST_F(Licence, WhatThereIsOneOfGoesToOneOfThoseWhoAskAtOnce)
{
    EXPECT_EQ(race({ada, bo, ada, bo, ada, bo}, "/api/codes/redeem", {{"code", "LOGIC-ONCE-2026"}}), 1);
    // Exactly one of the two may own the title, whichever of them won.
    EXPECT_NE(libraryOf(ada).contains("logic-primer"), libraryOf(bo).contains("logic-primer"));
    EXPECT_EQ(race({ada, bo}, "/api/explore/bridges/borrow", {}), 1);
    // The allowance is 20 pages, so one job of 15 fits and a second would make 30.
    EXPECT_EQ(race({ada, ada, ada}, "/api/titles/living-planet/prints", {{"pages", 15}}), 1);
}

TEST_F(Licence, ARentalRunsFromWhenEachAccountFirstSawIt)
{
    EXPECT_EQ(ada.get("/api/titles/star-atlas/content").status, 200);
    // Ada's rental began with her first download and is over after 13 days, though the title stays
    // in her library. Bo opens it only now, so his has just begun.
    service.advanceClock(days(13));
    EXPECT_THAT(ada.get("/api/titles/star-atlas/content"), IsRefusal(403, "expired"));
    EXPECT_THAT(libraryOf(ada), Contains("star-atlas"));
    EXPECT_EQ(bo.get("/api/titles/star-atlas/content").status, 200);
    bo.post("/api/codes/redeem", {{"code", "LAST-TERM-2025"}});
    EXPECT_EQ(bo.get("/api/titles/winter-term")["expires"], "2025-03-31T12:00:00Z");
}

TEST_F(Licence, BorrowingKeepsToTheLimitAndTheCopies)
{
    writeCatalog(R"({"explore": {"borrowLimit": 1}})");
    EXPECT_EQ(ada.get("/api/explore/available")["hasAssets"], true);
    EXPECT_THAT(idsOf(ada.get("/api/explore?q=VOSKUIJL+bridge")["assets"]), ElementsAre("bridges"));
    // With a limit of one, her loan of bridges closes tides to her. Colour can still be borrowed,
    // and that loan has no end.
    EXPECT_EQ(statusOf(ada, "bridges"), 1);

    ada.post("/api/explore/bridges/borrow");
    EXPECT_EQ(statusOf(ada, "bridges"), 0);
    EXPECT_EQ(statusOf(ada, "tides"), 2);
    EXPECT_THAT(ada.post("/api/explore/tides/borrow"), IsRefusal(403, "cannot_borrow"));
    EXPECT_EQ(statusOf(ada, "colour"), 5);
    EXPECT_TRUE(ada.post("/api/explore/colour/borrow")["expires"].isNull());
    // Ada holds bridges, which bo sees as 3. It becomes 4 without any change to bridges, because
    // he now has a loan of his own.
    EXPECT_EQ(statusOf(bo, "bridges"), 3);
    bo.post("/api/explore/tides/borrow");
    EXPECT_EQ(statusOf(bo, "bridges"), 4);

    // After 22 days the loans have run out by themselves: the copy is free for bo, and Ada may
    // borrow it again.
    service.advanceClock(days(22));
    EXPECT_THAT(ada.get("/api/titles/bridges/content"), IsRefusal(403, "expired"));
    EXPECT_EQ(statusOf(bo, "bridges"), 1);
    ada.post("/api/explore/bridges/borrow");
    EXPECT_EQ(ada.get("/api/titles/bridges/content").status, 200);
}

TEST_F(Licence, PrintingIsChargedToOneAccountWithinTheAllowance)
{
    const QString prints = "/api/titles/living-planet/prints";
    const HttpAnswer first = ada.post(prints, {{"pages", 3}, {"from", "3"}, {"to", "5"}});
    // 20 pages less 3 leaves 17, so a job of 18 is refused. A negative number is refused too, or
    // it would add to the allowance.
    EXPECT_EQ(first["remaining"], 17);
    EXPECT_EQ(first["history"][0]["to"], "5");
    EXPECT_THAT(ada.post(prints, {{"pages", 18}}), IsRefusal(403, "print_limit"));
    EXPECT_THAT(ada.post(prints, {{"pages", -3}}), IsRefusal(400, "bad_request"));

    const QString firstJob = prints + '/' + QString::number(first["job"].toInt());
    // Neither the history nor the jobs of one account can be reached from another.
    EXPECT_EQ(bo.get(prints)["history"], QJsonArray());
    EXPECT_THAT(bo.send("DELETE", firstJob), IsRefusal(404, "not_found"));

    // A day later the first job can no longer be taken back, but a fresh one can: 17 pages use up
    // the rest, and cancelling them gives 17 again.
    service.advanceClock(days(1));
    const HttpAnswer second = ada.post(prints, {{"pages", 17}});
    EXPECT_EQ(second["remaining"], 0);
    EXPECT_THAT(ada.send("DELETE", firstJob), IsRefusal(404, "not_found"));
    EXPECT_EQ(ada.send("DELETE", prints + '/' + QString::number(second["job"].toInt()))["remaining"], 17);

    // A title without a limit takes any number and reports -1 as what remains, while one that
    // allows no printing refuses even a single page.
    EXPECT_EQ(ada.post("/api/titles/field-notes/prints", {{"pages", 900}})["remaining"], -1);
    EXPECT_THAT(ada.post("/api/titles/star-atlas/prints", {{"pages", 1}}), IsRefusal(403, "print_limit"));
    ada.post("/api/codes/redeem", {{"code", "LAST-TERM-2025"}});
    EXPECT_THAT(ada.post("/api/titles/winter-term/prints", {{"pages", 1}}), IsRefusal(403, "expired"));
}

} // namespace
