#pragma once

#include <QFile>

#include <string_view>

/// A text file of lines whose fields are parted by spaces, mapped into memory. One that can't be read is
/// empty.
class MappedLines
{
public:
    explicit MappedLines(const QString& path);

    /// The line that starts at this byte; empty beyond the end.
    QByteArray lineAt(size_t offset) const;

    /// What follows `key` in the lines that have it for their first field. The lines must be sorted by that.
    QByteArrayList fieldsAfter(const QByteArray& key) const;

private:
    std::string_view restOfLine(size_t offset) const;
    size_t firstLineNotBefore(std::string_view key) const;

    QFile m_file;
    std::string_view m_text;
};
