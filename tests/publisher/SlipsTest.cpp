/*
 * Checks that mistakes in a catalogue, and files, folders or disks that go missing, cost no reader
 * a title and open no restricted one. The fixture sets up the books and notes what Ada and Bo see;
 * the tests then damage the catalogue folder, compare the libraries with those notes, and repair
 * it. Many checks are made both on the running service and after a restart, when it has only its
 * data folder and the damaged catalogue to go by.
 */
#include "publisher/ServiceTest.h"

#include "fixtures/EpubBuilder.h"
#include "platform/sqlite/Database.h"

#include <QDir>

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

constexpr auto catalogue = R"({
  "titles": [
    {"file": "biology.epub", "id": "biology"},
    {"file": "exam.epub", "id": "exam", "access": "code"}
  ],
  "codes": [{"code": "EXAM-2026", "titles": ["exam"]}]
})";

/// A school's catalogue of a free title, a restricted one that Bo has redeemed, and a free one without an
/// entry.
class Slips : public ServiceTest
{
protected:
    Slips()
    {
        leaveOutSamples();
        for (const char* name : {"biology", "exam", "atlas"})
            EpubBuilder::textbook(name).write(inCatalog(QString(name) + ".epub"));
        write(catalogue);
        bo.post("/api/codes/redeem", {{"code", "EXAM-2026"}});
        m_adasTitles = libraryOf(ada);
        m_bosTitles = libraryOf(bo);
    }

    QString inCatalog(const QString& name) const { return service.catalogFolder() + '/' + name; }

    QString pathOfAtlas() const
    {
        for (const QJsonValue title : ada.get("/api/library")["titles"].toArray()) {
            if (title["title"] == "atlas")
                return "/api/titles/" + title["id"].toString();
        }
        return {};
    }

    void write(const QByteArray& text) const
    {
        QFile file(inCatalog("catalog.json"));
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write(text);
    }

    void restart()
    {
        service.stop();
        service.start();
    }

    // The lists are compared with their order. The last check matters most where the exam's entry
    // cannot be read: its file is still there, and must not turn into a free title for Ada, who
    // has no code.
    void expectNothingLostOrGivenAway(bool isInOrder) const
    {
        EXPECT_EQ(libraryOf(ada), m_adasTitles);
        EXPECT_EQ(libraryOf(bo), m_bosTitles);
        EXPECT_EQ(ada.get("/api/library")["isComplete"], isInOrder);
        EXPECT_THAT(ada.get("/api/titles/exam/content"), IsRefusal(403, "not_licensed"));
    }

    HttpClient bo = newAccount("bo@example.org");

private:
    QStringList m_adasTitles;
    QStringList m_bosTitles;
};

TEST_F(Slips, AMistakeInTheCatalogueIsNamedAndChangesNothing)
{
    const struct
    {
        const char* right;
        const char* wrong;
        const char* complaint;
    } slips[] = {
        {"},\n", "}\n", "catalog.json:4: skipped the file"},
        {"]\n}", "", "catalog.json:6: skipped the file"},
        {R"("titles": [)", R"("titels": [)", R"(catalog.json:2: there is no setting "titels")"},
        {R"("exam.epub")", R"("exma.epub")", "catalog.json:4: skipped title 2 (exma.epub)"},
        {R"("access")", R"("acces")",
         R"(catalog.json:4: skipped title 2 (exam.epub): there is no setting "acces")"},
        {R"("file": "exam.epub")", R"("fiel": "exam.epub")", "catalog.json:4: skipped title 2 (exam)"},
    };
    for (const auto& [right, wrong, complaint] : slips) {
        SCOPED_TRACE(wrong);
        testing::internal::CaptureStderr();
        write(QByteArray(catalogue).replace(right, wrong));
        expectNothingLostOrGivenAway(false);
        restart();
        expectNothingLostOrGivenAway(false);
        EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr(complaint));

        write(catalogue);
        expectNothingLostOrGivenAway(true);
    }
}

