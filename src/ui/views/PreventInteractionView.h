#pragma once

#include "ui/views/BasicView.h"

/// An overlay that keeps the mouse from whatever is under it.
class PreventInteractionView : public BasicView
{
    Q_OBJECT

public:
    explicit PreventInteractionView(QWidget* parent = nullptr);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
};
