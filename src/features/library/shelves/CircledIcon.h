#pragma once

#include "core/DynamicColor.h"

class QWidget;

/// An icon on a disc of twice its size, to decorate a text.
QWidget* makeCircledIcon(const QString& imageName, int circleSide, DynamicColor iconColor,
                         DynamicColor circleColor);
