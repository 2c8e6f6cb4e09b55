#pragma once

#include "ui/containers/TabbedViewController.h"

class ReadAloudViewModel;

/// The content of the read-aloud settings window, as high as its selected tab needs. Made for one showing.
class ReadAloudPreferencesViewController : public TabbedViewController
{
    Q_OBJECT

public:
    explicit ReadAloudPreferencesViewController(ReadAloudViewModel& model, QWidget* parent = nullptr);

protected:
    bool event(QEvent* event) override;

private:
    void fitToPane();

    QList<Tab> m_tabs;
};
