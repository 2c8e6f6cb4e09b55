/*
 * Turns the seconds that are left into a phrase, or into nothing when they exceed a calendar year
 * from now. Days are rounded up and hours to the nearest.
 */
#include "features/covers/ExpiryText.h"

#include <QCoreApplication>

#include <cmath>

namespace {

struct Expiry
{
    Q_DECLARE_TR_FUNCTIONS(Expiry)
};

QString timeLeft(double hours)
{
    // 25 hours give 2 days, while exactly 24 stay in hours.
    if (hours > 24)
        return Expiry::tr("%1 days").arg(std::ceil(hours / 24));
    // Halves go down: 1.5 gives 1 hour and 1.6 gives 2.
    const double wholeHours = std::ceil(hours - 0.5);
    return wholeHours == 1 ? Expiry::tr("1 hour") : Expiry::tr("%1 hours").arg(wholeHours);
}

} // namespace

std::optional<QString> expiryText(double secondsLeft, const QDateTime& now)
{
    if (secondsLeft > double(now.secsTo(now.addYears(1))))
        return std::nullopt;
    if (secondsLeft <= 0)
        return Expiry::tr("Expired");
    if (secondsLeft < 3600)
        return Expiry::tr("Expires in less than an hour");
    // Whole seconds come first, so that 86400.4 gives 24 hours and does not tip over into 2 days.
    return Expiry::tr("Expires: %1").arg(timeLeft(std::round(secondsLeft) / 3600));
}
