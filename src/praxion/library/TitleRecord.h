#pragma once

#include "praxion/LXBookMetadata.h"
#include "praxion/PraxionEnums.h"

#include <QJsonObject>

/// A title as the service describes it (see docs/publisher.md), checked so that its id, checksum and
/// cover path are safe to build file names and addresses from. A side-loaded file is described in
/// the same form. A value.
struct TitleRecord
{
    /// None for a description that can't be used.
    static std::optional<TitleRecord> from(const QJsonObject& json);

    /// Throws where `from` gives none.
    static TitleRecord require(const QJsonObject& json);

    /// Skips the descriptions that can't be used. Throws unless `json` is a list.
    static QList<TitleRecord> listFrom(const QJsonValue& json);

    const QString& id() const { return fields.id; }
    bool isFeatured() const { return json["featured"].toBool(); }

    /// What the store keeps.
    QJsonObject json;

    /// Another id that links may use. Mostly empty.
    QString alias;

    LXBookMetadata::Fields fields;
    LXContentKindEnum contentKind = LXContentKindEnum::Other;
    bool hasPageLabels = false;
    QString language;
    bool allowsServiceVoices = true;
    int version = 0;
    qint64 size = 0;

    /// In hex; empty for a title with nothing to download.
    QString sha256;

    /// From the service's root; empty without a cover.
    QString coverPath;
};
