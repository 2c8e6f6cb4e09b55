/*
 * Checks how LXLink sorts addresses into system, SSO and title links or rejects them, and that
 * what it puts into an address comes out of it again. One test carries a link over an engine
 * restart and resolves it against two books. The last one turns to LXHtmlZip, which reads single
 * entries of an archive by name.
 */
#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestAppConfig.h"
#include "praxion/support/TestEngine.h"

#include <gtest/gtest.h>

TEST(Link, TellsOursFromTheBrowsersAndFromNonsense)
{
    // Folds each outcome into one string so that the cases can be a plain table. An SSO link
    // without a book has an empty identifier, which leaves "sso " with its trailing space.
    const auto kindOf = [config = std::make_shared<TestAppConfig>()](const char* text) -> QString {
        const auto link = LXLink::parse(text, *config);
        if (!link)
            return "none";
        return link->isSystemLink() ? "system"
                                    : (link->isSSORequest() ? "sso " : "title ") + link->getBookIdentifier();
    };
    // Capitals in the scheme, a slash after the identifier and a query don't change which title is
    // meant. A host that merely begins with read.example.org is another site, so its path and
    // ticket count for nothing.
    const std::pair<const char*, const char*> cases[] = {
        {"lbk://books/Tides-2", "title Tides-2"},
        {"PELLORA://books/tides/?search=moon", "title tides"},
        {"https://read.example.org/books/tides", "title tides"},
        {"lbk://sso?ticket=x&book=tides", "sso tides"},
        {"lbk://sso?ticket=", "sso "},
        {"https://read.example.org/about", "system"},
        {"https://read.example.org.evil.example/books/tides?ticket=x", "system"},
        {"mailto:help@example.org", "system"},
        {"lbk://books/..", "none"},
        {"lbk://", "none"},
        {"file:///etc/passwd", "none"},
        {"javascript:alert(1)", "none"},
        {"", "none"},
    };
    for (const auto& [text, kind] : cases)
        EXPECT_EQ(kindOf(text), kind) << text;
}

TEST(Link, KeepsItsTicketOutOfLogs)
{
    QString logged;
    QDebug(&logged) << LXLink::parse("lbk://sso?ticket=secret", TestAppConfig()).value();
    EXPECT_TRUE(logged.contains("sso"));
    EXPECT_FALSE(logged.contains("secret"));
}

TEST(Link, CarriesAnyTextUnchanged)
{
    const TestAppConfig config;
    // Most of these characters mean something in an address. Left unescaped, '&' would begin
    // another parameter, '#' would end the query and '+' could come back as a space.
    const LXLink::Target target{"tides", "epubcfi(/6/4!/4/2/1:7)", "A&1#", "a+b=c 100% 光"};
    const LXLink link = LXLink::parse(LXLink::addressOf(target, config), config).value();
    EXPECT_EQ(link.target().cfi, target.cfi);
    EXPECT_EQ(link.target().pageLabel, target.pageLabel);
    EXPECT_EQ(link.getSearchTerms(), target.searchTerms);
}

TEST(Link, ToAPlaceLeadsBackThereAfterARestart)
{
    TestEngine engine;
    const LXBookLocation place = passageIn(*engine.addDownloadedTitle("tides"), 1, 3).startLocation;
    engine.addTitle("stars");
    const QString address = engine.book("tides")->linkTo(place, "2");

    // Just the text of the address crosses the restart; the session and the books are asked for
    // anew.
    engine.restart();

    const LXLink link = engine.session().createLink(address).value();
    EXPECT_TRUE(engine.book("tides")->resolve(link) == place);
    EXPECT_FALSE(engine.book("stars")->resolve(link));
}

TEST(HtmlZip, ReadsEntriesOfAnArchiveOnly)
{
    const QTemporaryDir folder;
    const auto zip =
        LXHtmlZip::open(EpubBuilder().file("index.html", "<p>Hello").write(folder.filePath("page.zip")));
    EXPECT_EQ(zip.value().getData("index.html"), "<p>Hello");
    EXPECT_FALSE(zip->getData("../page.zip"));
    EXPECT_FALSE(LXHtmlZip::open(folder.filePath("missing.zip")));
}
