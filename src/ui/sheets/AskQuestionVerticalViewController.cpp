/*
 * Fills a question sheet with texts and two stacked buttons, the confirming one on top, and adds
 * no image.
 */
#include "ui/sheets/AskQuestionVerticalViewController.h"

#include "ui/sheets/Question.h"

AskQuestionVerticalViewController::AskQuestionVerticalViewController(const Question& question)
{
    addTexts(question.title, question.question);
    addStackedButtons({makeButton(question.trueChoice, question.trueTooltip, SheetResponse::Confirm),
                       makeButton(question.falseChoice, question.falseToolTip, SheetResponse::Cancel)});
}
