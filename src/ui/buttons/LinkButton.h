#pragma once

#include "ui/buttons/BasicButton.h"

/// A button that looks like a link, under a pointing hand.
class LinkButton : public BasicButton
{
    Q_OBJECT

public:
    explicit LinkButton(const QString& title = {}, QWidget* parent = nullptr);
};
