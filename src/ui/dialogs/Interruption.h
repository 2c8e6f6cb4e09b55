#pragma once

#include "platform/Job.h"

/// Ends once no sheet or menu is open, which may be at once. A question that the student did not ask for
/// awaits this, since it would otherwise end whatever they are busy with.
Job<> momentToInterrupt(const QObject* owner);
