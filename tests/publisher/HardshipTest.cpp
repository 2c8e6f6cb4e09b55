/*
 * Puts a running service under load, denial and damage, and checks that other clients still get
 * their answers and that stored rows survive. The load tests open many raw sockets through
 * `connectAndSend`, keep them in a vector so that the connections stay open, and then ask
 * something as `ada` or `stranger`. The damage tests write into `publisher.sqlite` while nothing
 * has it open, start the service or a `Store` on it, and look at what is left and what was
 * reported. Options are set between `stop()` and `start()`, so each change needs a restart.
 */
#include "fixtures/EpubBuilder.h"
#include "platform/sqlite/Database.h"
#include "publisher/ServiceTest.h"
#include "publisher/Store.h"

#include <QDir>
#include <QElapsedTimer>
#include <QRandomGenerator>
#include <QTcpSocket>
#include <QUrlQuery>

#include <seccomp.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

/// On a thread of its own. The threads that `work` starts are refused too.
void whereTheKernelTellsNoOwners(const std::function<void()>& work)
{
    // A loaded filter cannot be taken off again, so it must end with a thread made for it. The
    // join keeps everything captured by reference alive and lets the caller go on only when `work`
    // is done.
    std::thread([&] {
        // Releasing the context frees only this description of the filter. What has been loaded
        // stays in force in the kernel.
        const std::unique_ptr<void, decltype(&seccomp_release)> filter(seccomp_init(SCMP_ACT_ALLOW),
                                                                       seccomp_release);
        // Refuses `socket()` with EPERM only if its first argument is AF_NETLINK. TCP sockets
        // still open, so a service can be started and asked inside `work`.
        seccomp_rule_add(filter.get(), SCMP_ACT_ERRNO(EPERM), SCMP_SYS(socket), 1,
                         SCMP_A0(SCMP_CMP_EQ, AF_NETLINK));
        // A failure here leaves only the lambda: `work` is skipped, and the test is marked as
        // failed.
        ASSERT_EQ(seccomp_load(filter.get()), 0);
        work();
    }).join();
}

class Hardship : public ServiceTest
{
protected:
    // Returns without waiting for an answer. The caller owns the socket, and destroying it closes
    // the connection, so whoever wants the service to stay busy has to keep it.
    std::unique_ptr<QTcpSocket> connectAndSend(const QByteArray& bytes) const
    {
        auto socket = std::make_unique<QTcpSocket>();
        socket->connectToHost(service.url().host(), service.url().port());
        socket->waitForConnected();
        socket->write(bytes);
        // Sends what the system takes at once. The rest of a large request stays in the buffer
        // until a later wait on the socket, since no event loop runs here.
        socket->flush();
        return socket;
    }

    QByteArray signUp(int student) const
    {
        const QByteArray form = QString("email=student%1@example.org&password=%2&firstName=Bo&lastName=%1")
                                    .arg(student)
                                    .arg(TestPublisher::password)
                                    .replace(' ', '+')
                                    .toLatin1();
        // The length is taken from the encoded form. Were it larger than the body, the service
        // would go on waiting for the rest.
        return "POST /register HTTP/1.1\r\nHost: " + service.url().authority().toLatin1()
               + "\r\nContent-Type: application/x-www-form-urlencoded\r\nContent-Length: "
               + QByteArray::number(form.size()) + "\r\n\r\n" + form;
    }

    /// Loses the accounts, but for their GUIDs and addresses.
    void damageAccounts()
    {
        // The service stays stopped afterwards, so that callers can set options before they start
        // it on the damaged file.
        service.stop();
        QFile file(service.options.dataFolder + "/publisher.sqlite");
        // Finds the first page of each entry with these two names. Indexes are entries of their
        // own with their own pages, so what they hold remains. The temporary connection is closed
        // before the file is overwritten.
        const auto pages = sqlite::Database(file.fileName())
                               .column<qint64>("SELECT rootpage FROM sqlite_schema "
                                               "WHERE name IN ('accounts', 'accounts_copy')");
        ASSERT_TRUE(file.open(QFile::ReadWrite));
        for (const qint64 page : pages) {
            // SQLite counts pages from 1, so page 5 starts at byte 4 * 4096 = 16384.
            file.seek((page - 1) * 4096);
            file.write(QByteArray(4096, 0));
        }
    }

