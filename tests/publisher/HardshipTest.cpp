#include "fixtures/EpubBuilder.h"
#include "platform/sqlite/Database.h"
#include "publisher/ServiceTest.h"

#include <QDir>
#include <QRandomGenerator>
#include <QTcpSocket>

#include <unistd.h>

using namespace std::chrono_literals;

namespace {

class Hardship : public ServiceTest
{
protected:
    std::unique_ptr<QTcpSocket> connectAndSend(const QByteArray& bytes) const
    {
        auto socket = std::make_unique<QTcpSocket>();
        socket->connectToHost(service.url().host(), service.url().port());
        socket->waitForConnected();
        socket->write(bytes);
        socket->flush();
        return socket;
    }

    static bool isDropped(QTcpSocket& socket)
    {
        return socket.state() == QTcpSocket::UnconnectedState || socket.waitForDisconnected(20'000);
    }
};

TEST_F(Hardship, SlowSendersHoldUpNobodyAndEndlessHeadsAreDropped)
{
    service.stop();
    service.options.requestDeadline = 1h;
    service.start();
    std::vector<std::unique_ptr<QTcpSocket>> slow;
    for (int i = 0; i < 300; ++i)
        slow.push_back(
            connectAndSend(i % 2 ? "GET /api/sta" : "POST /sign-in HTTP/1.1\r\nContent-Length: 9\r\n\r\n"));

    EXPECT_EQ(ada.get("/api/account").status, 200);
    EXPECT_TRUE(isDropped(*slow.front())) << "to make room";
    EXPECT_TRUE(isDropped(*connectAndSend("GET /" + QByteArray(40'000, 'a'))));
    EXPECT_TRUE(isDropped(*connectAndSend("GET / HTTP/1.1\r\n" + QByteArray("A: b\r\n").repeated(8'000))));

    service.stop();
    service.options.requestDeadline = 50ms;
    service.start();
    EXPECT_TRUE(isDropped(*connectAndSend("GET /api/sta")));
}

TEST_F(Hardship, DownloadsThatNobodyReadsHoldUpNobody)
{
    QByteArray pictures(8 << 20, 0);
    QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(pictures.data()), pictures.size() / 4);
    EpubBuilder("Atlas")
        .chapter("Maps", {})
        .resource("maps.png", pictures)
        .write(service.catalogFolder() + "/atlas.epub");
    writeCatalog(R"({"titles": [{"file": "atlas.epub", "id": "atlas"}]})");
    ASSERT_THAT(libraryOf(ada), testing::Contains("atlas"));

    const QString request =
        "GET /api/titles/atlas/content HTTP/1.1\r\nHost: %1\r\nAuthorization: Bearer %2\r\n\r\n";
    std::vector<std::unique_ptr<QTcpSocket>> unread;
    for (int i = 0; i < 100; ++i)
        unread.push_back(connectAndSend(request.arg(service.url().authority(), ada.token).toLatin1()));
    EXPECT_TRUE(unread.back()->waitForReadyRead());
    EXPECT_EQ(ada.get("/api/account").status, 200);
}

TEST_F(Hardship, AServiceOfOneUserAnswersNobodyElse)
{
    service.stop();
    service.options.onlyForUser = getuid();
    service.start();
    EXPECT_EQ(ada.get("/api/status").status, 200);

    service.stop();
    service.options.onlyForUser = getuid() + 1;
    service.start();
    EXPECT_EQ(ada.get("/api/status").status, 0);
}

TEST_F(Hardship, AccountsAndSignInsOutliveDamageElsewhereInTheDatabase)
{
    service.stop();
    const QDir folder(service.options.dataFolder);
    QFile file(folder.filePath("publisher.sqlite"));
    ASSERT_TRUE(file.open(QFile::ReadWrite) && file.seek(7 * 4096)); // the spent tickets
    file.write(QByteArray(16, 'x'));
    file.close();
    service.start();

    EXPECT_EQ(ada.get("/api/account")["email"], "ada@example.org");
    EXPECT_EQ(folder.entryList({"publisher.sqlite.damaged-*"}).size(), 1);
}

TEST_F(Hardship, TheOneStudentOfAServiceGetsADamagedAccountBack)
{
    const QString guid = ada.get("/api/account")["guid"].toString();
    service.stop();
    const QString path = service.options.dataFolder + "/publisher.sqlite";
    const qint64 page =
        *sqlite::Database(path).value<qint64>("SELECT rootpage FROM sqlite_schema WHERE name = 'accounts'");
    QFile file(path);
    ASSERT_TRUE(file.open(QFile::ReadWrite) && file.seek((page - 1) * 4096));
    file.write(QByteArray(4096, 0));
    file.close();
    QString told;
    service.options.reportDamage = [&](const QString& message) { told = message; };
    service.start();

    EXPECT_EQ(ada.get("/api/account")["guid"], guid) << "still signed in";
    EXPECT_TRUE(told.contains("Your password was lost"));
    EXPECT_EQ(stranger.postForm("/sign-in", {{"email", "ada@example.org"}, {"password", "lost"}}).status,
              403);
    EXPECT_EQ(newAccount("ada@example.org").get("/api/account")["guid"], guid);
}

} // namespace
