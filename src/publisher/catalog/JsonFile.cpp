/*
 * Loads one JSON object from disk and gathers complaints as "path:line: text". A file that can't
 * be opened or parsed doesn't throw: it leaves one mistake and no contents. Later checks go
 * through attempt, which turns a thrown runtime_error into a mistake and finds its line in an
 * index made from the raw text.
 */
#include "publisher/catalog/JsonFile.h"

#include "publisher/catalog/Requirements.h"

#include <QFile>
#include <QJsonDocument>

namespace publisher {
namespace {

/// The parser's own words for the commonest slips say only what it was reading at the time.
QString describe(const QJsonParseError& error)
{
    switch (error.error) {
    case QJsonParseError::NoError:
        return "it must be a {...}";
    case QJsonParseError::UnterminatedObject:
    case QJsonParseError::UnterminatedArray:
    case QJsonParseError::MissingValueSeparator:
        return "a comma or a closing bracket is missing before this";
    default:
        return error.errorString();
    }
}

} // namespace

JsonFile::JsonFile(QString path, qint64 largestSize) : m_path(std::move(path))
{
    QFile file(m_path);
    m_isMissing = !file.exists();
    // A missing file counts as an empty object and is no mistake.
    if (m_isMissing) {
        m_contents.emplace();
        return;
    }
    // The size is asked for after a successful open, so an open file on the next line means that
    // the size was the trouble.
    if (!file.open(QIODevice::ReadOnly) || file.size() > largestSize) {
        const QString reason = file.isOpen() ? "it is too large" : file.errorString();
        m_mistakes.append(lineAt(1, "skipped the file: " + reason));
        return;
    }
    m_text = file.readAll();
    QJsonParseError error;
    const auto document = QJsonDocument::fromJson(m_text, &error);
    if (document.isObject())
        m_contents = document.object();
    else
        m_mistakes.append(
            lineAt(1 + int(m_text.left(error.offset).count('\n')), "skipped the file: " + describe(error)));
}

JsonFile::JsonFile(QString path, QJsonObject contents)
    : m_path(std::move(path)), m_contents(std::move(contents))
{}

QJsonArray JsonFile::listOf(const QString& key)
{
    // Without contents the list is undefined, which passes the check, so a file that was skipped
    // gets no second mistake.
    const QJsonValue list = m_contents.value_or(QJsonObject()).value(key);
    attempt(key, key, [&] { require(list.isArray() || list.isUndefined(), "it must be a list, [...]"); });
    return list.toArray();
}

bool JsonFile::attempt(const QString& what, const QString& place, const std::function<void()>& read)
{
    try {
        read();
        return true;
    } catch (const std::runtime_error& error) {
        addMistake(place, "skipped " + what + ": " + error.what());
        return false;
    }
}

void JsonFile::addMistake(const QString& place, const QString& complaint)
{
    m_mistakes.append(lineAt(lineOf(place), complaint));
}

void JsonFile::addRemark(const QString& place, const QString& remark)
{
    m_remarks.append(lineAt(lineOf(place), remark));
}

QString JsonFile::lineAt(int line, const QString& text) const
{
    return m_path + ':' + QString::number(line) + ": " + text;
}

int JsonFile::lineOf(const QString& place)
{
    if (!m_lines)
        m_lines.emplace(m_text);
    return m_lines->lineOf(place);
}

} // namespace publisher
