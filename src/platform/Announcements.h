#pragma once

#include "platform/Stream.h"

#include <QString>

/// Has a screen reader speak `message` without moving the focus.
void announceForAccessibility(const QString& message);

/// Every message that is announced, whether or not a screen reader runs.
Stream<QString> announcements();
