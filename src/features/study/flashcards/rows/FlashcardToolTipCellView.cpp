/*
 * Builds one of two study tips and makes it the whole content of the cell. The tip about figures
 * passes a press on as tipPressed. The tip about copying text has nothing to do when pressed, so
 * it is presented as a mere group and loses its special cursor.
 */
#include "features/study/flashcards/rows/FlashcardToolTipCellView.h"

#include "features/study/common/EmptyPage.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>

FlashcardToolTipCellView::FlashcardToolTipCellView(bool titleHasFigures)
{
    // Used both inside the sentence and in the list beside it, so a translation changes both
    // alike.
    const QString control = tr("the figure icon");
    BasicView* tip =
        titleHasFigures
            ? EmptyPage::makeStudyTip(
                tr("Save images, figures, and diagrams to your flashcards by selecting %1 "
                   "in the textfield or hovering over any image in the book.")
                    .arg(control),
                {control})
            : EmptyPage::makeStudyTip(tr("Copy and paste text from the book right into a flashcard"));
    if (titleHasFigures) {
        connect(tip, &BasicView::pressed, this, &FlashcardToolTipCellView::tipPressed);
    } else {
        setAccessibleRole(tip, QAccessible::Grouping);
        tip->unsetCursor();
    }

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(Spacing::medium, Spacing::small, Spacing::medium, Spacing::small);
    layout->addWidget(tip);
    setItemsResponders({tip});
}
