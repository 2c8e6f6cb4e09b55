#pragma once

#include "ui/containers/NoScrollStackViewController.h"

#include <functional>

class BasicButton;

/// The content of a popup menu whose rows each close it and then act. Owned by its popup.
class MenuRows : public NoScrollStackViewController
{
    Q_OBJECT

public:
    struct Row
    {
        QString title;
        QString image = {};
        QString toolTip = {};
        bool enabled = true;
    };

    explicit MenuRows(QWidget* parent = nullptr);

    /// `chosen` does not run once `owner` has gone.
    BasicButton* addRow(const Row& row, const QObject* owner, std::function<void()> chosen);
};
