#pragma once

#include "ui/support/Surface.h"

class QWidget;

/// The surface of a text field as its state has it: the border shows where the caret is.
Surface surfaceOf(const QWidget& field, Surface atRest);
