/*
 * Starts a private bus daemon for each case and plays the desktop's part on it, while the classes
 * under test connect as they would to a real desktop. A case fills answers, calls serve, and then
 * drives the class or emits signals. The fake looks only at the method's name to find its answer,
 * whatever the path or interface. Both ends live in one thread, so calls between them are sent
 * asynchronously while events go on being handled. Qt keeps one session connection per process, so
 * each case needs a process of its own.
 */
#include "platform/Appearance.h"
#include "platform/DesktopNotifier.h"
#include "platform/MediaControls.h"
#include "platform/SleepMonitor.h"
#include "platform/TextAnswers.h"
#include "support/Waiting.h"

#include <QAccessible>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusPendingCall>
#include <QDBusVirtualObject>
#include <QLineEdit>
#include <QProcess>
#include <QSignalSpy>
#include <gmock/gmock.h>

namespace {

/// A private session bus with a desktop service on it that answers from a table.
class FakeDesktop : public testing::Test, public QDBusVirtualObject
{
protected:
    void SetUp() override
    {
        // With --nofork the daemon stays this very child, so that kill reaches it. Its printed
        // address also tells that it is ready for connections.
        m_daemon.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
        ASSERT_TRUE(m_daemon.waitForReadyRead());
        const QByteArray address = m_daemon.readLine().trimmed();
        // Both addresses must be set before sessionBus() or systemBus() is first used, since Qt
        // connects then and keeps the connection.
        qputenv("DBUS_SESSION_BUS_ADDRESS", address);
        qputenv("DBUS_SYSTEM_BUS_ADDRESS", address);
        // A connection of its own makes the fake desktop a separate peer on the bus, with its own
        // name and signals.
        m_bus = QDBusConnection::connectToBus(address, "desktop");
        if (!QDBusConnection::sessionBus().isConnected())
            GTEST_SKIP() << "A process connects to its session bus once: run this case alone";
    }

    void TearDown() override
    {
        m_daemon.kill();
        m_daemon.waitForFinished();
    }

    void serve(const QString& service, const QString& path)
    {
        // The object comes before the service name, so whoever sees the name appear can call the
        // object at once.
        ASSERT_TRUE(m_bus.registerVirtualObject(path, this) && m_bus.registerService(service));
    }

    // Goes to everyone who listens. D-Bus matches types strictly, so callers pass 7u where the
    // interface wants an unsigned number.
    void emitSignal(const QString& path, const QString& interface, const QString& name,
                    const QVariantList& arguments)
    {
        auto signal = QDBusMessage::createSignal(path, interface, name);
        signal.setArguments(arguments);
        m_bus.send(signal);
    }

    QDBusMessage callPlayer(const QString& interface, const QString& method,
                            const QVariantList& arguments = {})
    {
        auto request = QDBusMessage::createMethodCall("org.mpris.MediaPlayer2.pellora",
                                                      "/org/mpris/MediaPlayer2", interface, method);
        request.setArguments(arguments);
        // A blocking call would keep this thread from running the player that has to answer it.
        // The reply may be an error, which the caller can tell by its type.
        const QDBusPendingCall call = m_bus.asyncCall(request);
        EXPECT_TRUE(waitUntil([&] { return call.isFinished(); }));
        return call.reply();
    }

    QVariantMap answers;
    QVariantList lastArguments;

private:
    QString introspect(const QString&) const override { return {}; }

    bool handleMessage(const QDBusMessage& call, const QDBusConnection& bus) override
    {
        // Each call replaces the arguments of the one before, so a case reads them right after the
        // call it is about.
        lastArguments = call.arguments();
        return bus.send(call.createReply(answers.value(call.member())));
    }

