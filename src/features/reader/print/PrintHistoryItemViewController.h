#pragma once

#include <QWidget>

struct PrintJob;

/// One earlier job in the print sheet's history.
class PrintHistoryItemViewController : public QWidget
{
    Q_OBJECT

public:
    explicit PrintHistoryItemViewController(const PrintJob& job, QWidget* parent = nullptr);

signals:
    void printAgainPressed();
};
