/*
 * Checks how the service turns a folder of books and its catalog.json into titles, covers,
 * downloads and an update feed. Each test starts once the samples have been read, so ownTitles()
 * can leave them out and show only what the test itself put there. Changes to the folder are made
 * while the service runs and are expected to show at the next request, except where a restart is
 * the point. Some tests shorten Decoder::timeLimit, which is shared by the whole process and has
 * to be put back.
 */
#include "publisher/ServiceTest.h"

#include "fixtures/PdfBuilder.h"
#include "formats/Decoder.h"
#include "formats/Publication.h"
#include "platform/sqlite/Database.h"
#include "support/Waiting.h"

#include <QCryptographicHash>
#include <QImage>

#include <filesystem>
#include <unistd.h>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Catalog : public ServiceTest
{
protected:
    QStringList ownTitles() const
    {
        QStringList ids = libraryOf(ada);
        ids.removeIf([this](const QString& id) { return m_samples.contains(id); });
        return ids;
    }

    QString inCatalog(const QString& name) const { return service.catalogFolder() + '/' + name; }

    // Has to be declared before m_samples: members are initialised in this order, and
    // readSamples() already calls it.
    std::function<bool()> isComplete = [this] { return ada.get("/api/library")["isComplete"].toBool(); };

    /// Its end is missing, so it is searched from its start. The bytes in between take no room on the disk.
    void writeLongPdf(const QString& name, qint64 megabytes) const
    {
        // Shifting by 20 turns megabytes into bytes, so 32 becomes 33554432.
        ASSERT_TRUE(QFile::resize(PdfBuilder::textbook().write(inCatalog(name)), megabytes << 20));
    }

private:
    /// A busy machine may take a while to read their PDF.
    QStringList readSamples() const
    {
        // An ASSERT would not compile here, as it returns nothing from a function that has to
        // return a list.
        EXPECT_TRUE(waitUntil(isComplete));
        return libraryOf(ada);
    }

    QStringList m_samples = readSamples();
};

QString sha256(const QByteArray& data)
{
    return QCryptographicHash::hash(data, QCryptographicHash::Sha256).toHex();
}

TEST_F(Catalog, ANewAccountGetsTheSamplesWithTheirCovers)
{
    const QJsonValue titles = ada.get("/api/library")["titles"];
    EXPECT_THAT(idsOf(titles), ElementsAre("field-notes", "living-planet", "star-atlas", "study-skills"));
    for (const QJsonValue title : titles.toArray())
        EXPECT_EQ(QImage::fromData(stranger.get(title["cover"].toString()).body).width(), 600);

    // The numbers are indexes from 0: the third page of the PDF is labelled "ii", and the fifth of
    // the EPUB "1".
    for (const auto& [file, page, label] :
         {std::tuple("living-planet.epub", 4, "1"), {"field-notes.pdf", 2, "ii"}}) {
        const auto navigation = formats::Publication::open(sample(file))->readNavigation();
        EXPECT_EQ(navigation.pages.at(page).label, label);
        EXPECT_THAT(navigation.contents, Contains(testing::Field(&formats::ContentsEntry::depth, 1)));
    }
}

TEST_F(Catalog, AnOwnFileIsLicensedToAllAndKeepsItsIdWhenRenamedOrReplaced)
{
    service.addToCatalog(sample("tides.epub"), "mine.epub");
    const QStringList ids = ownTitles();
    ASSERT_EQ(ids.size(), 1);
    const QString path = "/api/titles/" + ids[0];
    const HttpAnswer title = ada.get(path);
    EXPECT_EQ(title["title"], "Tides");

    const HttpAnswer download = newAccount("bo@example.org").get(path + "/content");
    EXPECT_EQ(sha256(download.body), title["sha256"].toString());
    EXPECT_EQ(sha256(download.body), download.headers["X-Checksum-Sha256"]);
    EXPECT_EQ(download.body.size(), title["size"].toInt());

    // The id follows the contents when the name changes and, further down, the name when the
    // contents change. The rename happens while the service is stopped, so it has to be recognised
    // from what was stored.
    service.stop();
    QFile::rename(inCatalog("mine.epub"), inCatalog("renamed.epub"));
    service.start();
    EXPECT_EQ(ownTitles(), ids);

    service.addToCatalog(sample("bridges.epub"), "renamed.epub");
    EXPECT_EQ(ada.get(path)["title"], "How Bridges Stand");
    EXPECT_NE(ada.get(path)["sha256"], title["sha256"]);

    // Two files with the same contents make one title, so with renamed.epub there are two. Once
    // that file is gone its id answers 404 and does not pass back to the tides, which first had
    // it.
    service.addToCatalog(sample("tides.epub"), "old.epub");
    service.addToCatalog(sample("tides.epub"), "copy.epub");
    EXPECT_EQ(ownTitles().size(), 2);
    QFile::remove(inCatalog("renamed.epub"));
    EXPECT_THAT(ada.get(path), IsRefusal(404, "not_found"));
}

