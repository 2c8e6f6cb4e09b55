#pragma once

#include "ui/views/BasicView.h"

/// A line of help that Tab stops at, so that a screen reader reads its parts as one item of a list. Enter has
/// it read again.
class ReadableRow : public BasicView
{
    Q_OBJECT

public:
    /// Takes `parts`, which go side by side. The last fills the line.
    ReadableRow(const QString& spokenText, const QWidgetList& parts);
};
