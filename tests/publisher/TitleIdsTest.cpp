/*
 * Checks that a title keeps its id, and so its readers, while its file is renamed, copied,
 * replaced or given an entry in the catalogue. Each test changes files or the catalogue and then
 * asks for Ada's library; in some of them it also matters when somebody looked, so the clock is
 * moved between requests. An id may pass to a new file once the old one is gone, but where two new
 * files could take it over, neither does.
 */
#include "publisher/ServiceTest.h"

#include "fixtures/EpubBuilder.h"
#include "fixtures/PdfBuilder.h"

#include <QDir>

using testing::Contains;
using testing::Not;
using testing::UnorderedElementsAre;

namespace {

/// A title without an entry in the catalogue, in which Ada has notes.
class TitleIds : public ServiceTest
{
protected:
    TitleIds()
    {
        leaveOutSamples();
        add("Biology", "biology.epub");
        id = idOf("Biology");
        ada.get("/api/titles/" + id + "/content");
    }

    QString inCatalog(const QString& name) const { return service.catalogFolder() + '/' + name; }

    void add(const QString& title, const QString& file,
             const QString& identifier = "urn:isbn:9780000000019") const
    {
        EpubBuilder(title)
            .identifier(identifier)
            .chapter("One", "<p>" + title + "</p>")
            .write(inCatalog(file));
    }

    // Gives every id offered under this title, parted by spaces: "" if there is none, "a b" if
    // there are two. Comparing with a single id therefore also checks that there is no second one.
    QString idOf(const QString& title) const
    {
        QStringList ids;
        for (const QJsonValue entry : ada.get("/api/library")["titles"].toArray()) {
            if (entry["title"] == title)
                ids << entry["id"].toString();
        }
        return ids.join(' ');
    }

    QString id;
};

TEST_F(TitleIds, AnIdThatTheCatalogueGivesLaterIsOneMoreNameForTheTitle)
{
    writeCatalog(R"({"titles": [{"file": "biology.epub", "id": "biology", "access": "code"}],
                     "codes": [{"code": "BIO", "titles": ["biology"]}]})");
    const QJsonValue title = ada.post("/api/codes/redeem", {{"code", "BIO"}})["titles"][0];
    // The id from before the entry stays the real one; the catalogue's id only becomes its alias.
    EXPECT_EQ(title["id"], id);
    EXPECT_EQ(title["alias"], "biology");
    EXPECT_THAT(stranger.get("/books/biology"), IsPageWith(200, ("pellora://books/" + id).toUtf8()));

    // A new file under the known name, and no name any more, are still the same title.
    add("Biology, 2nd Edition", "second.epub", "urn:isbn:9780000000026");
    writeCatalog(R"({"titles": [{"file": "second.epub", "id": "biology"}]})");
    EXPECT_EQ(idOf("Biology, 2nd Edition"), id);
    // The name has moved to the second file and taken the id with it, so the old file, still there
    // but without an entry, needs another.
    EXPECT_NE(idOf("Biology"), id);
    QFile::remove(inCatalog("biology.epub"));
    writeCatalog("{}");
    EXPECT_EQ(idOf("Biology, 2nd Edition"), id);
}

TEST_F(TitleIds, EntriesWithTheSameFileAreTitlesOfTheirOwn)
{
    writeCatalog(R"({"titles": [{"file": "biology.epub"}, {"file": "biology.epub", "id": "again"}]})");
    EXPECT_THAT(idOf("Biology").split(' '), UnorderedElementsAre(id, "again"));
    // Turning the entries round changes nothing: the one without an id keeps the title's own id.
    writeCatalog(R"({"titles": [{"file": "biology.epub", "id": "again"}, {"file": "biology.epub"}]})");
    EXPECT_THAT(idOf("Biology").split(' '), UnorderedElementsAre(id, "again"));
}

