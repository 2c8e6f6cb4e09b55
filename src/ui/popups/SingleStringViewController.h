#pragma once

#include "ui/text/BasicLabel.h"

/// The content of a popup that is one text with room around it.
class SingleStringViewController : public BasicLabel
{
public:
    explicit SingleStringViewController(const QString& text, QWidget* parent = nullptr)
        : BasicLabel(text, parent)
    {
        constexpr int margin = 20;
        setContentsMargins(QMargins() + margin);
        setWordWrap(true);
    }
};
