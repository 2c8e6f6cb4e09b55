/*
 * Makes and checks names that can go into file names, and words the storage errors for files that
 * could not be written.
 */
#include "praxion/store/Files.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QFileDevice>

#include <cerrno>

#include <algorithm>

bool isSafeName(const QString& name)
{
    constexpr qsizetype longestName = 150;
    const auto isPlain = [](QChar c) {
        // Qt counts letters of all scripts, so the bound of 128 is what keeps this to ASCII.
        return c.unicode() < 128 && (c.isLetterOrNumber() || c == '-' || c == '_' || c == '.');
    };
    return !name.isEmpty() && name.size() <= longestName && !name.startsWith('.')
           && std::ranges::all_of(name, isPlain);
}

QString digestName(const QString& text)
{
    // 12 bytes make 24 hex digits, which isSafeName accepts.
    constexpr qsizetype digestBytes = 12;
    return QString::fromLatin1(
        QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha256).left(digestBytes).toHex());
}

PraxionError diskFull()
{
    return PraxionError::taskFailed(LXTaskErrorDomainEnum::Storage, PraxionError::DiskFull,
                                    QCoreApplication::translate("Files", "The disk is full."));
}

// This reads the global errno, so call it straight after the failure, before another system call
// can change it.
PraxionError writeFailure(const QFileDevice& file)
{
    // Qt names no cause for a write that filled the last of the room, and knows nothing of a failed sync.
    if (file.error() == QFileDevice::ResourceError || errno == ENOSPC)
        return diskFull();
    return PraxionError::taskFailed(
        LXTaskErrorDomainEnum::Storage, PraxionError::WriteFailed,
        QCoreApplication::translate("Files", "A file could not be written (%1).").arg(file.errorString()));
}
