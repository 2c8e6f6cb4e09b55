/*
 * Fills a question sheet whose cancelling button comes first in the row, or is left out if it has
 * no title.
 */
#include "ui/sheets/AskQuestionViewController.h"

#include "ui/sheets/Question.h"

AskQuestionViewController::AskQuestionViewController(const Question& question)
{
    addImage(question.overrideImage);
    addTexts(question.title, question.question);

    QList<BasicButton*> buttons;
    if (!question.falseChoice.isEmpty())
        buttons.append(makeButton(question.falseChoice, question.falseToolTip, SheetResponse::Cancel));
    buttons.append(makeButton(question.trueChoice, question.trueTooltip, SheetResponse::Confirm));
    addButtonRow(buttons);
    // The first button is the confirming one if there is no other, and then keeps its prominent
    // look.
    if (question.focusesFalseChoice)
        setFirstFocus(buttons.first());
}