    // A snapshot: with a timeout of 0 it counts the connections that have something to read now
    // and waits for none of them.
    static qsizetype numberAnswered(const std::vector<std::unique_ptr<QTcpSocket>>& visitors)
    {
        return std::ranges::count_if(visitors,
                                     [](const auto& visitor) { return visitor->waitForReadyRead(0); });
    }

    // The state is looked at first because `waitForDisconnected` returns false on a socket that is
    // already closed. Otherwise the service gets 20 seconds to hang up.
    static bool isDropped(QTcpSocket& socket)
    {
        return socket.state() == QTcpSocket::UnconnectedState || socket.waitForDisconnected(20'000);
    }
};

TEST_F(Hardship, SlowSendersHoldUpNobodyAndEndlessHeadsAreDropped)
{
    service.stop();
    // With an hour to spare, the drops below cannot come from the deadline, only from a lack of
    // room or the size of the head.
    service.options.requestDeadline = 1h;
    service.start();
    std::vector<std::unique_ptr<QTcpSocket>> slow;
    // Even numbers send a whole head whose 9 bytes of body never come, odd ones stop in the middle
    // of the request line. The first, and so the oldest, is a POST.
    for (int i = 0; i < 300; ++i)
        slow.push_back(
            connectAndSend(i % 2 ? "GET /api/sta" : "POST /sign-in HTTP/1.1\r\nContent-Length: 9\r\n\r\n"));

    EXPECT_EQ(ada.get("/api/account").status, 200);
    EXPECT_TRUE(isDropped(*slow.front())) << "to make room";
    // Neither head ever ends: this one is a single line of 40,005 bytes, the next has 8,000
    // headers of 6 bytes, 48,000 in all.
    EXPECT_TRUE(isDropped(*connectAndSend("GET /" + QByteArray(40'000, 'a'))));
    EXPECT_TRUE(isDropped(*connectAndSend("GET / HTTP/1.1\r\n" + QByteArray("A: b\r\n").repeated(8'000))));

    service.stop();
    // Now there is plenty of room, so a lone unfinished request can only be dropped for its
    // lateness.
    service.options.requestDeadline = 50ms;
    service.start();
    EXPECT_TRUE(isDropped(*connectAndSend("GET /api/sta")));
}

TEST_F(Hardship, NobodyWaitsForAHugeFormToBeParsed)
{
    const QByteArray fields(2'000'000, '&');
    const QByteArray form =
        "POST /sign-in HTTP/1.1\r\nHost: example.org\r\nContent-Type: application/x-www-form-urlencoded\r\n"
        "Content-Length: 2000000\r\n\r\n"
        + fields;
    QElapsedTimer timer;
    timer.start();
    // Times the parsing of one such form on this machine, so that the limit at the end grows and
    // shrinks with its speed.
    EXPECT_FALSE(QUrlQuery(fields).queryItems().isEmpty());
    const qint64 parsing = timer.restart();

    std::vector<std::unique_ptr<QTcpSocket>> strangers;
    for (int i = 0; i < 15; ++i) {
        strangers.push_back(connectAndSend(form));
        // Loops until nothing is left to write. Without it much of the 2 MB would wait in this
        // process and the service would never have the whole form.
        while (strangers.back()->waitForBytesWritten()) {
        }
    }
    EXPECT_TRUE(strangers.back()->waitForReadyRead());
    EXPECT_EQ(ada.get("/api/account").status, 200);
    // If parsing takes 40 ms, 200 ms are allowed, while 15 such forms parsed one after another
    // would take about 600 ms.
    EXPECT_LT(timer.elapsed(), 5 * parsing);
}

TEST_F(Hardship, AClassThatSignsUpAtOnceHoldsUpNobodyElse)
{
    service.stop();
    // Hashing at its full cost keeps the sign-ups busy long enough for Ada's request to fall among
    // them.
    service.options.cheapPasswordHashing = false;
    service.start();
    std::vector<std::unique_ptr<QTcpSocket>> students;
    for (int i = 0; i < 100; ++i)
        students.push_back(connectAndSend(signUp(i)));
    EXPECT_EQ(ada.get("/api/account").status, 200);
    // Had she waited behind the class, nearly all 100 would have been answered by now.
    EXPECT_LT(numberAnswered(students), 20);

    // Taking the last socket out first keeps its connection open while `clear()` hangs up on the
    // other students. It must still get its turn, and number 98, just before it, must have been
    // passed over without getting an account.
    const auto last = std::move(students.back());
    students.clear();
    ASSERT_TRUE(last->waitForReadyRead(60'000));
    EXPECT_TRUE(last->readAll().startsWith("HTTP/1.1 303"));
    EXPECT_THROW(service.signIn("student98@example.org"), std::runtime_error) << "who left before their turn";
}

TEST_F(Hardship, AWholeYearGetsInAndBeyondThatTheFormAsksForPatience)
{
    std::vector<std::unique_ptr<QTcpSocket>> students;
    for (int i = 0; i < 400; ++i)
        students.push_back(connectAndSend(signUp(i)));
    for (const auto& student : students)
        EXPECT_TRUE(student->waitForReadyRead(60'000) && student->readAll().startsWith("HTTP/1.1 303"));

    students.clear();
    service.stop();
    // With 2 seconds of latency the next sign-ups are still unfinished when the stranger's form
    // arrives, so they pile up.
    service.options.latency = 2s;
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    // Only the soft limit changes, for the whole process and before the service starts. The hard
    // limit keeps the value just read, so the soft one may be raised again up to it.
    files.rlim_cur = 1024; // as usual
    setrlimit(RLIMIT_NOFILE, &files);
    service.start();
    for (int i = 0; i < 520; ++i)
        students.push_back(connectAndSend(signUp(i)));
    // The refusal is the form itself with the first name still filled in, so nothing has to be
    // typed again.
    EXPECT_THAT(stranger.postForm("/register", {{"firstName", "Grace"}}), IsPageWith(429, "value=\"Grace\""));
}

TEST_F(Hardship, OneComputerThatFloodsTheSignInKeepsNobodyElseOut)
{
    service.stop();
    // All connections come from this machine, so the clients differ only in the `X-Forwarded-For`
    // header that a proxy in front of the public address would add.
    service.options.publicUrl = QUrl("https://books.example.org");
    service.options.latency = 2s;
    service.start();
    std::vector<std::unique_ptr<QTcpSocket>> flood;
    for (int i = 0; i < 520; ++i)
        flood.push_back(
            connectAndSend(signUp(i).replace("\r\nHost", "\r\nX-Forwarded-For: 10.0.0.7\r\nHost")));
    stranger.headers["X-Forwarded-For"] = "10.0.0.8";
    EXPECT_EQ(
        stranger.postForm("/sign-in", {{"email", "ada@example.org"}, {"password", TestPublisher::password}})
            .status,
        303);
    // The sign-in got through while most of the 520 were still waiting, so it did not queue behind
    // them.
    EXPECT_LT(numberAnswered(flood), 100);
}

TEST_F(Hardship, ASignInThatHasLongWaitedIsSentAgainBeforeAProxyGivesUp)
{
    service.stop();
    service.options.latency = 1s;
    // Patience is a tenth of the latency, so the last of ten sign-ups outwaits it. A 307 makes the
    // browser repeat the POST with its body, so the form survives the redirect to the same
    // address.
    service.options.signInPatience = 100ms;
    service.start();
    std::vector<std::unique_ptr<QTcpSocket>> students;
    for (int i = 0; i < 10; ++i)
        students.push_back(connectAndSend(signUp(i)));
    ASSERT_TRUE(students.back()->waitForReadyRead());
    EXPECT_THAT(students.back()->readAll().toStdString(),
                testing::AllOf(testing::StartsWith("HTTP/1.1 307"),
                               testing::HasSubstr("Location: " + service.url().toString().toStdString()
                                                  + "/register\r\n")));
}

TEST_F(Hardship, CoversThatTakeAWhileHoldUpNobodyElse)
{
    service.stop();
    service.options.latency = 1s;
    service.start();
    const QByteArray request =
        "GET //covers/tides HTTP/1.1\r\nHost: " + service.url().authority().toLatin1() + "\r\n\r\n";
    std::vector<std::unique_ptr<QTcpSocket>> libraries;
    for (int i = 0; i < 200; ++i)
        libraries.push_back(connectAndSend(request));
    EXPECT_EQ(ada.get("/api/account").status, 200);
    // At least half of the 200 covers are still outstanding when Ada has her answer.
    EXPECT_LT(numberAnswered(libraries), 100);
}

TEST_F(Hardship, DownloadsThatNobodyReadsHoldUpNobody)
{
    // Random bytes hardly compress, so the book stays near 8 MiB. The fixed seed makes the same
    // file on each run.
    QByteArray pictures(8 << 20, 0);
    QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(pictures.data()), pictures.size() / 4);
    EpubBuilder("Atlas")
        .chapter("Maps", {})
        .resource("maps.png", pictures)
        .write(service.catalogFolder() + "/atlas.epub");
    writeCatalog(R"({"titles": [{"file": "atlas.epub", "id": "atlas"}]})");
    // Without the title the requests below would get short refusals, and no download would be left
    // unread.
    ASSERT_THAT(libraryOf(ada), testing::Contains("atlas"));

    const QString request =
        "GET /api/titles/atlas/content HTTP/1.1\r\nHost: %1\r\nAuthorization: Bearer %2\r\n\r\n";
    std::vector<std::unique_ptr<QTcpSocket>> unread;
    for (int i = 0; i < 100; ++i)
        unread.push_back(connectAndSend(request.arg(service.url().authority(), ada.token).toLatin1()));
    // Shows that even the last download has begun. Its bytes, like those of the other 99, are left
    // unread while Ada asks.
    EXPECT_TRUE(unread.back()->waitForReadyRead());
    EXPECT_EQ(ada.get("/api/account").status, 200);
}

TEST_F(Hardship, AServiceOfOneUserAnswersNobodyElse)
{
    // Starts the service anew for the given user. A status of 0 is what the client reports here
    // when it gets no HTTP answer.
    const auto statusFor = [&](uid_t user) {
        service.stop();
        service.options.onlyForUser = user;
        service.start();
        return ada.get("/api/status").status;
    };
    const auto checkBoth = [&] {
        EXPECT_EQ(statusFor(getuid()), 200);
        EXPECT_EQ(statusFor(getuid() + 1), 0);
    };
    checkBoth();
    // The service is restarted inside the filtered thread, so its own threads are refused netlink
    // too, and both results must stay the same.
    whereTheKernelTellsNoOwners(checkBoth);
}

TEST_F(Hardship, AccountsAndSignInsOutliveDamageElsewhereInTheDatabase)
{
    service.stop();
    const QDir folder(service.options.dataFolder);
    QFile file(folder.filePath("publisher.sqlite"));
    // Byte 28672 begins page 8. A b-tree page starts with a byte that tells its kind, and 'x' is
    // none of them. Which table lies there depends on the order in which the tables are created.
    ASSERT_TRUE(file.open(QFile::ReadWrite) && file.seek(7 * 4096)); // the spent tickets
    file.write(QByteArray(16, 'x'));
    file.close();
    service.start();

    // Her token is from before the damage, so both the account and the session have survived. One
    // damaged copy of the file is kept beside the new one.
    EXPECT_EQ(ada.get("/api/account")["email"], "ada@example.org");
    EXPECT_EQ(folder.entryList({"publisher.sqlite.damaged-*"}).size(), 1);
}

struct StoredRows
{
    sqlite::Sql query;
    const char* lossIsToldAs = nullptr; ///< Without it, none may be lost.
};

// Each query joins a row into one string, so a changed column counts as a lost row. NULL would
// turn the whole string into NULL, hence the `ifnull`, and blobs are compared as hex.
constexpr StoredRows storedRows[] = {
    {"SELECT hex(secret) FROM signing_key"},
    {"SELECT guid || email || first_name || last_name || hex(password_hash) || accepted_terms FROM accounts"},
    {"SELECT account || title || source || ifnull(ends, '') FROM licences"},
    {"SELECT code || account FROM redemptions"},
    {"SELECT follower || followed FROM follows"},
    {"SELECT id || path FROM files"},
    {"SELECT id || ifnull(alias, '') || folder FROM titles"},
    {"SELECT file || title FROM titles_of_files"},
    {"SELECT account || guid || label || highlights FROM public_highlighters", "highlighters"},
    {"SELECT account || title || question_set || choices FROM practice_attempts", "practice questions"},
    {"SELECT id || account FROM sessions", "log in again"},
};

/// A class of 60, whose titles got their ids later.
constexpr sqlite::Sql aClass = R"(
    WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 60)
        INSERT INTO accounts SELECT 'student ' || n, n || '@example.org', 'Ada', n, zeroblob(90), 1 FROM numbers;
    INSERT INTO sessions SELECT 'a long name for the sign-in of ' || guid, guid, 0 FROM accounts;
    INSERT INTO licences SELECT guid, 'a title with quite a long id', 1, rowid FROM accounts;
    INSERT INTO redemptions SELECT 'a long code that all have used', guid FROM accounts;
    INSERT INTO follows SELECT guid, 'student 1' FROM accounts WHERE guid <> 'student 1';
    INSERT INTO public_highlighters
        SELECT NULL, guid, 'exam', 'Exam', 5, printf('%.*c', iif(rowid = 9, 9000, 50), 'h') FROM accounts;
    INSERT INTO practice_attempts SELECT guid, 'a title with quite a long id', 'leaf', '', '[[1]]' FROM accounts;
    INSERT INTO files SELECT 'file ' || guid, 'Shelf/' || guid, 1, 1, 'digest of ' || guid, '', '', 1 FROM accounts;
    INSERT INTO titles SELECT 'file ' || guid, 'given later to ' || guid, '../Catalog', NULL, NULL, NULL FROM accounts;
    INSERT INTO titles_of_files SELECT 'new edition of ' || guid, 'file ' || guid FROM accounts;
)";

TEST_F(Hardship, OneDamagedPageOfTheDatabaseCostsNoMoreThanItsRowsWhicheverItIs)
{
    constexpr int pageSize = 4096;
    constexpr int mostOnAPage = 80;
    service.stop();
    QFile file(service.options.dataFolder + "/publisher.sqlite");
    // One highlighter holds 9000 characters, more than a page, so overflow pages are among those
    // damaged below. The connection closes with the statement, before the file is read.
    sqlite::Database(file.fileName()).executeScript(aClass);
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    const QByteArray sound = file.readAll();
    file.close();

    QString told;
    service.options.reportDamage = [&](const QString& message) { told = message; };
    // Opens the store as a start of the service would and closes it on return, since the file is
    // overwritten next. Sets make the order of the rows irrelevant. The lists follow the order of
    // `storedRows`, which the comparison relies on.
    const auto readRows = [&] {
        publisher::Store store(service.options);
        QList<QSet<QString>> tables;
        for (const StoredRows& rows : storedRows) {
            const QStringList found = store.transaction(
                [&](sqlite::Database& database) { return database.column<QString>(rows.query); });
            tables.append(QSet(found.begin(), found.end()));
        }
        return tables;
    };
    const auto before = readRows();
    // A sound database must be reported as nothing, or the reports below would prove nothing.
    ASSERT_EQ(told, "");

    QByteArray noise(pageSize, 0);
    QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(noise.data()), pageSize / 4);
    for (qsizetype at = 0; at < sound.size(); at += pageSize) {
        // A page of zeros and a page of noise are tried in turn at each place, including the first
        // page with the file header and the schema.
        for (const QByteArray& damage : {QByteArray(pageSize, 0), noise}) {
            ASSERT_TRUE(file.open(QFile::WriteOnly));
            // Starts from the sound bytes each time, so exactly one page is bad and repairs of the
            // last round are gone.
            file.write(QByteArray(sound).replace(at, pageSize, damage));
            file.close();
            told.clear();
            const auto after = readRows();
            for (size_t i = 0; i < std::size(storedRows); ++i) {
                const auto& [query, lossIsToldAs] = storedRows[i];
                // Counts rows that are missing or altered: {a, b, c} before and {a, x} after makes
                // 2.
                const qsizetype lost = (before[i] - after[i]).size();
                // A table without a phrase may lose nothing. The page printed here counts from 0,
                // one less than SQLite's own number.
                EXPECT_LE(lost, lossIsToldAs ? mostOnAPage : 0) << at / pageSize << ' ' << query.text;
                // The report has to name the kind of loss only if there was one, as a page may
                // hold none of these rows.
                EXPECT_TRUE(lost == 0 || told.contains(lossIsToldAs)) << told.toStdString();
            }
        }
    }
}

TEST_F(Hardship, TheOneStudentOfAServiceGetsADamagedAccountBack)
{
    const QString guid = ada.get("/api/account")["guid"].toString();
    damageAccounts();
    QString told;
    // Set before the start, because the damage is found and told while the service starts.
    service.options.reportDamage = [&](const QString& message) { told = message; };
    service.start();

    EXPECT_EQ(ada.get("/api/account")["guid"], guid) << "still signed in";
    EXPECT_TRUE(told.contains("Your password was lost"));
    EXPECT_THAT(stranger.get("/sign-in"), IsPageWith(200, "create it again"));
    EXPECT_THAT(stranger.postForm("/sign-in", {{"email", "ada@example.org"}, {"password", "lost"}}),
                IsPageWith(403, "create it again"));
    // Signing up with the old address brings back the old GUID, not a new account beside it.
    EXPECT_EQ(newAccount("ada@example.org").get("/api/account")["guid"], guid);
    // The page drops the hint once the account is back, but a refused sign-in still gives it.
    EXPECT_THAT(stranger.get("/sign-in"), testing::Not(IsPageWith(200, "create it again")));
    EXPECT_THAT(stranger.postForm("/sign-in", {{"email", "bob@example.org"}, {"password", "guessed"}}),
                IsPageWith(403, "create it again"));
}

TEST_F(Hardship, WhoCreatesALostAccountOfASchoolFindsNothingOfItsOwner)
{
    const QJsonValue guid = ada.get("/api/account")["guid"];
    ada.post("/api/codes/redeem", {{"code", "LOGIC-ONCE-2026"}});
    // She must own something first, or the empty library of her successor would show nothing.
    ASSERT_THAT(libraryOf(ada), testing::Contains("logic-primer"));
    damageAccounts();
    service.start();

    const HttpClient successor = newAccount("ada@example.org");
    EXPECT_EQ(successor.get("/api/account")["guid"], guid) << "by which their own computer keeps their notes";
    EXPECT_THAT(libraryOf(successor), testing::Not(testing::Contains("logic-primer")));
    EXPECT_EQ(ada.get("/api/account").status, 401);
    service.stop();
    sqlite::Database database(service.options.dataFolder + "/publisher.sqlite");
    // Lists rows that refer to a missing row. None may be left over from the lost accounts.
    EXPECT_EQ(database.value<int>("SELECT count(*) FROM pragma_foreign_key_check"), 0);
}

TEST_F(Hardship, TheOneStudentOfAServiceIsToldThatItsDatabaseWasEmptied)
{
    service.stop();
    // SQLite takes a file of no bytes for a new, empty database and reports no error, so the loss
    // has to be noticed in another way.
    ASSERT_TRUE(QFile::resize(service.options.dataFolder + "/publisher.sqlite", 0));
    QString told;
    service.options.reportDamage = [&](const QString& message) { told = message; };
    service.start();

    EXPECT_THAT(stranger.get("/sign-in"), IsPageWith(200, "create it again"));
    EXPECT_TRUE(told.contains("create your account again"));
}

} // namespace
