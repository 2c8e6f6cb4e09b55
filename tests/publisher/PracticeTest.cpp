/*
 * Checks practice questions from two sides: a browser that fills in and posts the pages, and a
 * program that asks the API how far each set has got. Forms name their questions in their own way,
 * so `filled` translates the tests' q0 and q1 into the names found in a page. `attach` replaces
 * the question file of the title "own" under the running service, as an editor who saves it would.
 * What was stored is then read back through `statesOf`.
 */
#include "ServiceTest.h"
#include "platform/sqlite/Database.h"

#include <QRegularExpression>

using testing::HasSubstr;
using testing::Not;

namespace {

class PracticeQuestions : public ServiceTest
{
protected:
    // The states come in the order asked for, and an unknown id gets 0 instead of being left out.
    static QVariantList statesOf(const HttpClient& program, const QJsonArray& sets,
                                 const QString& title = "living-planet")
    {
        return program.post("/api/titles/" + title + "/practice/states", {{"sets", sets}})["states"]
            .toArray()
            .toVariantList();
    }

    QString formOf(const QString& page) const { return browser.get(page + "?view=questions").body; }

    /// `picks` call the questions q0, q1 and so on, and the form by names of its own.
    static HttpClient::Fields filled(const QString& form, const HttpClient::Fields& picks)
    {
        QStringList names;
        // Reads the names in the order of the page. The pattern stops at a hyphen, so the boxes of
        // a question with several answers share one name.
        for (const auto& match : QRegularExpression(R"re(name="(q\w+))re").globalMatch(form)) {
            // Each choice repeats the name of its question, so only the first counts.
            if (!names.contains(match.captured(1)))
                names.append(match.captured(1));
        }
        HttpClient::Fields fields;
        // For "q1-2" the digit picks the second name and "-2" is put behind it. Only one digit is
        // read, so a form can have at most ten questions.
        for (const auto& [pick, value] : picks.asKeyValueRange())
            fields.insert(names.value(pick.mid(1, 1).toInt()) + pick.mid(2), value);
        return fields;
    }

    // Fetches the form anew each time, so the names fit the current questions. Tests of outdated
    // pages must call `filled` themselves.
    HttpAnswer answer(const QString& page, const HttpClient::Fields& picks, const QString& address = {}) const
    {
        return browser.postForm(page + address, filled(formOf(page), picks));
    }

    /// Attaches the file to a copy of the sample textbook, called "own".
    void attach(const QByteArray& questions)
    {
        // The questions and the book are written before the catalogue that names them. A failed
        // assertion ends only this helper, not the test that called it.
        QFile file(service.catalogFolder() + "/questions.json");
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(questions);
        file.close();
        service.addToCatalog(sample("living-planet.epub"), "own.epub");
        writeCatalog(R"({"titles": [{"id": "own", "file": "own.epub", "questions": "questions.json"}]})");
        ASSERT_TRUE(libraryOf(ada).contains("own"));
    }

    // The answer is put in as raw JSON, so callers can pass a list or a number out of range. The
    // file counts choices from 1 and the form from 0: answer 1 is picked as "0".
    static QByteArray set(const QString& id, const QString& at, const QString& answer = "1",
                          const QString& text = "Why?")
    {
        return QString(R"({"id": "%1", "title": "T", "at": "%2", "questions": [
                          {"text": "%4", "choices": ["A", "B"], "answer": %3, "explanation": "So."}]})")
            .arg(id, at, answer, text)
            .toUtf8();
    }

    const QString leaf = "/practice/living-planet/leaf";
    // A question with one answer takes one field, one with several takes a field for each ticked
    // box. The second question here has three right boxes.
    const HttpClient::Fields rightLeaf{{"q0", "1"}, {"q1-0", "0"}, {"q1-2", "2"}, {"q1-3", "3"}, {"q2", "0"}};
    // Uses `leaf`, which therefore has to be declared before it.
    HttpClient browser = browserOf(ada, leaf);
};

