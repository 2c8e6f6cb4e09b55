#pragma once

#include <QDateTime>

#include <optional>

/// How long a licence has left, in whole days or hours, or that it has ended. None for more than a year.
std::optional<QString> expiryText(double secondsLeft, const QDateTime& now);