TEST_F(TitleIds, ANewEditionTakesThePlaceOfAnOldFileThatIsGone)
{
    add("Biology, 2nd Edition", "second.epub");
    EXPECT_NE(idOf("Biology, 2nd Edition"), id);
    QFile::remove(inCatalog("biology.epub"));
    EXPECT_EQ(idOf("Biology, 2nd Edition"), id);

    QFile::remove(inCatalog("second.epub"));
    add("Biology, 3rd Edition", "third.epub");
    EXPECT_EQ(idOf("Biology, 3rd Edition"), id);

    // One that students have had beside it is a title of its own, and so is one of many with the same
    // identifier.
    add("Biology, 4th Edition", "fourth.epub");
    const QString fourth = idOf("Biology, 4th Edition");
    // Ada opens the fourth edition while the third is still there, so it has a reader under its
    // own id and does not take over the third's.
    ada.get("/api/titles/" + fourth + "/content");
    QFile::remove(inCatalog("third.epub"));
    EXPECT_EQ(idOf("Biology, 4th Edition"), fourth);
    add("Handout 1", "1.epub");
    add("Handout 2", "2.epub");
    QFile::remove(inCatalog("fourth.epub"));
    // Both handouts could follow the fourth edition, and the identifier they share cannot tell
    // which, so neither gets its id. The inner parentheses keep the commas in the braces from
    // splitting the macro's argument.
    EXPECT_THAT((QStringList{idOf("Handout 1"), idOf("Handout 2")}), Not(Contains(fourth)));
}

/// Many programs make up an identifier at each export.
class Exports : public TitleIds
{
protected:
    // The identifier is made from the file's name and differs with each export, which leaves the
    // title as the link between them.
    void exportAs(const QString& file) const { add("Biology", file, "urn:uuid:" + file); }
    void remove(const QString& file) const { EXPECT_TRUE(QFile::remove(inCatalog(file))); }
};

TEST_F(Exports, ABookThatIsExportedAgainUnderAnotherNameIsTheSameTitle)
{
    service.advanceClock(std::chrono::minutes(1));
    exportAs("v2.epub");
    const QStringList both = idOf("Biology").split(' ');
    ASSERT_THAT(both, UnorderedElementsAre(id, Not(id)));
    // A bool serves as the index: if the first is id, true picks number 1, the other; otherwise
    // false picks number 0.
    const QString early = "/api/titles/" + both[both[0] == id];
    ada.get(early + "/content");
    service.advanceClock(std::chrono::minutes(20)); // in which nobody looks
    remove("biology.epub");
    EXPECT_EQ(idOf("Biology"), id);
    // No look found both files at the end of those twenty minutes, so they still count as one
    // book. The early id goes on answering and points to the one now offered.
    EXPECT_EQ(ada.get(early)["offeredAs"], id);

    remove("v2.epub");
    EXPECT_EQ(idOf("Biology"), "");
    service.advanceClock(std::chrono::minutes(9));
    exportAs("v3.epub");
    EXPECT_EQ(idOf("Biology"), id);
}

TEST_F(Exports, ABookThatMayBeAnotherOfTheSameNameIsATitleOfItsOwn)
{
    exportAs("volume 2.epub");
    idOf("Biology");
    // Two looks ten minutes apart find both files, which makes them two books, so the second does
    // not take over the first's id.
    service.advanceClock(std::chrono::minutes(10));
    EXPECT_THAT(idOf("Biology").split(' '), UnorderedElementsAre(id, Not(id)));
    remove("biology.epub");
    const QString second = idOf("Biology");
    EXPECT_NE(second, id);

    // The first is withdrawn by now, and so in nobody's way.
    service.advanceClock(std::chrono::minutes(10));
    remove("volume 2.epub");
    exportAs("volume 2b.epub");
    EXPECT_EQ(idOf("Biology"), second);

    remove("volume 2b.epub");
    exportAs("volume 3.epub");
    // Two new files stand against one that is gone, so neither may take over its id.
    exportAs("volume 4.epub");
    EXPECT_THAT(idOf("Biology").split(' '), UnorderedElementsAre(Not(second), Not(second)));
}

TEST_F(Exports, APdfIsKnownByATitleOfItsOwnButNotByItsFileName)
{
    for (const char* title : {"Waves", ""}) {
        PdfBuilder(title).page("1", "Water").write(inCatalog("Physics/1.pdf"));
        const QStringList ids = libraryOf(ada);
        remove("Physics/1.pdf");
        PdfBuilder(title).page("1", "Wind").write(inCatalog("Chemistry/1.pdf"));
        // With the title "Waves" the library stays the same though folder and words differ;
        // without a title only the name 1.pdf is left, which is not enough.
        EXPECT_EQ(libraryOf(ada) == ids, *title != 0) << title;
        remove("Chemistry/1.pdf");
    }
}