TEST_F(PracticeQuestions, EverySampleSetIsServedInReadingOrder)
{
    EXPECT_TRUE(ada.get("/api/features")["practiceQuestions"].toBool());
    for (const QString title : {"living-planet", "field-notes"}) {
        QFile file(sample(title + ".questions.json"));
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        EXPECT_EQ(idsOf(ada.get("/api/titles/" + title + "/practice")["sets"]),
                  idsOf(QJsonDocument::fromJson(file.readAll())["sets"]));
    }
    const QJsonValue inPdf = ada.get("/api/titles/field-notes/practice")["sets"][0];
    // A CFI counts elements in even numbers, so /10 is the fifth entry, even though this title is
    // a PDF.
    EXPECT_EQ(inPdf["cfi"], "epubcfi(/6/10)");
    EXPECT_EQ(inPdf["questions"], 3);
}

TEST_F(PracticeQuestions, OnlyThePublishersBanIsForbidden)
{
    EXPECT_THAT(ada.get("/api/titles/star-atlas/practice"), IsRefusal(403, "questions_forbidden"));
    ada.post("/api/codes/redeem", {{"code", "LAST-TERM-2025"}});
    // A title that has expired, one without a licence and one that does not exist get the same
    // answer. Only a title with no questions gives an empty list.
    for (const QString title : {"winter-term", "logic-primer", "unknown"})
        EXPECT_THAT(ada.get("/api/titles/" + title + "/practice"), IsRefusal(404, "not_found"));
    EXPECT_EQ(ada.get("/api/titles/study-skills/practice")["sets"], QJsonArray());
    EXPECT_EQ(stranger.get(leaf).status, 401);
}

TEST_F(PracticeQuestions, AnswersAreMarkedAndKeptForEachAccount)
{
    const QJsonArray asked{"check-3", "unknown", "leaf"};
    EXPECT_EQ(statesOf(ada, asked), (QVariantList{0, 0, 0}));
    // The complaint stands where the keyboard goes, or it would be out of sight.
    EXPECT_THAT(
        answer(leaf, {{"q0", "1"}, {"q2", "7"}}),
        IsPageWith(200, "</legend><p class=\"alert\" role=\"alert\">Question 2 has no answer yet.</p>"));
    // These are the tests' own names, not those of the form, so the service takes them for an
    // older page and stores nothing.
    EXPECT_THAT(browser.postForm(leaf, rightLeaf), IsPageWith(200, "The questions have changed."));
    EXPECT_EQ(statesOf(ada, asked), (QVariantList{0, 0, 0}));

    // One missing box makes the whole question wrong, with no credit for the other two: 2 of 3.
    HttpClient::Fields oneTooFew = rightLeaf;
    oneTooFew.remove("q1-3");
    EXPECT_THAT(browser.get(answer(leaf, oneTooFew).headers["Location"]),
                IsPageWith(200, "You answered 2 of 3 correctly."));
    EXPECT_THAT(browser.get(leaf), IsPageWith(200, "Check Answers"));
    answer("/practice/living-planet/check-3", {{"q0", "0"}, {"q1-0", "0"}});
    // Leaf stands at 2 with some answers right, and reaches 3 below when all are.
    EXPECT_EQ(statesOf(ada, asked), (QVariantList{1, 0, 2}));

    answer(leaf, rightLeaf);
    service.stop();
    service.start();
    EXPECT_EQ(statesOf(ada, asked), (QVariantList{1, 0, 3}));
    EXPECT_THAT(browser.get(leaf), IsPageWith(200, "The veins bring water"));
    // Both checked sets count as done, also the one whose state is only 1.
    EXPECT_THAT(browser.get("/practice/living-planet"), IsPageWith(200, "2 of 12 done"));
    EXPECT_EQ(statesOf(newAccount("bo@example.org"), asked), (QVariantList{0, 0, 0}));
}

