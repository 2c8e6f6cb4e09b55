/*
 * Walks a JSON text once, recursively, and notes the line on which each value begins, under its
 * path. The readers share one cursor and one line count. Newlines are counted in next alone, so it
 * has to run before a line is noted.
 */
#include "publisher/catalog/JsonLines.h"

#include <cstring>

namespace publisher {

JsonLines::JsonLines(const QByteArray& json) : m_next(json.constData())
{
    if (json.startsWith("\xEF\xBB\xBF")) // some editors begin a file with this
        m_next += 3;
    readValue({});
}

void JsonLines::readValue(const QString& path)
{
    const char opening = next();
    m_lines.insert(path, m_line);
    if (opening != '{' && opening != '[') {
        readWord();
        return;
    }
    ++m_next;
    for (int index = 0; next() != '}' && *m_next != ']' && *m_next != '\0'; ++index) {
        QString key = QString::number(index);
        if (opening == '{') {
            key = readWord();
            next();
            ++m_next; // the colon
        }
        // In {"titles": [{}, {}]} the second object gets the path "titles/1".
        readValue(path.isEmpty() ? key : path + '/' + key);
        if (next() == ',')
            ++m_next;
    }
    if (*m_next != '\0')
        ++m_next;
}

/// A string without its quotes, or a number or the like.
QString JsonLines::readWord()
{
    const char* const start = m_next;
    if (*start != '"') {
        m_next += strcspn(start, ",]} \t\r\n");
        return {};
    }
    do {
        // The first step passes the opening quote. A backslash takes the character after it along,
        // so an escaped quote doesn't end the string.
        m_next += *m_next == '\\' ? 2 : 1;
    } while (*m_next != '"');
    return QString::fromUtf8(start + 1, m_next++ - start - 1);
}

/// Skips blanks.
char JsonLines::next()
{
    for (; isspace(static_cast<unsigned char>(*m_next)); ++m_next)
        m_line += *m_next == '\n';
    return *m_next;
}

} // namespace publisher
