#pragma once

#include "ui/text/BasicLabel.h"

/// A label that screen readers know as a heading.
class HeaderTextField : public BasicLabel
{
    Q_OBJECT

public:
    explicit HeaderTextField(const QString& text = {}, QWidget* parent = nullptr);
};
