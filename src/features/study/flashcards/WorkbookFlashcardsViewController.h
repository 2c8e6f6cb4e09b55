#pragma once

#include "platform/Subscription.h"

#include <QWidget>

class BasicButton;
class FlashcardDecksViewController;
class FlashcardPanelCoordinator;
class ProgressIndicatorViewController;
class QStackedLayout;
class TabHeader;

/// The workbook's flashcards tab: a header over the decks, or over the cards of one. Owned by the workbook,
/// and gone before its coordinator.
class WorkbookFlashcardsViewController : public QWidget
{
    Q_OBJECT

public:
    explicit WorkbookFlashcardsViewController(FlashcardPanelCoordinator& coordinator);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    /// In the order of `m_pages`.
    enum Page { NoDecks, Decks, Cards };

    void configureHeader();
    QWidget* makeFooter();
    void followCoordinator();
    void followOpenedDeck();
    void showPage();
    void updateHeader();

    FlashcardPanelCoordinator& m_coordinator;
    TabHeader* m_header;
    QStackedLayout* m_pages = nullptr;
    FlashcardDecksViewController* m_decks = nullptr;
    BasicButton* m_backButton = nullptr;
    BasicButton* m_studyButton = nullptr;
    BasicButton* m_addButton = nullptr;
    BasicButton* m_lastSyncButton = nullptr;
    ProgressIndicatorViewController* m_progress = nullptr;
    QWidget* m_footer = nullptr;
    /// The opened deck, or else the last one.
    QString m_visitedDeck;
    Subscriptions m_deckSubscriptions;
};
