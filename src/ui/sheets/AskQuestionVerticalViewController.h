#pragma once

#include "ui/sheets/MessageView.h"

struct Question;

/// The content of a question sheet whose buttons stand one below the other. See `askVerticalQuestion`.
class AskQuestionVerticalViewController : public MessageView
{
    Q_OBJECT

public:
    explicit AskQuestionVerticalViewController(const Question& question);
};
