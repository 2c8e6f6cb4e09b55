/*
 * Fills a question sheet from a `Question` and stacks its three buttons with the confirming one on
 * top, the extra one in the middle and the cancelling one last.
 */
#include "ui/sheets/AskQuestionThreeViewController.h"

#include "ui/sheets/Question.h"

AskQuestionThreeViewController::AskQuestionThreeViewController(const Question& question,
                                                               const QString& thirdChoice)
{
    addImage(question.overrideImage);
    addTexts(question.title, question.question);
    addStackedButtons({makeButton(question.trueChoice, question.trueTooltip, SheetResponse::Confirm),
                       makeButton(thirdChoice, {}, SheetResponse::Third),
                       makeButton(question.falseChoice, question.falseToolTip, SheetResponse::Cancel)});
}
