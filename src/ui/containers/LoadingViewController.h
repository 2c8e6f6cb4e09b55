#pragma once

#include <QWidget>

/// Stands in for content that is on its way: the five dots, in the middle.
class LoadingViewController : public QWidget
{
    Q_OBJECT

public:
    explicit LoadingViewController(QWidget* parent = nullptr);
};
