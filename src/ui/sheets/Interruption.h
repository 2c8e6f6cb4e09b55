#pragma once

#include "platform/Job.h"

#include <QPointer>

class QWidget;

/// Ends once no sheet or menu is open and nobody is writing, which may be at once. A question that the
/// student did not ask for awaits this, since it would otherwise end whatever they are busy with.
Job<> momentToInterrupt(const QObject* owner);

/// Ends as soon as no sheet stands in front of the window of `view`, which may be at once.
Job<> sheetsToEnd(const QObject* owner, QPointer<QWidget> view);
