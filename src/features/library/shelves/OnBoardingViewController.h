#pragma once

#include "ui/views/BasicView.h"

/// A banner that introduces the page it lies on, until it is closed. The page owns it.
class OnBoardingViewController : public BasicView
{
    Q_OBJECT

public:
    struct Content
    {
        QString icon;
        QString welcome;
        QString details;
        QString buttonTitle;
        QString buttonHelp;
    };

    explicit OnBoardingViewController(const Content& content, QWidget* parent = nullptr);

signals:
    void closePressed();
    void buttonPressed();
};
