#pragma once

#include "state/BookViewModel.h"

#include <QWidget>

/// "Check for Book Updates" and "Remove from Device" under a line, at the foot of a title's details. It shows
/// itself while the title is on the device.
class DeviceCopyActionsView : public QWidget
{
    Q_OBJECT

public:
    DeviceCopyActionsView(const BookViewModel& book, QWidget* parent);

signals:
    void checkForUpdatesPressed();
    void removePressed();

protected:
    void paintEvent(QPaintEvent* event) override;
};
