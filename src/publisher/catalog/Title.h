#pragma once

#include "formats/Metadata.h"

#include <QJsonObject>

#include <optional>

namespace publisher {

constexpr int noLimit = -1;

/// One entry of the catalogue: what its file says, with the catalogue file's additions.
struct Title
{
    enum class Access { Everyone, Explore, Code };

    QString id;
    QString alias;     ///< an id that the catalogue gave it later, for links
    QString offeredAs; ///< the title that has its file and licences now, if it is no longer offered itself
    formats::Metadata metadata;
    QString kind = QStringLiteral("eBook");
    int edition = 0;
    int version = 1;
    bool isFeatured = false; ///< comes first among the titles that have not been opened yet

    QString path;           ///< empty for a title that is only a code
    bool isReadable = true; ///< false while its file is away, half copied or new: the rest is as it last was
    QString format;
    qint64 size = 0;
    QString sha256;
    bool hasPageLabels = false;
    QString coverPath;  ///< a picture to use instead of the file's own
    QString coverStamp; ///< changes with the cover; empty when there can be none

    Access access = Access::Everyone;
    QString codeType = QStringLiteral("standard");
    int copyLimit = noLimit;
    int printLimit = noLimit;
    bool allowsServiceVoices = true;
    bool allowsQuestions = true;
    QString questionsPath; ///< empty for a title without practice questions
    int copies = noLimit;
    std::optional<qint64> expires;
    std::optional<qint64> licenceSeconds;

    bool isTimeLimited() const { return expires || licenceSeconds; }
    /// Whether every word of the query is in the title, an author, the publisher or the ISBN.
    bool matches(const QString& query) const;
    QString coverAddress() const;
    QJsonObject toJson(std::optional<qint64> licenceEnds) const;
};

} // namespace publisher
