#pragma once

#include "features/reader/selection/MenuSubject.h"

class ReaderHost;
class ViewerBookViewController;

/// What the selection menu can do with its subject. Each is called after the menu has closed, and before
/// the selection is cleared. A member of the menu.
class SelectionActions
{
    Q_DECLARE_TR_FUNCTIONS(SelectionActions)

public:
    SelectionActions(ReaderHost& host, MenuSubject subject);

    /// Highlights the selection, or changes the highlight's colour. Its own colour deletes it.
    void applyHighlighter(const LXHighlighter& highlighter) const;
    void openHighlighterSettings() const;
    void addOrViewNote() const;
    void copyText() const;
    void showDefinition() const;
    void searchEncyclopedia() const;
    /// Without a `deckUuid`, the student is asked to name a deck.
    void createFlashcard(const QString& deckUuid) const;
    void startReadAloud() const;

private:
    ReaderHost& m_host;
    ViewerBookViewController& m_view;
    const MenuSubject m_subject;
};
