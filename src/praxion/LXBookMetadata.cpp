/*
 * Works out the edition and the expiry of a title where its fields don't state them, using one
 * pattern for the closing edition remark.
 */
#include "praxion/LXBookMetadata.h"

#include <QRegularExpression>

namespace {

const QStringList& ordinals()
{
    static const QStringList words{"first", "second",  "third",  "fourth", "fifth",
                                   "sixth", "seventh", "eighth", "ninth",  "tenth"};
    return words;
}

/// The ordinal is captured.
const QRegularExpression& closingEdition()
{
    // The remark needs a separator before it and must end the title: "Biology, 3rd Edition" gives
    // "Biology" and captures "3rd".
    static const QRegularExpression remark(R"([\s,:;(\x{2013}\x{2014}-]+(\d+(?:st|nd|rd|th)|)"
                                               + ordinals().join(u'|') + R"()\s+(?:edition|ed\.?)\)?\s*$)",
                                           QRegularExpression::CaseInsensitiveOption);
    return remark;
}

} // namespace

QString LXBookMetadata::getTitleNoEdition() const
{
    return getTitle().remove(closingEdition());
}

int LXBookMetadata::getEditionNumber() const
{
    if (m_fields.editionNumber > 0)
        return m_fields.editionNumber;
    const QString ordinal = closingEdition().match(getTitle()).captured(1).toLower();
    // "3rd" loses two letters and gives 3. "third" becomes "thi", which gives 0, so its index 2 in
    // the list makes 3. Without a match the index is -1, and the result 0.
    const int number = ordinal.left(ordinal.size() - 2).toInt();
    return number > 0 ? number : int(ordinals().indexOf(ordinal)) + 1;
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
