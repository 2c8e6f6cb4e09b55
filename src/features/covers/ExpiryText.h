#pragma once

#include <QDateTime>

#include <optional>

/// How long a licence has left, in whole days or hours. None when that is more than a year.
std::optional<QString> expiryText(double secondsLeft, const QDateTime& now);
