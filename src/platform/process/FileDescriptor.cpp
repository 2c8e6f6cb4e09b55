/*
 * Closes each descriptor once: assignment swaps numbers with its by-value parameter, whose
 * destructor then closes the old one.
 */
#include "platform/process/FileDescriptor.h"

#include <QFile>

#include <fcntl.h>
#include <unistd.h>

FileDescriptor& FileDescriptor::operator=(FileDescriptor other) noexcept
{
    std::swap(m_number, other.m_number);
    return *this;
}

FileDescriptor::~FileDescriptor()
{
    // Moved-from objects and failed opens hold -1.
    if (m_number >= 0)
        ::close(m_number);
}

FileDescriptor FileDescriptor::openForReading(const QString& path)
{
    // Opening a named pipe would otherwise wait for a writer.
    return FileDescriptor(::open(QFile::encodeName(path).constData(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
}
