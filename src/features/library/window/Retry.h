#pragma once

#include <functional>

class QObject;
class QString;

/// Runs `action` if the service can be reached. If not, says "You are offline" and offers to try again.
void whenOnline(const QObject* owner, const QString& retryToolTip, std::function<void()> action);

/// Tells of a failure, with "Try Again" for `retry`, which runs on a later turn, and "Close".
void offerRetry(const QObject* owner, const QString& title, const QString& text, std::function<void()> retry,
                std::function<void()> giveUp = {});