    QProcess m_daemon;
    QDBusConnection m_bus{QString()};
};

TEST_F(FakeDesktop, AppearanceFollowsThePortalUnlessTheUserChose)
{
    using Groups = QMap<QString, QVariantMap>;
    // QtDBus can only send a map of maps once its type is registered; without this the reply could
    // not be written.
    qDBusRegisterMetaType<Groups>();
    const QString path = "/org/freedesktop/portal/desktop";
    // The two settings run in opposite directions: scheme 1 turns dark on, while animations set to
    // false turn reducedMotion on.
    answers["ReadAll"] =
        QVariant::fromValue(Groups{{"org.freedesktop.appearance", {{"color-scheme", 1u}}},
                                   {"org.gnome.desktop.interface", {{"enable-animations", false}}}});
    serve("org.freedesktop.portal.Desktop", path);

    Appearance& appearance = Appearance::shared();
    await(appearance.followDesktop());
    EXPECT_TRUE(appearance.dark.value());
    EXPECT_TRUE(appearance.reducedMotion.value());

    // The user's choice wins although the desktop still says dark.
    appearance.setPreference(Appearance::Preference::Light);
    EXPECT_FALSE(appearance.dark.value());
    appearance.setPreference(Appearance::Preference::System);
    // The new value is wrapped in QDBusVariant because the signal declares its third argument as a
    // variant, not as a number.
    emitSignal(path, "org.freedesktop.portal.Settings", "SettingChanged",
               {"org.freedesktop.appearance", "color-scheme", QVariant::fromValue(QDBusVariant(0u))});
    EXPECT_TRUE(waitUntil([&] { return !appearance.dark.value(); }));
}

TEST_F(FakeDesktop, ANotificationIsPlainTextAndItsButtonActs)
{
    bool opened = false;
    QImage cover(64, 64, QImage::Format_RGB32);
    cover.fill(Qt::blue);
    const DesktopNotification notification{.title = "Done",
                                           .body = "<b>A & B</b>",
                                           .image = cover,
                                           .actionId = "openbook",
                                           .actionTitle = "Open book",
                                           .action = [&] { opened = true; }};
    DesktopNotifier notifier;
    EXPECT_FALSE(await(notifier.post(notification))) << "no service runs yet";

    const QString service = "org.freedesktop.Notifications", path = "/org/freedesktop/Notifications";
    // A server with body-markup reads the body as markup, so the notifier has to escape it. Notify
    // returns the id 7, which the signals below must repeat to reach this notification.
    answers = {{"GetCapabilities", QStringList{"body-markup"}}, {"Notify", 7u}};
    serve(service, path);
    ASSERT_TRUE(await(notifier.post(notification)));
    // Notify takes the application name, the id to replace, the icon, the title and then the body,
    // which makes the body number 4.
    EXPECT_EQ(lastArguments.value(4), "&lt;b&gt;A &amp; B&lt;/b&gt;");
    // The token is sent first so that it is already in the environment when the action opens a
    // window.
    emitSignal(path, service, "ActivationToken", {7u, "a click"});
    emitSignal(path, service, "ActionInvoked", {7u, "openbook"});
    EXPECT_TRUE(waitUntil([&] { return opened; }));
    EXPECT_EQ(qgetenv("XDG_ACTIVATION_TOKEN"), "a click") << "the book would open behind other windows";
    qunsetenv("XDG_ACTIVATION_TOKEN");
}

TEST_F(FakeDesktop, TheDesktopSeesAndWorksThePlayerWhileThereIsOne)
{
    const QString player = "org.mpris.MediaPlayer2.Player", properties = "org.freedesktop.DBus.Properties";
    // Get returns its value inside a variant, so the reply's first argument is unwrapped once
    // more.
    const auto get = [&](const QString& name) {
        return callPlayer(properties, "Get", {player, name})
            .arguments()
            .value(0)
            .value<QDBusVariant>()
            .variant();
    };
    // An optional lets the case destroy the controls halfway. The 4 is the highest rate, so the
    // 9.0 asked for below arrives as 4.0.
    std::optional<MediaControls> controls(std::in_place, 0.5, 4);
    QSignalSpy plays(&*controls, &MediaControls::playRequested);
    QSignalSpy pauses(&*controls, &MediaControls::pauseRequested);
    QSignalSpy rates(&*controls, &MediaControls::rateRequested);
    QImage cover(8, 8, QImage::Format_RGB32);
    cover.fill(Qt::blue);
    controls->setTrack("Tides", {"Ada"});
    controls->setArtwork(cover);

    const auto metadata = qdbus_cast<QVariantMap>(get("Metadata"));
    EXPECT_EQ(metadata["xesam:title"], "Tides");
    EXPECT_EQ(QImage(QUrl(metadata["mpris:artUrl"].toString()).toLocalFile()), cover);

    // Before playback Pause has nothing to do and PlayPause asks to play; during playback Play has
    // nothing to do and PlayPause asks to pause. Four calls thus give one request of each kind.
    callPlayer(player, "Pause");
    callPlayer(player, "PlayPause");
    controls->setState(MediaControls::State::Playing);
    EXPECT_EQ(get("PlaybackStatus"), "Playing");
    callPlayer(player, "Play");
    callPlayer(player, "PlayPause");
    EXPECT_EQ(plays.size(), 1);
    EXPECT_EQ(pauses.size(), 1);
    callPlayer(properties, "Set", {player, "Rate", QVariant::fromValue(QDBusVariant(9.0))});
    EXPECT_EQ(rates.value(0).value(0), 4.0);

    controls.reset();
    // With the controls gone the bus itself answers with an error, so the call still finishes.
    EXPECT_EQ(callPlayer(player, "Play").type(), QDBusMessage::ErrorMessage);
}

TEST_F(FakeDesktop, FallingAsleepIsToldButWakingIsNot)
{
    const QString path = "/org/freedesktop/login1";
    serve("org.freedesktop.login1", path);
    const SleepMonitor monitor;
    QSignalSpy sleeps(&monitor, &SleepMonitor::aboutToSleep);
    // Once this is answered, the bus knows what the monitor listens for.
    QDBusConnection::systemBus().call(
        QDBusMessage::createMethodCall("org.freedesktop.DBus", "/", {}, "GetId"));
    // The waking signal goes first. The bus keeps the order of one sender, so once the sleep
    // signal has arrived the other has been dealt with, and a count of 1 shows that it was
    // ignored.
    for (const bool isStarting : {false, true})
        emitSignal(path, "org.freedesktop.login1.Manager", "PrepareForSleep", {isStarting});
    ASSERT_TRUE(sleeps.wait());
    drainEvents();
    EXPECT_EQ(sleeps.size(), 1);
}

// Here the fake desktop plays the accessibility bridge, and TextAnswers is put in front of it to
// answer some questions itself and pass on the rest.
struct ScreenReaderTest : FakeDesktop
{
    void SetUp() override
    {
        FakeDesktop::SetUp();
        // Finds the connection that FakeDesktop::SetUp opened under this name.
        QDBusConnection bus("desktop");
        EXPECT_FALSE(TextAnswers::standBeforeBridge(bus)) << "there is no bridge yet";
        serve(service, path);
        ASSERT_TRUE(TextAnswers::standBeforeBridge(bus));
    }