TEST_F(TitleIds, AFileThatIsCopiedAndThenDeletedWhereItWasIsTheSameTitle)
{
    const QString old = PdfBuilder::textbook().write(inCatalog("notes.pdf"));
    const QStringList ids = libraryOf(ada);
    ASSERT_EQ(ids.size(), 2);
    ASSERT_TRUE(QDir(service.catalogFolder()).mkdir("Chemistry"));
    ASSERT_TRUE(QFile::copy(old, inCatalog("Chemistry/notes.pdf")));
    // Two files with the same bytes are one title, which outlives the file that was copied.
    EXPECT_EQ(libraryOf(ada), ids);
    for (const QString& title : ids)
        EXPECT_EQ(ada.get("/api/titles/" + title + "/content").status, 200);
    QFile::remove(old);
    EXPECT_EQ(libraryOf(ada), ids);

    PdfBuilder().page("1", "Physics").write(old);
    EXPECT_EQ(libraryOf(ada).size(), 3);
    QFile::remove(old);
    EXPECT_EQ(libraryOf(ada), ids);
}

TEST_F(TitleIds, FilesThatPassOnTheirNamesStayTheSameTitles)
{
    add("Waves", "1.epub", "urn:waves");
    add("Tides", "2.epub", "urn:tides");
    const QStringList ids{idOf("Waves"), idOf("Tides")};
    const auto rename = [this](const QString& from, const QString& to) {
        EXPECT_TRUE(QFile::rename(inCatalog(from), inCatalog(to)));
    };
    rename("2.epub", "3.epub");
    rename("1.epub", "2.epub");
    add("Water", "1.epub", "urn:water");
    // Now Water is 1.epub, Waves 2.epub and Tides 3.epub: two old names hold other books, yet the
    // ids follow the books.
    EXPECT_EQ((QStringList{idOf("Waves"), idOf("Tides")}), ids);
    EXPECT_THAT(ids, Not(Contains(idOf("Water"))));

    rename("2.epub", "other.epub");
    rename("3.epub", "2.epub");
    rename("other.epub", "3.epub");
    EXPECT_EQ((QStringList{idOf("Waves"), idOf("Tides")}), ids);

    QFile::remove(inCatalog("3.epub"));
    // Waves was just deleted as 3.epub; Tides takes that name, and Water takes 2.epub from Tides.
    rename("2.epub", "3.epub");
    rename("1.epub", "2.epub");
    EXPECT_EQ(idOf("Tides"), ids[1]);
}

TEST_F(TitleIds, AnEditionThatWasOfferedBeforeItsEntryWasReadyKeepsItsReaders)
{
    writeCatalog(R"({"titles": [{"file": "biology.epub", "id": "biology"}]})");
    add("Biology, 2nd Edition", "second.epub", "urn:isbn:9780000000026");
    const QString early = idOf("Biology, 2nd Edition");
    const QString path = "/api/titles/" + early;
    ada.get(path + "/content");

    writeCatalog(R"({"titles": [{"file": "second.epub", "id": "biology"}]})");
    // The second round checks that this lasts beyond an hour and a restart.
    for (int look = 0; look < 2; ++look) {
        EXPECT_EQ(idOf("Biology, 2nd Edition"), id);
        EXPECT_EQ(ada.get(path)["offeredAs"], id);
        EXPECT_EQ(ada.get(path + "/content").status, 200);
        service.advanceClock(std::chrono::hours(1));
        service.stop();
        service.start();
    }
    writeCatalog(R"({"titles": [{"file": "biology.epub", "id": "biology"}]})");
    EXPECT_EQ(idOf("Biology, 2nd Edition"), early);
    EXPECT_EQ(idOf("Biology"), id);
}

TEST_F(TitleIds, ACopiedHomeHasTheSameTitles)
{
    add("Algebra", "another.epub", "urn:isbn:9780000000033");
    const QStringList ids = libraryOf(ada);
    service.stop();
    const QDir home = QFileInfo(service.catalogFolder()).dir();
    ASSERT_TRUE(home.mkdir("new") && QFile::rename(home.filePath("data"), home.filePath("new/data"))
                && QFile::rename(home.filePath("Catalog"), home.filePath("new/Catalog")));
    service.options.dataFolder = home.filePath("new/data");
    service.options.catalogFolders = {home.filePath("new/Catalog")};
    // Another book is put in the place of biology.epub while the service is stopped. It still gets
    // the old id, although its title and the full path are new, because its place within the
    // catalogue folder is the same.
    EpubBuilder("Botany").chapter("One", "<p>Plants</p>").write(home.filePath("new/Catalog/biology.epub"));
    service.start();
    EXPECT_EQ(libraryOf(ada), ids);
    EXPECT_EQ(idOf("Botany"), id);
}

} // namespace
