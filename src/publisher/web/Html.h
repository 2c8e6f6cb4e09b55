#pragma once

#include <QString>

#include <map>

namespace publisher {

/// Markup that is safe to send. Any text becomes Html by being escaped; the only way to tags is a
/// template of our own.
class Html
{
public:
    using Values = std::map<QString, Html>;

    Html() = default;
    Html(const QString& text) : m_markup(text.toHtmlEscaped()) {}

    /// Puts each value in the place of its "{{name}}".
    static Html fill(const char* markup, const Values& values = {});
    /// The same for a file in pages/.
    static Html fromFile(const QString& name, const Values& values = {});

    Html& operator+=(const Html& other);
    bool isEmpty() const { return m_markup.isEmpty(); }
    QByteArray toUtf8() const { return m_markup.toUtf8(); }

private:
    QString m_markup;
};

} // namespace publisher
