#pragma once

#include "praxion/PraxionError.h"

class QFileDevice;

/// Whether a name from outside can be used as it is in a file name, a URL or an entity name.
bool isSafeName(const QString& name);

/// A short safe name that stands for any text.
QString digestName(const QString& text);

PraxionError diskFull();

/// The error for a file that could not be written.
PraxionError writeFailure(const QFileDevice& file);