TEST_F(Catalog, ABrokenEntrySpoilsNothingElseAndHandsNothingOut)
{
    for (const char* name : {"good.epub", "a.epub", "b.epub", "c.epub", "d.epub"})
        service.addToCatalog(sample("tides.epub"), name);
    service.addToCatalog(sample("catalog.json"), "not-a-book.pdf");
    // Files a to d are good books with bad entries, and they must not be offered as if they had no
    // entry, since the entry may have been meant to restrict them. For an id used twice, the first
    // entry wins.
    writeCatalog(R"({"titles": [
        7, {"file": "missing.epub"}, {"id": "no-file", "title": "No file"},
        {"file": "a.epub", "access": "cod"}, {"file": "b.epub", "id": "../b"}, {"file": "c.epub", "expires": "soon"},
        {"file": "good.epub", "id": "good", "edition": 4}, {"file": "d.epub", "id": "good"}],
        "codes": [{"code": "X1", "titles": ["nothing"]}], "release": {"version": "next"}})");
    EXPECT_THAT(ownTitles(), ElementsAre("good"));
    EXPECT_EQ(ada.get("/api/titles/good")["edition"], 4);
    EXPECT_THAT(ada.post("/api/codes/redeem", {{"code", "X1"}}), IsRefusal(404, "invalid_code"));

    // A picture in place of the catalog cannot be parsed at all. Then none of the folder's files
    // is offered, while the samples stay.
    service.addToCatalog(sample("lab-access.svg"), "catalog.json");
    EXPECT_THAT(ownTitles(), IsEmpty());
    EXPECT_THAT(libraryOf(ada), Contains("living-planet"));
}

TEST_F(Catalog, AFileOrCoverThatFailedIsNotTriedAtTheNextStartButOnceItChanges)
{
    // One file opens but has a page that the decoder gives up on, so it becomes a title without a
    // cover. The other is cut to 60 bytes and is skipped, which leaves one title.
    PdfBuilder().endlessPage("1").outline("A", 0).outline("B", 0).write(inCatalog("endless.pdf"));
    ASSERT_TRUE(QFile::resize(PdfBuilder::textbook().write(inCatalog("cut.pdf")), 60));
    const auto complaintsOfAVisit = [&] {
        testing::internal::CaptureStderr();
        const QStringList ids = ownTitles();
        EXPECT_EQ(ids.size(), 1);
        EXPECT_EQ(stranger.get("/covers/" + ids.value(0)).status, 404);
        return testing::internal::GetCapturedStderr();
    };
    const auto aboutFile = testing::HasSubstr("Skipped");
    const auto aboutCover = testing::HasSubstr("decoder was given up");
    EXPECT_THAT(complaintsOfAVisit(), AllOf(aboutFile, aboutCover));

    service.stop();
    service.start();
    // Silence means that both failures were remembered across the restart. Writing the cut file
    // anew then makes it count as changed, and it is read after all.
    EXPECT_THAT(complaintsOfAVisit(), Not(AnyOf(aboutFile, aboutCover)));

    PdfBuilder::textbook().write(inCatalog("cut.pdf"));
    EXPECT_EQ(ownTitles().size(), 2);
}

TEST_F(Catalog, AFullDiskRefusesNobodyATitle)
{
    service.addToCatalog(sample("tides.epub"), "mine.epub");
    const QString title = ownTitles().value(0);
    // Makes each update of the files table fail, as a full disk would. What the service notes
    // there is not worth refusing a download for.
    sqlite::Database(service.options.dataFolder + "/publisher.sqlite")
        .executeScript("CREATE TRIGGER no_room BEFORE UPDATE ON files BEGIN SELECT RAISE(FAIL, 'full'); END");
    EXPECT_EQ(ada.get("/api/titles/" + title + "/content").status, 200);
}

TEST_F(Catalog, OnlyTheStudentWhoseFolderItIsHearsOfFilesThatCannotBeRead)
{
    ASSERT_TRUE(QFile::resize(PdfBuilder::textbook().write(inCatalog("Chemistry/cut.pdf")), 60));
    // A shared service leaves the field out altogether. One that serves a single user always sends
    // it, as an empty array if nothing was refused.
    EXPECT_TRUE(ada.get("/api/library")["refusedFiles"].isUndefined());
    service.stop();
    service.options.onlyForUser = getuid();
    service.start();
    const QJsonValue refused = ada.get("/api/library")["refusedFiles"];
    EXPECT_EQ(refused.toArray().size(), 1);
    EXPECT_EQ(refused[0]["file"], "Chemistry/cut.pdf");
    EXPECT_TRUE(refused[0]["reason"].toString().contains("damaged"));

    PdfBuilder::textbook().write(inCatalog("Chemistry/cut.pdf"));
    EXPECT_EQ(ada.get("/api/library")["refusedFiles"], QJsonArray());

    // The ü of Latin-1, which is not valid UTF-8, so the name is passed as bytes and not as a
    // QString. It stands apart from "cher.pdf" because the c would otherwise be read as part of
    // the hexadecimal escape.
    const std::string umlautOfOldSystems = "\xfc";
    std::filesystem::rename(inCatalog("Chemistry/cut.pdf").toStdString(),
                            inCatalog("Chemistry/B").toStdString() + umlautOfOldSystems + "cher.pdf");
    EXPECT_TRUE(ada.get("/api/library")["refusedFiles"][0]["reason"].toString().contains("name"));
}

