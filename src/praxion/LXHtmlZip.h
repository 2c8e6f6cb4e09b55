#pragma once

#include <QString>

#include <optional>

/// A web page packed with its resources in a ZIP archive. From `Session::openHtmlZip`.
class LXHtmlZip
{
public:
    static std::optional<LXHtmlZip> open(const QString& archivePath);

    /// None for an entry that is missing or unreadable.
    std::optional<QByteArray> getData(const QString& entryPath) const;

private:
    explicit LXHtmlZip(QString archivePath) : m_archivePath(std::move(archivePath)) {}

    QString m_archivePath;
};
