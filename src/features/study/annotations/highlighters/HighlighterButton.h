#pragma once

#include "praxion/LXHighlighter.h"
#include "ui/buttons/BasicButton.h"

#include <optional>

/// A button of a filter list that stands for one highlighter.
class HighlighterButton : public BasicButton
{
    Q_OBJECT

public:
    using BasicButton::BasicButton;

    std::optional<LXHighlighter> highlighter;
};
