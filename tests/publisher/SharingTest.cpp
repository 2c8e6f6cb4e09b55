/*
 * Checks which highlights an account is given by those it follows: by the instructor whom the
 * catalogue names, and by other accounts that share theirs. Bob posts highlighters or the
 * catalogue is rewritten, Ada follows or unfollows in her browser, and her program then reads the
 * outcome from /api/followed. The browser and the program belong to the same account, so a form
 * sent by one shows in the answers to the other.
 */
#include "platform/sqlite/Database.h"
#include "publisher/ServiceTest.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

namespace {

QJsonObject highlightIn(const QString& title, const QString& note = "A note")
{
    // The id lies between 1 and 1000 and depends on the title alone, so two highlights of one
    // title share it.
    return {{"id", qint64(qHash(title) % 1000 + 1)}, {"title", title},  {"start", "epubcfi(/6/4!/4/2/1:0)"},
            {"end", "epubcfi(/6/4!/4/2/1:5)"},       {"text", "Words"}, {"note", note},
            {"modified", "2026-03-01T10:00:00Z"}};
}

QJsonObject highlighterWith(const QJsonArray& highlights)
{
    return {{"label", "Exam"}, {"color", 5}, {"highlights", highlights}};
}

class Sharing : public ServiceTest
{
protected:
    /// As "owner: title" for each highlight that Ada is given, once for each run of them.
    QStringList followed() const
    {
        QStringList seen;
        for (const QJsonValue highlighter : ada.get("/api/followed")["highlighters"].toArray()) {
            for (const QJsonValue highlight : highlighter["highlights"].toArray())
                seen << highlighter["owner"].toString() + ": " + highlight["title"].toString();
        }
        // Drops later repeats wherever they stand, so the result tells whose highlights of which
        // titles arrive, but not how many.
        seen.removeDuplicates();
        return seen;
    }

    // The ampersand in the name has to be escaped on the account page, while the API gives the
    // name unchanged.
    HttpClient bob{service.url(), service.createAccount("bob@example.org", "Bob", "O'Neil & Son")};
    HttpClient adasBrowser = browserOf(ada, "/account");
};

} // namespace

TEST_F(Sharing, ANewAccountFollowsTheInstructorWhomNobodyCanPoseAs)
{
    EXPECT_THAT(followed(), ElementsAre("Imani Reyes: living-planet"));

    HttpClient::Fields form{
        {"email", "instructor@pellora.example"}, {"firstName", "Eve"}, {"lastName", "E"}, {"password", ""}};
    EXPECT_EQ(stranger.postForm("/sign-in", form).status, 403);
    form["password"] = TestPublisher::password;
    EXPECT_EQ(stranger.postForm("/register", form).status, 409);

    adasBrowser.postForm("/account/unfollow", form);
    EXPECT_THAT(followed(), IsEmpty());
}

TEST_F(Sharing, ACatalogueCannotMakeAPersonItsInstructor)
{
    // Bob already has an account of his own, so an entry with his email must neither give a new
    // account this highlighter nor change his name.
    service.writeCatalogFile(
        {{"instructor", QJsonObject{{"email", "bob@example.org"},
                                    {"lastName", "Forged"},
                                    {"highlighter", highlighterWith({highlightIn("field-notes")})}}}});
    testing::internal::CaptureStderr();
    EXPECT_THAT(newAccount("cy@example.org").get("/api/followed")["highlighters"].toArray(), IsEmpty());
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("bob@example.org"));
    EXPECT_EQ(bob.get("/api/account")["lastName"], "O'Neil & Son");
}

TEST_F(Sharing, AnInstructorsNotesReachThoseWhoWereThereBeforeAndEachCorrectionFollows)
{
    // Asks for the library after writing, so that the service has answered one request under the
    // new catalogue before the notes are read.
    const auto publish = [this](const QJsonArray& notes) {
        service.writeCatalogFile({{"instructor", QJsonObject{{"email", "may@example.org"},
                                                             {"lastName", "May"},
                                                             {"highlighter", highlighterWith(notes)}}}});
        return libraryOf(ada).size();
    };
    const auto notes = [this] {
        QStringList texts;
        for (const QJsonValue highlighter : ada.get("/api/followed")["highlighters"].toArray()) {
            if (highlighter["owner"].toString().contains("May"))
                texts << highlighter["highlights"][0]["note"].toString();
        }
        return texts;
    };
    publish({highlightIn("field-notes", "Early")});
    EXPECT_THAT(notes(), ElementsAre("Early"));

    // The start is no epubcfi, so this note alone is dropped. It stands first and the complaint
    // counts from 1, hence "note 1"; the note after it still arrives.
    QJsonObject faulty = highlightIn("living-planet");
    faulty["start"] = "page 3";
    testing::internal::CaptureStderr();
    publish({faulty, highlightIn("field-notes", "Corrected")});
    EXPECT_THAT(notes(), ElementsAre("Corrected"));
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("the instructor's note 1"));

    service.writeCatalogFile({});
    libraryOf(ada);
    EXPECT_THAT(notes(), IsEmpty()) << "of one whom the catalogue names no longer";

    adasBrowser.postForm("/account/unfollow", {{"email", "may@example.org"}});
    publish({highlightIn("field-notes", "Again")});
    EXPECT_THAT(notes(), IsEmpty());
}

