/*
 * Stands in for fsync and fdatasync throughout the program, so that each sync also records the
 * file's contents in memory. The test writes notes through a Store, waits two seconds, lays the
 * recorded files out in a fresh folder and opens a second Store there to look for the last note.
 * Syncs on the main thread are counted as well, and none may happen once the store is open.
 */
#include "praxion/StorageEntity.h"
#include "praxion/store/Store.h"
#include "support/Waiting.h"

#include <QFileInfo>
#include <QTemporaryDir>
#include <QThread>
#include <gtest/gtest.h>

#include <mutex>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

/// What a power cut would leave of a folder: each file as it was when it last reached the disk itself.
struct Disk
{
    explicit Disk(QDir folder) : folder(std::move(folder)) {}

    void take(int descriptor)
    {
        const std::scoped_lock lock(mutex);
        const QFileInfo written(QFileInfo(QString("/proc/self/fd/%1").arg(descriptor)).symLinkTarget());
        QFile file(written.filePath());
        // The second store syncs files in a folder of its own, which are passed over here.
        if (written.dir() != folder || !file.open(QFile::ReadOnly))
            return;
        files[written.fileName()] = file.readAll();
        waitsOfMainThread += QThread::currentThread() == qApp->thread();
    }

    void copyTo(const QDir& copies)
    {
        const std::scoped_lock lock(mutex);
        for (const auto& [name, contents] : files.asKeyValueRange()) {
            // A file that was deleted after its last sync is left out, as if the deletion had
            // reached the disk at once.
            if (!folder.exists(name))
                continue;
            QFile copy(copies.filePath(name));
            if (!copy.open(QFile::WriteOnly) || copy.write(contents) != contents.size())
                throw std::runtime_error("Cannot copy " + name.toStdString());
        }
    }

    const QDir folder;
    std::mutex mutex;
    QMap<QString, QByteArray> files;
    int waitsOfMainThread = 0;
};

Disk* disk = nullptr;

int sync(long call, int file)
{
    // The kernel is called directly, since calling fsync by name would lead back into the function
    // below.
    const int result = int(syscall(call, file));
    if (disk)
        disk->take(file);
    return result;
}

} // namespace

// In place of the C library's, for all that this program is linked with.
extern "C" {
__attribute__((visibility("default"))) int fsync(int file)
{
    return sync(SYS_fsync, file);
}
__attribute__((visibility("default"))) int fdatasync(int file)
{
    return sync(SYS_fdatasync, file);
}
}

TEST(Store, APowerCutTakesNothingOlderThanTwoSecondsAndWritingNeverWaitsForTheDisk)
{
    const QTemporaryDir folder;
    Disk written(QDir(folder.path()));
    disk = &written;
    {
        const auto store = std::make_shared<Store>(folder.filePath("store.db"));
        // Opening the store may sync on this thread; the count is for the writes that follow.
        written.waitsOfMainThread = 0;
        const StorageEntity entity = StorageEntity::rootOf(store);
        // The first is enough for a long log, which the second then begins anew.
        for (const int writes : {2000, 1}) {
            for (int i = 1; i <= writes; ++i)
                entity.setText(QString("%1 of %2").arg(i).arg(writes), "note");

            // The first store is still open here, so nothing that it writes on closing can help
            // the copy.
            const auto survives = [&] {
                const QTemporaryDir afterwards;
                written.copyTo(QDir(afterwards.path()));
                const auto found = std::make_shared<Store>(afterwards.filePath("store.db"));
                return StorageEntity::rootOf(found).getText("note") == QString("%1 of %1").arg(writes);
            };
            QThread::sleep(2);
            EXPECT_TRUE(survives()) << writes;
        }
        EXPECT_EQ(written.waitsOfMainThread, 0);
    }
    disk = nullptr;
}