TEST_F(PracticeQuestions, ChoicesOutlastTheProgramUntilTheyAreChecked)
{
    const auto pickedIn = [&](const HttpClient& reader) {
        return reader.get(leaf + "?view=questions").body.count(" checked>");
    };
    answer(leaf, {{"q0", "0"}}, "/draft");
    // The second draft replaces the first, so two choices are ticked after the restart, not three.
    answer(leaf, {{"q0", "0"}, {"q1-2", "2"}}, "/draft");
    service.stop();
    service.start();
    EXPECT_EQ(pickedIn(browser), 2);
    EXPECT_EQ(pickedIn(browserOf(newAccount("bo@example.org"), leaf)), 0);
    // A draft is not an answer, so the state stays 0. Checking the answers then clears the draft.
    EXPECT_EQ(statesOf(ada, {"leaf"}), QVariantList{0});

    answer(leaf, rightLeaf);
    EXPECT_EQ(pickedIn(browser), 0);
}

TEST_F(PracticeQuestions, AnswersThatCannotBeStoredStayOnThePageToBeSentAgain)
{
    sqlite::Database database(service.options.dataFolder + "/publisher.sqlite");
    // Makes each insert of an attempt fail while everything can still be read, much like a full
    // disk.
    database.executeScript("CREATE TRIGGER no_room BEFORE INSERT ON practice_attempts "
                           "BEGIN SELECT RAISE(FAIL, 'full'); END");
    const HttpAnswer refused = answer(leaf, rightLeaf);
    EXPECT_THAT(refused, IsPageWith(200, "Your answers could not be saved."));
    // All five picks must come back ticked, so that the form can simply be sent again.
    EXPECT_EQ(refused.body.count(" checked>"), rightLeaf.size());
    EXPECT_EQ(statesOf(ada, {"leaf"}), QVariantList{0});

    database.executeScript("DROP TRIGGER no_room");
    answer(leaf, rightLeaf);
    EXPECT_EQ(statesOf(ada, {"leaf"}), QVariantList{3});
}

TEST_F(PracticeQuestions, APageTellsNothingOfTheAnswersAndAChangedSetStartsAnew)
{
    const auto pageWith = [&](const QString& right) -> QString {
        // The padding gives the files for 1 and 2 different lengths, so the size changes along
        // with the answer.
        attach("{\"sets\": [" + set("s", "energy.xhtml", right, "<b>Why?") + "]}"
               + QByteArray(right.toInt(), ' '));
        // Asks for the results before anything was answered, when the explanation must not be
        // shown.
        return browser.get("/practice/own/s?view=results").body;
    };
    const QString first = pageWith("1");
    EXPECT_THAT(first.toStdString(), AllOf(HasSubstr("&lt;b&gt;Why?"), Not(HasSubstr("So."))));
    answer("/practice/own/s", {{"q0", "0"}});
    EXPECT_EQ(statesOf(ada, {"s"}, "own"), QVariantList{3});

    // The pages must be equal to the byte: not even the field names may depend on which answer is
    // right. The stored answer still lapses, because the set has changed.
    EXPECT_EQ(pageWith("2"), first);
    EXPECT_EQ(statesOf(ada, {"s"}, "own"), QVariantList{0});
}