TEST_F(Catalog, AFileThatIsSlowToOpenHoldsUpNoOther)
{
    writeLongPdf("slow.pdf", 16'000);
    service.addToCatalog(sample("tides.epub"), "mine.epub");
    // Long enough for the other file to be listed while this one is still being read.
    const auto usual = formats::Decoder::timeLimit.exchange(std::chrono::seconds(6));

    testing::internal::CaptureStderr();
    EXPECT_EQ(ownTitles().size(), 1);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), Not(testing::HasSubstr("slow.pdf")));
    // While a file is unread, an unknown id may turn out to be that file's, so the answer is
    // "later" and not "not found".
    EXPECT_THAT(ada.get("/api/titles/not-read-yet"), IsRefusal(503, "unavailable"));

    testing::internal::CaptureStderr();
    // The complaint has to be there when stop() returns, so the capture spans the whole call.
    service.stop();
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("too much time"));
    formats::Decoder::timeLimit = usual;
}

TEST_F(Catalog, AFileThatRanOutOfTimeIsTriedAgainButNotForEver)
{
    constexpr int megabytes = 32; // a short one may be read before a busy machine looks at the clock
    writeLongPdf("mine.pdf", megabytes);
    // With no time at all, each attempt at the file fails until the usual limit is back.
    const auto usual = formats::Decoder::timeLimit.exchange(0ms);
    EXPECT_FALSE(isComplete());
    formats::Decoder::timeLimit = usual;
    EXPECT_TRUE(waitUntil(isComplete));
    ASSERT_EQ(ownTitles().size(), 1);

    // Until it has been read, nobody gets what replaced it for what it was.
    writeLongPdf("mine.pdf", megabytes + 1);
    formats::Decoder::timeLimit = 0ms;
    EXPECT_THAT(ada.get("/api/titles/" + ownTitles()[0] + "/content"), IsRefusal(503, "unavailable"));

    writeLongPdf("slow.pdf", megabytes);
    // The limit is still zero here, so the library can only become complete if the service stops
    // trying at some point.
    EXPECT_TRUE(waitUntil(isComplete));
    formats::Decoder::timeLimit = usual;
    EXPECT_EQ(ownTitles().size(), 1);
}

TEST_F(Catalog, NoPathLeadsOutOfIt)
{
    const QString outside = inCatalog("../Catalog-secret.epub");
    QFile::copy(sample("tides.epub"), outside);
    // Links lead out without any ".." in the entry: one is the file itself, the other goes to the
    // parent folder. The cover and the release point at the service's own database.
    QFile::link(outside, inCatalog("link.epub"));
    QFile::link(inCatalog(".."), inCatalog("up"));
    writeCatalog(R"({"titles": [{"file": "../Catalog-secret.epub"}, {"file": "up/Catalog-secret.epub"},
                                {"id": "x", "title": "X", "kind": "Access Code", "cover": "../data/publisher.sqlite"}],
                     "release": {"version": "9.0", "file": "../data/publisher.sqlite"}})");
    EXPECT_THAT(ownTitles(), IsEmpty());
    for (const char* path : {"/api/titles/..%2FCatalog-secret.epub/content", "/covers/..",
                             "/covers/../../etc/passwd", "/updates/packages/publisher.sqlite"})
        EXPECT_EQ(ada.get(path).status, 404) << path;
}

TEST_F(Catalog, TheUpdateFeedNamesTheReleaseAndItsChecksum)
{
    // Without a release the feed still answers, with an empty address.
    EXPECT_EQ(stranger.get("/updates/feed.json")["url"], "");
    // The blank in the name has to be escaped in the feed's address, or the download below would
    // fail.
    service.addToCatalog(sample("tides.epub"), "pellora 9.deb");
    writeCatalog(R"({"release": {"version": "9.0.0", "file": "pellora 9.deb"}})");

    const HttpAnswer feed = stranger.get("/updates/feed.json");
    EXPECT_EQ(feed["version"], "9.0.0");
    EXPECT_EQ(sha256(stranger.get(feed["url"].toString()).body), feed["sha256"].toString());
}

} // namespace