    QVariantList ask(QWidget& widget, const QString& method, const QVariantList& arguments = {})
    {
        // The accessible id of a widget is the last part of its object path, which is how
        // TextAnswers knows which widget is meant.
        const auto id = QAccessible::uniqueId(QAccessible::queryAccessibleInterface(&widget));
        auto request = QDBusMessage::createMethodCall(service, QString("%1/%2").arg(path).arg(id),
                                                      "org.a11y.atspi.Text", method);
        request.setArguments(arguments);
        const QDBusPendingCall call = QDBusConnection::sessionBus().asyncCall(request);
        EXPECT_TRUE(waitUntil([&] { return call.isFinished(); }));
        return call.reply().arguments();
    }

    const QString path = "/org/a11y/atspi/accessible", service = "org.pellora.Accessible";
};

TEST_F(ScreenReaderTest, GetsAFieldsTextAsOneRun)
{
    answers["GetText"] = "all of it";
    QLineEdit field("20");
    // The first value, the attributes, is cut off. What remains is the start and end of the run,
    // and "20" has two characters: 0 and 2.
    EXPECT_EQ(ask(field, "GetAttributeRun", {1, true}).mid(1), (QVariantList{0, 2}));
    EXPECT_EQ(ask(field, "GetText", {1, true}), QVariantList{"all of it"}) << "the bridge answers all else";
}

TEST_F(ScreenReaderTest, FindsTheNextPartOfATextWhereTheLastOneWas)
{
    struct Page : QLineEdit, TextInParts
    {
        // Nothing outside can see hasNext except through this answer, so a question about
        // relations has to come by here.
        Job<bool> readOn() override { co_return hasNext; }
        bool hasNext = true;
    } page;
    const auto onward = ask(page, "GetRelationSet").value(0).value<QDBusArgument>();
    ASSERT_EQ(onward.currentSignature(), "a(ua(so))");
    uint kind = 0;
    QString program;
    QDBusObjectPath next;
    // The calls must follow the signature a(ua(so)) step by step: the list, its first relation,
    // the kind, then the list of targets and the first of those.
    onward.beginArray();
    onward.beginStructure();
    onward >> kind;
    onward.beginArray();
    onward.beginStructure();
    onward >> program >> next;
    EXPECT_EQ(kind, 10u) << "flows to";
    const auto id = QAccessible::uniqueId(QAccessible::queryAccessibleInterface(&page));
    // The relation points back to the page itself, because the next part of the text appears in
    // the same widget.
    EXPECT_EQ(next.path(), QString("%1/%2").arg(path).arg(id));

    // With nothing left to read, the question goes on to the bridge, whose answer comes back
    // unchanged.
    page.hasNext = false;
    answers["GetRelationSet"] = "none";
    EXPECT_EQ(ask(page, "GetRelationSet"), QVariantList{"none"});
}

} // namespace
