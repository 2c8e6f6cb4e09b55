#pragma once

#include "ui/buttons/BasicButton.h"

/// One row of a popup menu: an image and a title, highlighted under the pointer and when focused. Up
/// and Down go to the neighbouring rows. Connect to `pressed`, and to `focusChange` if need be.
class SingleButtonViewController : public BasicButton
{
    Q_OBJECT

public:
    explicit SingleButtonViewController(const QString& title, const QString& image = {},
                                        QWidget* parent = nullptr);

    QSize sizeHint() const override;

protected:
    bool showsMouseOver() const override;
    void keyPressEvent(QKeyEvent* event) override;
};
