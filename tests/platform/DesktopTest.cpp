/*
 * Exercises settings, file saving, the single running instance and the shared data folder with
 * real files and background threads. The cases share state of the whole process: the application
 * name decides which folder AppFolders gives, and environment variables carry the activation
 * token. A case that changes either sets it back at its end, or the next ones would start from the
 * wrong place.
 */
#include "platform/AppFolders.h"
#include "platform/SaveFile.h"
#include "platform/SharedHome.h"
#include "platform/SingleInstance.h"
#include "platform/UserDefaults.h"
#include "support/FullDisk.h"
#include "support/Waiting.h"

#include <gmock/gmock.h>

namespace {

TEST(UserDefaults, ValuesKeepTheirKindOnDisk)
{
    // The explicit length keeps the zero byte from ending the literal, and 0xFF is not valid
    // UTF-8, so these bytes cannot pass through JSON as plain text.
    const QVariantMap values{
        {"text", "1"}, {"number", qlonglong(1)}, {"flag", true}, {"bytes", QByteArray("\0\xff", 2)}};
    for (const auto& [key, value] : values.asKeyValueRange())
        UserDefaults::set(key, value);

    // Under another folder's name the file is read anew, as after a restart.
    const QString saved = AppFolders::config();
    QCoreApplication::setApplicationName("Restarted");
    ASSERT_TRUE(QFile::copy(saved + "/defaults.json", AppFolders::config() + "/defaults.json"));
    for (const auto& [key, value] : values.asKeyValueRange()) {
        EXPECT_EQ(UserDefaults::value(key), value);
        // QVariant compares numbers by value, so a 1 that came back as a double would pass the
        // line above; the type id tells them apart.
        EXPECT_EQ(UserDefaults::value(key).typeId(), value.typeId());
    }
    UserDefaults::set("flag", {});
    EXPECT_FALSE(UserDefaults::value("flag").isValid());
    QCoreApplication::setApplicationName("Pellora");
}

TEST(FullDisk, CostsNoFileItsFormerContent)
{
    UserDefaults::set("choice", "kept");
    const QString path = AppFolders::data() + "/token";
    SaveFile former(path);
    ASSERT_TRUE(former.open(QFile::WriteOnly) && former.write("kept") && former.commit());
    {
        const FullDisk disk(500); // as much as a lock file takes
        // Both payloads are 1000 characters, twice the limit, so neither fits on the disk.
        UserDefaults::set("answer", QString(1000, 'x'));
        SaveFile next(path);
        next.open(QFile::WriteOnly);
        next.write(QByteArray(1000, 'x'));
        EXPECT_FALSE(next.commit());
    }
    for (const QString& file : {path, AppFolders::config() + "/defaults.json"}) {
        QFile saved(file);
        ASSERT_TRUE(saved.open(QFile::ReadOnly));
        EXPECT_THAT(saved.readAll().toStdString(), testing::HasSubstr("kept")) << qPrintable(file);
    }
}

TEST(SingleInstance, ALaterLaunchHandsItsArgumentsAndItsTurnToTheFirst)
{
    qputenv("DESKTOP_STARTUP_ID", "a click");
    const QStringList arguments{"/books/a b\n.epub", "pellora://book/1"};
    {
        SingleInstance first;
        ASSERT_EQ(first.claim({}), SingleInstance::Role::First);
        // Listens before the second launch starts, so its arguments cannot arrive unheard.
        const auto received = firstValue(&first, first.launches);
        // The second claim runs on another thread, which leaves this one free to answer as the
        // first instance.
        EXPECT_EQ(await(inBackground([&] { return SingleInstance().claim(arguments); })),
                  SingleInstance::Role::HandedOver);
        EXPECT_EQ(await(received), arguments);
        EXPECT_EQ(qgetenv("XDG_ACTIVATION_TOKEN"), "a click") << "a window could not come forward";
    }
    qunsetenv("DESKTOP_STARTUP_ID");
    qunsetenv("XDG_ACTIVATION_TOKEN");
    EXPECT_EQ(SingleInstance().claim({}), SingleInstance::Role::First);
}

TEST(SharedHome, StaysWithAComputerThatHasSomethingLeftToSave)
{
    SharedHome here;
    ASSERT_TRUE(here.claim());
    here.wanted.subscribe(&here, [&] { here.keep(); });
    const auto isTakenOver = [] { return SharedHome().takeOver(); };
    EXPECT_FALSE(await(inBackground(isTakenOver)));
    EXPECT_FALSE(await(inBackground(isTakenOver))) << "asked again at once";
}

TEST(SharedHome, IsAskedForByAnEarlierVersionToo)
{
    SharedHome here;
    ASSERT_TRUE(here.claim());
    int timesAsked = 0;
    here.wanted.subscribe(&here, [&] {
        ++timesAsked;
        here.keep();
    });
    for (const int times : {1, 2}) {
        QFile users(AppFolders::data() + "/in-use");
        // The file stays open during the wait, so without flush the line could sit in QFile's
        // buffer and nobody would be asked.
        ASSERT_TRUE(users.open(QFile::Append) && users.write("there 7d1c\n") > 0 && users.flush());
        ASSERT_TRUE(waitUntil([&] { return timesAsked == times; }));
        EXPECT_EQ(users.size(), 1024) << "it would be asked again and again";
    }
}

} // namespace
