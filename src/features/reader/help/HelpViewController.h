#pragma once

#include <QWidget>

/// The help sheet's three tiles. Choosing one ends the sheet, which owns this view.
class HelpViewController : public QWidget
{
    Q_OBJECT

public:
    explicit HelpViewController(QWidget* parent = nullptr);

signals:
    void whatsNewChosen();
    void readerOverviewChosen();
    void contactSupportChosen();
};
