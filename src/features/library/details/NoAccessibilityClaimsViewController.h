#pragma once

#include <QWidget>

/// The details panel's second tab for a side-loaded title, of which the service knows nothing.
class NoAccessibilityClaimsViewController : public QWidget
{
    Q_OBJECT

public:
    explicit NoAccessibilityClaimsViewController(QWidget* parent = nullptr);
};
