#pragma once

#include <QHash>
#include <QString>

namespace publisher {

/// Says on which line of a well-formed JSON text a value begins, which the parser doesn't.
class JsonLines
{
public:
    explicit JsonLines(const QByteArray& json);

    /// `path` names keys and counts list entries from 0: "titles/2/expires". 1 when there is no such value.
    int lineOf(const QString& path) const { return m_lines.value(path, 1); }

private:
    void readValue(const QString& path);
    QString readWord();
    char next();

    const char* m_next;
    int m_line = 1;
    QHash<QString, int> m_lines;
};

} // namespace publisher
