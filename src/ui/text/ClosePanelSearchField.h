#pragma once

#include "ui/text/BasicSearchField.h"

/// A search field whose owner closes a panel when it takes the focus.
class ClosePanelSearchField : public BasicSearchField
{
    Q_OBJECT

public:
    explicit ClosePanelSearchField(QWidget* parent = nullptr);

signals:
    void becameFirst();
};
