#include "praxion/LXBookMetadata.h"

#include <QRegularExpression>

QString LXBookMetadata::getTitleNoEdition() const
{
    static const QRegularExpression closingEdition(
        R"([\s,:;(\x{2013}\x{2014}-]+(\d+(st|nd|rd|th)|first|second|third|fourth|fifth|sixth|seventh|eighth|ninth|tenth))"
        R"(\s+(edition|ed\.?)\)?\s*$)",
        QRegularExpression::CaseInsensitiveOption);
    return getTitle().remove(closingEdition);
}

QDateTime LXBookMetadata::getExpiration() const
{
    static const QDateTime distantFuture(QDate(4001, 1, 1), QTime(0, 0), Qt::UTC);
    return m_fields.expiration.value_or(distantFuture);
}

bool LXBookMetadata::hasExpired() const
{
    return getExpiration() <= QDateTime::currentDateTimeUtc();
}
