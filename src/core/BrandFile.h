#pragma once

#include <QJsonObject>

#include <optional>

/// A brand file, or one of the objects inside it. A key read without a default is required.
class BrandFile
{
public:
    /// The file is missing or faulty; the message is for the fatal alert.
    struct Error
    {
        QString message;
    };

    static BrandFile read(const QString& path);
    explicit BrandFile(QJsonObject object) : m_object(std::move(object)) {}

    QString text(const QString& key) const { return required(key, QJsonValue::String).toString(); }
    QString text(const QString& key, const QString& fallback) const
    {
        return m_object[key].toString(fallback);
    }
    bool flag(const QString& key) const { return required(key, QJsonValue::Bool).toBool(); }
    bool flag(const QString& key, bool fallback) const { return m_object[key].toBool(fallback); }

    BrandFile section(const QString& key) const;
    std::optional<BrandFile> optionalSection(const QString& key) const;
    QList<BrandFile> list(const QString& key) const;

private:
    QJsonValue required(const QString& key, QJsonValue::Type type) const;

    QJsonObject m_object;
};