TEST_F(PracticeQuestions, WhoeverIsAnsweringLosesNothingWhenTheFileIsSaved)
{
    // Adds a second question behind the one from `set`, working on a copy because `replace`
    // changes the bytes in place.
    const QByteArray first = set("s", "energy.xhtml");
    const auto twoQuestions = [&](const QByteArray& secondText) {
        return "{\"sets\": ["
               + QByteArray(first).replace(
                   "}]}", "}, {\"text\": \"" + secondText
                              + R"(", "choices": ["C", "D"], "answer": 2, "explanation": "."}]})")
               + "]}";
    };
    const QString page = "/practice/own/s";
    const HttpClient::Fields right{{"q0", "0"}, {"q1", "1"}};

    attach(twoQuestions("How?"));
    // Kept from before the file is saved again. A mere line break at the end changes no question,
    // so the picks still fit.
    const HttpClient::Fields picked = filled(formOf(page), right);
    attach(twoQuestions("How?") + "\n");
    EXPECT_EQ(browser.postForm(page, picked).status, 303);
    EXPECT_EQ(statesOf(ada, {"s"}, "own"), QVariantList{3});

    // Only the second question has a new text, so the pick for the first is carried over and just
    // the second is asked again.
    attach(twoQuestions("How, then?"));
    const HttpAnswer corrected = browser.postForm(page, picked);
    EXPECT_THAT(corrected, IsPageWith(200, "The questions have changed. Question 2 has no answer yet."));
    EXPECT_EQ(corrected.body.count(" checked>"), 1);

    const HttpClient::Fields pickedAnew = filled(corrected.body, right);
    // This removes every comma, so the file is no longer JSON. The sets read before it stay in
    // use, and the picks made on the corrected page still count, even after a restart or without
    // the file.
    attach(twoQuestions("How, then?").replace(",", ""));
    EXPECT_EQ(browser.postForm(page, pickedAnew).status, 303);
    service.stop();
    service.start();
    EXPECT_EQ(statesOf(ada, {"s"}, "own"), QVariantList{3});
    QFile::remove(service.catalogFolder() + "/questions.json");
    EXPECT_EQ(statesOf(ada, {"s"}, "own"), QVariantList{3});
}

TEST_F(PracticeQuestions, WhatIsBrokenStaysAsItWasAndIsLoggedWithItsLine)
{
    // The messages are written while the files are read, so capturing has to start before the
    // first `attach`.
    testing::internal::CaptureStderr();
    attach("{\"sets\": ["
           + QByteArrayList{set("late", "carbon.xhtml#balance"), set("early", "energy.xhtml#sunlight"),
                            set("early", "energy.xhtml"), set("lost", "energy.xhtml#nowhere"),
                            set("a/b", "energy.xhtml"), set("beyond", "energy.xhtml", "3"),
                            set("none", "energy.xhtml", "[]")}
                 .join(',')
           + "]}");
    // Of seven sets two remain, sorted by their place in the book. The others repeat an id, point
    // nowhere, have a slash in the id, or have an answer that is out of range or empty.
    const QStringList sound{"early", "late"};
    EXPECT_EQ(idsOf(ada.get("/api/titles/own/practice")["sets"]), sound);

    // Early is now faulty but keeps its last sound version. Its question stands on the third line
    // of the file, which the message must name.
    attach("{\"sets\": [\n" + set("early", "energy.xhtml", "7") + ",\n" + set("late", "carbon.xhtml") + "]}");
    EXPECT_EQ(idsOf(ada.get("/api/titles/own/practice")["sets"]), sound);
    attach("{\n not JSON");
    EXPECT_EQ(idsOf(ada.get("/api/titles/own/practice")["sets"]), sound);
    // The path leads out of the catalogue folder, so the questions are skipped but the title
    // itself stays.
    writeCatalog(R"({"titles": [{"id": "own", "file": "own.epub", "questions": "../publisher.sqlite"}]})");
    EXPECT_TRUE(libraryOf(ada).contains("own"));
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                AllOf(HasSubstr("skipped set 4 (lost): there is no energy.xhtml#nowhere"),
                      HasSubstr("questions.json:3: skipped question 1 of set 1 (early): answer must"),
                      HasSubstr("questions.json:2: skipped the file"),
                      HasSubstr("skipped the questions of own")));
}

TEST_F(PracticeQuestions, OnlyItsPagesMayRunScript)
{
    const auto policyOf = [&](const QString& page) {
        return browser.get(page).headers["Content-Security-Policy"].toStdString();
    };
    // Script is allowed by its hash, so only that exact text runs. Without a script-src the
    // browser falls back on default-src 'none' and runs none.
    EXPECT_THAT(policyOf(leaf), HasSubstr("script-src 'sha256-"));
    for (const QString page : {"/account", "/help/practice", "/practice/living-planet/unknown"})
        EXPECT_THAT(policyOf(page), AllOf(HasSubstr("default-src 'none'"), Not(HasSubstr("script-src"))));
}

} // namespace
