#pragma once

#include "ui/sheets/MessageView.h"

struct Question;

/// The content of a question sheet: one button, or two of equal width side by side. See `askQuestion`.
class AskQuestionViewController : public MessageView
{
    Q_OBJECT

public:
    explicit AskQuestionViewController(const Question& question);
};
