#pragma once

#include "ui/containers/NoScrollStackViewController.h"

class ReaderHost;

/// The title's decks as the rows of a menu, or one row that offers to make the first. The selection menu and
/// the figure menu each make one for a showing.
class FlashcardMenuViewController : public NoScrollStackViewController
{
    Q_OBJECT

public:
    /// Whether this reader makes flashcards. The first call has the decks fetched.
    static bool isOffered(const ReaderHost& host);

    /// `title` heads the list, unless it is empty. `listName` is for screen readers.
    FlashcardMenuViewController(const ReaderHost& host, const QString& title, const QString& listName);

signals:
    /// Empty when there is no deck yet.
    void deckChosen(const QString& uuid);

private:
    void addHeading(const QString& title);
    void addNoDeckRow();
};
