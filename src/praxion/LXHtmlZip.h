#pragma once

#include <QString>

#include <memory>
#include <optional>

namespace formats {
class Archive;
}

/// A web page packed with its resources in a ZIP archive. From `Session::openHtmlZip`.
class LXHtmlZip
{
public:
    static std::optional<LXHtmlZip> open(const QString& archivePath);

    /// None for an entry that is missing or unreadable.
    std::optional<QByteArray> getData(const QString& entryPath) const;

private:
    explicit LXHtmlZip(std::shared_ptr<formats::Archive> archive) : m_archive(std::move(archive)) {}

    std::shared_ptr<formats::Archive> m_archive;
};
