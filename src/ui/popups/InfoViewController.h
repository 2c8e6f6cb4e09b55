#pragma once

#include <QWidget>

/// The content of a popover that gives a tip: an icon and a few lines on the brand's colour, which the
/// popover takes on.
class InfoViewController : public QWidget
{
public:
    /// `imageName` may be empty.
    explicit InfoViewController(const QString& text, const QString& imageName = {},
                                QWidget* parent = nullptr);

protected:
    void showEvent(QShowEvent* event) override;
};
