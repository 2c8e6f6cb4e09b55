#pragma once

#include "ui/buttons/BasicButton.h"

/// An image and a title, with a switch at the far end of the row. A press announces the new state.
class SwitchRow : public BasicButton
{
    Q_OBJECT

public:
    SwitchRow(const QString& title, const QString& image, QWidget* parent = nullptr);

protected:
    void paintContent(QPainter& painter) override;
};
