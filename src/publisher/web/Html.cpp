/*
 * Builds markup by splicing values into templates in one pass, so a "{{name}}" inside a value is
 * left as it is.
 */
#include "publisher/web/Html.h"

#include <QFile>
#include <QRegularExpression>

namespace publisher {

Html Html::fill(const char* markup, const Values& values)
{
    static const QRegularExpression placeholder(R"(\{\{(\w+)\}\})");
    const QString source = QString::fromUtf8(markup);
    Html html;
    qsizetype copied = 0;
    for (const auto& match : placeholder.globalMatch(source)) {
        html.m_markup += source.sliced(copied, match.capturedStart() - copied);
        // A placeholder without a value throws std::out_of_range, while a value without a
        // placeholder is ignored.
        html += values.at(match.captured(1));
        copied = match.capturedEnd();
    }
    html.m_markup += source.sliced(copied);
    return html;
}

Html Html::fromFile(const QString& name, const Values& values)
{
    QFile file(":/publisher/" + name);
    if (!file.open(QIODevice::ReadOnly))
        throw std::logic_error("No page template " + name.toStdString());
    // Double braces around a word in a script or style file count as placeholders too.
    return fill(file.readAll().constData(), values);
}

Html& Html::operator+=(const Html& other)
{
    m_markup += other.m_markup;
    return *this;
}

} // namespace publisher