TEST_F(Slips, AKeyThatIsNoSettingIsNamedAndCostsNoTitle)
{
    for (const auto& [where, key] : std::initializer_list<std::pair<const char*, const char*>>{
             {R"("titles")", "comment"}, {R"("file": "biology.epub")", "author"}, {R"("code":)", "note"}}) {
        testing::internal::CaptureStderr();
        write(QByteArray(catalogue).replace(where, '"' + QByteArray(key) + R"(": "A. Writer", )" + where));
        restart();
        expectNothingLostOrGivenAway(true);
        EXPECT_THAT(testing::internal::GetCapturedStderr(),
                    AllOf(HasSubstr("ignored \"" + std::string(key) + '"'), Not(HasSubstr("skipped"))));
    }
}

TEST_F(Slips, AFileOrDiskThatIsAwayTakesNoTitleWithIt)
{
    QFile exam(inCatalog("exam.epub"));
    ASSERT_TRUE(exam.rename(inCatalog("exam (1).epub")));
    // A corrected exam under a name without an entry must not be offered freely, as atlas is.
    EpubBuilder::textbook("exam, corrected").write(inCatalog("exam (2).epub"));
    expectNothingLostOrGivenAway(false);
    QFile::remove(inCatalog("exam (2).epub"));
    // After a rename the QFile object stands for the new name, so this renames "exam (1).epub"
    // back.
    ASSERT_TRUE(exam.rename(inCatalog("exam.epub")));
    expectNothingLostOrGivenAway(true);

    const QByteArray whole = bo.get("/api/titles/exam/content").body;
    // Half a file keeps its place in the library, and only its content is unavailable until it is
    // whole again.
    ASSERT_TRUE(exam.resize(whole.size() / 2));
    expectNothingLostOrGivenAway(true);
    EXPECT_THAT(bo.get("/api/titles/exam/content"), IsRefusal(503, "unavailable"));
    ASSERT_TRUE(exam.open(QFile::WriteOnly));
    exam.write(whole);
    exam.close();
    EXPECT_EQ(bo.get("/api/titles/exam/content").body, whole);

    ASSERT_TRUE(QFile::rename(inCatalog("catalog.json"), inCatalog("catalog.json~")));
    expectNothingLostOrGivenAway(false);
    ASSERT_TRUE(QFile::rename(inCatalog("catalog.json~"), inCatalog("catalog.json")));

    QDir folders = QFileInfo(service.catalogFolder()).dir();
    // A disk that is away leaves either no folder at all or an empty one where it was mounted;
    // neither may count as deleted titles.
    for (const bool leavesMountPoint : {false, true}) {
        ASSERT_TRUE(folders.rename("Catalog", "Elsewhere"));
        if (leavesMountPoint)
            folders.mkdir("Catalog");
        expectNothingLostOrGivenAway(false);
        restart();
        expectNothingLostOrGivenAway(false);
        // An empty folder has to go first, since the rename does not replace an existing one.
        folders.rmdir("Catalog");
        ASSERT_TRUE(folders.rename("Elsewhere", "Catalog"));
        expectNothingLostOrGivenAway(true);
    }
}

TEST_F(Slips, ASubfolderWhoseDiskIsAwayKeepsItsTitlesUntilItIsDeleted)
{
    QDir folder(service.catalogFolder());
    ASSERT_TRUE(folder.mkpath("Maths/Algebra"));
    EpubBuilder::textbook("algebra").write(inCatalog("Maths/Algebra/algebra.epub"));
    const QStringList titles = libraryOf(ada);
    EXPECT_EQ(titles.size(), 3);

    // The books go to a sibling of the catalogue and an empty folder stays in their place, as when
    // a disk is not mounted.
    ASSERT_TRUE(folder.rename("Maths", "../Disk") && folder.mkdir("Maths"));
    testing::internal::CaptureStderr();
    for (const bool isAfterRestart : {false, true}) {
        if (isAfterRestart)
            restart();
        EXPECT_EQ(libraryOf(ada), titles);
        service.advanceClock(std::chrono::hours(1));
        EXPECT_EQ(libraryOf(ada), titles);
    }
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                HasSubstr("Maths: this folder is empty, unlike before"));
    EXPECT_EQ(ada.get("/api/library")["isComplete"], false);

    // Once the folder itself is deleted, its one title goes at once, and 3 become 2.
    ASSERT_TRUE(folder.rmdir("Maths"));
    EXPECT_EQ(libraryOf(ada).size(), 2);
    EXPECT_EQ(ada.get("/api/library")["isComplete"], true);
    ASSERT_TRUE(folder.rename("../Disk", "Maths"));
    EXPECT_EQ(libraryOf(ada), titles);
}

TEST_F(Slips, ATitleIsWithdrawnOnlyOnceItHasBeenGoneForAWhileFromItsOwnFolder)
{
    const QString path = pathOfAtlas();
    ASSERT_TRUE(QFile::remove(inCatalog("atlas.epub")));
    EXPECT_THAT(ada.get(path), IsRefusal(404, "not_found"));
    service.advanceClock(std::chrono::hours(1));

    const QStringList folders = service.options.catalogFolders;
    // The hour is long enough for a withdrawal, yet while the service looks in another folder the
    // answer stays 404. Back with the first folder it is 410, until a catalogue that cannot be
    // read turns it into 404 again.
    service.options.catalogFolders = {inCatalog("../Another")};
    ASSERT_TRUE(QDir().mkpath(service.options.catalogFolders[0]));
    restart();
    EXPECT_THAT(ada.get(path), IsRefusal(404, "not_found"));

    service.options.catalogFolders = folders;
    restart();
    EXPECT_THAT(ada.get(path), IsRefusal(410, "withdrawn"));
    write(QByteArray(catalogue).replace("},\n", "}\n"));
    EXPECT_THAT(ada.get(path), IsRefusal(404, "not_found"));
}

TEST_F(Slips, ATitleThatWentBeforeTitlesWereRememberedIsWithdrawn)
{
    const QString path = pathOfAtlas();
    service.stop();
    // Leaves the rows of files without the titles that belong to them. The service is stopped
    // meanwhile, and the temporary connection closes at the end of the statement. The book is then
    // deleted unseen, so the hour counts only from the first look after the start.
    sqlite::Database(service.options.dataFolder + "/publisher.sqlite")
        .executeScript("DELETE FROM titles; DELETE FROM titles_of_files; UPDATE files SET identifier = NULL");
    ASSERT_TRUE(QFile::remove(inCatalog("atlas.epub")));
    service.start();
    EXPECT_THAT(ada.get(path), IsRefusal(404, "not_found"));
    service.advanceClock(std::chrono::hours(1));
    EXPECT_THAT(ada.get(path), IsRefusal(410, "withdrawn"));
}

} // namespace
