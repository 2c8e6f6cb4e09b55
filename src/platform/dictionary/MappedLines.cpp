/*
 * Looks keys up by bisecting the bytes of a sorted file, so that no table of line starts has to be
 * built; `restOfLine` cuts back an offset beyond the end.
 */
#include "platform/dictionary/MappedLines.h"

namespace {

std::string_view firstField(std::string_view line)
{
    return line.substr(0, line.find(' '));
}

} // namespace

MappedLines::MappedLines(const QString& path) : m_file(path)
{
    if (const uchar* bytes = m_file.open(QIODevice::ReadOnly) ? m_file.map(0, m_file.size()) : nullptr)
        m_text = {reinterpret_cast<const char*>(bytes), size_t(m_file.size())};
}

QByteArray MappedLines::lineAt(size_t offset) const
{
    const std::string_view line = restOfLine(offset);
    return {line.data(), std::ssize(line)};
}

QByteArrayList MappedLines::fieldsAfter(const QByteArray& key) const
{
    // The loop below stops at the end of the text because the empty field there differs from
    // `wanted`; an empty key would match it for ever.
    if (key.isEmpty())
        return {};
    const std::string_view wanted(key.constData(), key.size());
    QByteArrayList fields;
    for (size_t at = firstLineNotBefore(wanted); firstField(restOfLine(at)) == wanted;
         at += restOfLine(at).size() + 1)
        fields += lineAt(at).trimmed().split(' ').mid(1);
    return fields;
}

std::string_view MappedLines::restOfLine(size_t offset) const
{
    const std::string_view rest = m_text.substr(std::min(offset, m_text.size()));
    return rest.substr(0, rest.find('\n'));
}

size_t MappedLines::firstLineNotBefore(std::string_view key) const
{
    size_t low = 0; // always the start of a line
    size_t high = m_text.size();
    while (low < high) {
        // The middle mostly falls inside a line, so go back to where that line starts, but not
        // before `low`.
        size_t start = low + (high - low) / 2;
        while (start > low && m_text[start - 1] != '\n')
            --start;
        // After a last line without a newline, `low` ends up one past the size.
        if (const std::string_view line = restOfLine(start); firstField(line) < key)
            low = start + line.size() + 1;
        else
            high = start;
    }
    return low;
}
