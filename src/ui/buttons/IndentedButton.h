#pragma once

#include "ui/buttons/BorderedBasicButton.h"

/// A recent search in the library's search box. Without a title, it shows nothing.
class IndentedButton : public BorderedBasicButton
{
    Q_OBJECT

public:
    explicit IndentedButton(const QString& title = {}, QWidget* parent = nullptr);

protected:
    void paintEvent(QPaintEvent* event) override;
};
