#pragma once

#include "ui/buttons/BasicButton.h"

/// A text button of a fixed size whose two colours swap under the pointer. It acts without a wait.
class SquareBorderedButton : public BasicButton
{
    Q_OBJECT

public:
    SquareBorderedButton(const QString& title, QSize size, DynamicColor foreground, DynamicColor background,
                         QWidget* parent = nullptr);
};