TEST_F(Sharing, FollowersGetHighlightsOnlyOfTitlesThatTheyMayRead)
{
    adasBrowser.postForm("/account/unfollow", {{"email", "instructor@pellora.example"}});
    ada.post("/api/codes/redeem", {{"code", "LAST-TERM-2025"}});
    // Ada may read the first title, her access to the second has expired, and the code does not
    // cover the third, so one of the three arrives.
    const QJsonArray highlights{highlightIn("field-notes", QString(100'000, 'n')), highlightIn("winter-term"),
                                highlightIn("logic-primer")};
    ASSERT_EQ(bob.post("/api/highlighters/one", highlighterWith(highlights)).status, 200);
    EXPECT_THAT(followed(), IsEmpty());

    EXPECT_EQ(adasBrowser.postForm("/account/follow", {{"email", " Bob@Example.org"}}).status, 303);
    EXPECT_THAT(followed(), ElementsAre("Bob O'Neil & Son: field-notes"));
    EXPECT_THAT(adasBrowser.get("/account"), IsPageWith(200, "Unfollow Bob O'Neil &amp; Son"));
    EXPECT_THAT(browserOf(bob, "/account").get("/account"), IsPageWith(200, "ada@example.org"));

    // Both accounts may use the guid "one", so Ada's request must leave Bob's highlighter alone.
    ada.send("DELETE", "/api/highlighters/one");
    EXPECT_THAT(followed(), Not(IsEmpty()));
    bob.send("DELETE", "/api/highlighters/one");
    EXPECT_THAT(followed(), IsEmpty());
}

TEST_F(Sharing, OfMoreThanTheProgramTakesOnlyTheLargestAreLeftOut)
{
    adasBrowser.postForm("/account/follow", {{"email", "bob@example.org"}});
    const QJsonArray large{highlightIn("field-notes", QString(1'900'000, 'n'))};
    QJsonArray many;
    while (many.size() < 7000)
        many.append(highlightIn("field-notes"));
    // With the original, 34 copies make 35 highlighters, of which 33 arrive; 3 copies make 4, of
    // which 2 arrive. The first case is about size, at 1.9 million characters each. The second
    // stays far below 64 MiB, so there the number of highlights, 7000 in each, must be what
    // counts.
    for (const auto& [highlights, copies, left] : {std::tuple(large, 34, 33), {many, 3, 2}}) {
        ASSERT_EQ(bob.post("/api/highlighters/one", highlighterWith(highlights)).status, 200);
        sqlite::Database database(service.options.dataFolder + "/publisher.sqlite");
        // Copies left by the round before would be counted too.
        database.execute("DELETE FROM public_highlighters WHERE guid LIKE 'copy%'");
        // Counts from 1 to the bound number and joins each number with Bob's one row, which gives
        // rows that differ only in their guid. This writes to the table directly, past the API.
        database.execute(R"(
            WITH RECURSIVE copies (number) AS (VALUES (1) UNION ALL SELECT number + 1 FROM copies WHERE number < ?)
            INSERT INTO public_highlighters (account, guid, label, color, highlights)
            SELECT account, 'copy ' || number, label, color, highlights
            FROM public_highlighters, copies WHERE guid = 'one')",
                         copies);

        const HttpAnswer answer = ada.get("/api/followed");
        EXPECT_LT(answer.body.size(), 64 << 20);
        const QJsonArray highlighters = answer["highlighters"].toArray();
        EXPECT_EQ(highlighters.size(), left + 1);
        EXPECT_EQ(highlighters.first()["owner"], "Imani Reyes") << "the instructor, whose notes are short";
    }
}

TEST_F(Sharing, MistakesAndStrangersAreRefused)
{
    EXPECT_THAT(adasBrowser.postForm("/account/follow", {{"email", "no@example.org"}}),
                IsPageWith(404, "no account with this email"));
    EXPECT_THAT(adasBrowser.postForm("/account/follow", {{"email", "ada@example.org"}}),
                IsPageWith(400, "your own"));
    EXPECT_EQ(stranger.postForm("/account/follow", {{"email", "bob@example.org"}}).status, 401);
    EXPECT_THAT(stranger.get("/api/followed"), IsRefusal(401, "unauthorized"));

    for (const char* key : {"id", "start", "text", "modified"}) {
        QJsonObject highlight = highlightIn("field-notes");
        // An array stands in place of the expected number or string, in one field at a time, so
        // that a failure names the field.
        highlight[key] = QJsonArray();
        EXPECT_THAT(bob.post("/api/highlighters/one", highlighterWith({highlight})),
                    IsRefusal(400, "bad_request"))
            << key;
    }
    EXPECT_THAT(bob.post("/api/highlighters/one",
                         highlighterWith({highlightIn("field-notes", QString(3 << 20, 'n'))})),
                IsRefusal(413, "too_large"));
}
