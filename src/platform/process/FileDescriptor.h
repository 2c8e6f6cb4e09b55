#pragma once

#include <utility>

class QString;

/// An open file, which is closed with its owner.
class FileDescriptor
{
public:
    FileDescriptor() = default;
    explicit FileDescriptor(int number) : m_number(number) {}
    FileDescriptor(FileDescriptor&& other) noexcept : m_number(std::exchange(other.m_number, -1)) {}
    FileDescriptor& operator=(FileDescriptor other) noexcept;
    ~FileDescriptor();

    /// Not open if the file can't be read.
    static FileDescriptor openForReading(const QString& path);

    int number() const { return m_number; }
    explicit operator bool() const { return m_number >= 0; }

private:
    int m_number = -1;
};
