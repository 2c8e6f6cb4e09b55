#pragma once

#include "ui/sheets/MessageView.h"

struct Question;

/// The content of a question sheet with a third button, which ends it with `SheetResponse::Third`.
class AskQuestionThreeViewController : public MessageView
{
    Q_OBJECT

public:
    AskQuestionThreeViewController(const Question& question, const QString& thirdChoice);
};
