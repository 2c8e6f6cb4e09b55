#pragma once

#include "platform/Task.h"

#include <QDBusMessage>

#include <optional>

/// The arguments of the reply, or nothing when the call failed or there is no session bus.
Task<std::optional<QVariantList>> callSessionBus(QDBusMessage request);
