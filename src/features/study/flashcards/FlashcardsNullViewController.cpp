/*
 * Builds the whole page in the constructor: a heading, an introductory line and three hints, each
 * with an icon name and a text on copying, figures or highlights.
 */
#include "features/study/flashcards/FlashcardsNullViewController.h"

FlashcardsNullViewController::FlashcardsNullViewController()
{
    addHeading(tr("Create a new deck and add cards with key terms and images right from the book."));
    addInstructions(tr("Some ways to create a flashcard:"));
    addHint("search_copy", tr("Copy and paste text from the book right into a flashcard"));
    addHint("search_figure", tr("Hover over any image to add it directly to a card"));
    addHint("workbook-empty-highlight",
            tr("Select a created highlight in the book to send it right to a card"));
}
