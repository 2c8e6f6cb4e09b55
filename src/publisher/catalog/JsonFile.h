#pragma once

#include "publisher/catalog/JsonLines.h"

#include <QJsonArray>
#include <QJsonObject>

#include <functional>
#include <optional>

namespace publisher {

/// A JSON file that people write by hand. It collects their mistakes, each with its line, for the log.
class JsonFile
{
public:
    explicit JsonFile(QString path, qint64 largestSize = std::numeric_limits<qint64>::max());
    /// What the program itself wrote earlier, in place of the file.
    JsonFile(QString path, QJsonObject contents);

    bool isMissing() const { return m_isMissing; }
    /// None when the file is there but is no JSON object; empty when it is missing.
    const std::optional<QJsonObject>& contents() const { return m_contents; }
    /// Empty when there is no such list.
    QJsonArray listOf(const QString& key);

    /// Runs `read`. What that throws is a mistake, for which `what` is skipped, and the answer is false.
    /// `place` is as for JsonLines.
    bool attempt(const QString& what, const QString& place, const std::function<void()>& read);
    void addMistake(const QString& place, const QString& complaint);
    void addRemark(const QString& place, const QString& remark);

    const QStringList& mistakes() const { return m_mistakes; }
    /// What leaves the file in order.
    const QStringList& remarks() const { return m_remarks; }

private:
    QString lineAt(int line, const QString& text) const;
    int lineOf(const QString& place);

    QString m_path;
    bool m_isMissing = false;
    QByteArray m_text;
    std::optional<JsonLines> m_lines; ///< made when a line is first asked for
    std::optional<QJsonObject> m_contents;
    QStringList m_mistakes;
    QStringList m_remarks;
};

} // namespace publisher
