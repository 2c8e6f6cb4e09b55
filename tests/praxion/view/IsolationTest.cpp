/*
 * Tests that a book's markup can neither open a network connection nor run a script that changes
 * the window around it. Each test listens on a free local port and writes that port into the
 * markup, so an attempt to connect shows up as a pending connection. One test loads bare HTML with
 * just the shared profile, the other clicks through a whole book in a reader.
 */
#include "praxion/support/TestEngine.h"
#include "praxion/view/SampleBooks.h"
#include "praxion/view/epub/BookScheme.h"
#include "praxion/view/support/TestEpubReader.h"

#include <QTcpServer>
#include <QWebEnginePage>
#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(Isolation, TheNetworkIsClosedEvenWithoutAPagesOwnGate)
{
    QTcpServer network;
    ASSERT_TRUE(network.listen(QHostAddress::LocalHost));
    // The page gets nothing but the shared profile, so a refusal seen here has to come from the
    // profile.
    QWebEnginePage page(BookScheme::shared().profile());
    bool hasLoaded = false;
    QObject::connect(&page, &QWebEnginePage::loadFinished, [&] { hasLoaded = true; });
    page.setHtml(QString("<img src='http://127.0.0.1:%1/'>").arg(network.serverPort()));

    // Either outcome ends the wait, so a connection fails the test without waiting for the load to
    // finish.
    TestReader::require([&] { return hasLoaded || network.hasPendingConnections(); }, "the page");
    EXPECT_FALSE(network.hasPendingConnections());
}

TEST(Isolation, ATitleRunsNothingAndReachesNothing)
{
    TestEngine engine;
    QTcpServer network;
    ASSERT_TRUE(network.listen(QHostAddress::LocalHost));
    QTemporaryDir folder;
    QFile file(folder.filePath("red.png"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(EpubBuilder::png({50, 50}, Qt::red));
    file.close();
    TestEpubReader other(engine.addDownloadedTitle(
        "other", EpubBuilder::textbook().resource("red.png", EpubBuilder::png({50, 50}, Qt::red))));

    // The words are replaced as plain text in a copy of the markup, so these capitals must not
    // occur in it with another meaning.
    const auto filled = [&](QString markup) {
        return markup.replace("NET", QString("http://127.0.0.1:%1/").arg(network.serverPort()))
            .replace("FILE", QUrl::fromLocalFile(file.fileName()).toString())
            .replace("OTHER", other.page()->url().toString() + "book/red.png")
            .replace("RUN", "top.document.title='ran'");
    };
    const QString head = filled(R"(<link rel="preconnect" href="NET"/><link rel="prefetch" href="NET"/>
        <link rel="stylesheet" href="NET"/><style>@import "NET"; p { background: url(NET) }</style>
        <meta http-equiv="refresh" content="0;url=NET"/>)");
    const QString body =
        filled(R"(<script>RUN</script><img src="NET" onerror="RUN"/><img src="FILE"/><img src="OTHER"/>
        <iframe height="20" src="NET"/><iframe height="20" src="FILE"/><iframe height="20" src="inner.html"/>
        <iframe height="20" srcdoc="&lt;script>RUN&lt;/script>&lt;link rel=preconnect href='NET'>"/>
        <iframe height="20" src="data:text/html,&lt;link rel=preconnect href='NET'>"/>
        <object height="20" data="inner.html"/><video height="20" src="NET" poster="NET"/>
        <math xmlns="http://www.w3.org/1998/Math/MathML"><mi href="javascript:RUN">x</mi><mglyph src="NET"/></math>
        <form action="NET"><button>Submit</button></form>
        <p><a href="javascript:RUN">Script</a></p><p><a href="FILE">File</a></p><p><a href="smb://host/">Share</a></p>
        <p><a href="https://example.org/" target="_top" ping="NET">Web</a></p>)");
    const QString inner = filled(R"(<link rel="preconnect" href="NET"><script>RUN</script><img src="NET">)");
    TestEpubReader reader(engine.addDownloadedTitle(
        "hostile", EpubBuilder("Hostile")
                       .resource("inner.html", inner.toUtf8(), R"(media-type="text/html")")
                       .document("a.xhtml", xhtml(body, head))));

    // This is the usual blue of an unvisited link. Once it is painted, the labels have places to
    // click.
    reader.awaitColor(QColor("#0000ee"));
    for (const QString label : {"Submit", "Script", "File", "Share", "Web"})
        reader.click(reader.rectOf(label).center());
    // Web is clicked last, so the clicks before it have had their turn when its address arrives.
    ASSERT_TRUE(waitUntil([&] { return !reader.heard.openedUrls.isEmpty(); }));

    EXPECT_THAT(reader.heard.openedUrls, ElementsAre(QUrl("https://example.org/")));
    EXPECT_TRUE(reader.shows("Web"));
    EXPECT_EQ(reader.evaluate("return document.title").toString(), "Hostile");
    // Red is the colour of both the local file and the other title's picture, so one look covers
    // both.
    EXPECT_TRUE(reader.extentOf(Qt::red).isEmpty());
    EXPECT_FALSE(network.hasPendingConnections());
    EXPECT_NE(reader.page()->url().host(), other.page()->url().host());
}
