#pragma once

#include "features/study/flashcards/model/FlashcardCardViewModel.h"
#include "features/study/flashcards/rows/FlashcardRow.h"
#include "platform/Timer.h"

#include <array>

class BasicLabel;
class QBoxLayout;

/// A card in its deck. It shows one side at a time, and a press turns it over.
class FlashcardCardItemCellView : public FlashcardRow
{
    Q_OBJECT

public:
    /// With `showsMark`, a bar at the card's edge tells how it was last marked.
    FlashcardCardItemCellView(FlashcardPanelCoordinator& coordinator, const FlashcardCardViewModel& card,
                              bool showsMark);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    struct Side
    {
        LXFlashcardContentRecord content;
        QWidget* picture = nullptr;
        bool isExpanded = false;
    };

    void makeFace();
    QWidget* makeMark(ProficiencyType mark);
    Side& shownSide() { return m_sides[m_frontShowing ? 0 : 1]; }
    void flipCard();
    void showSide(bool front);
    void toggleMore();
    void updateMoreButton();

    std::array<Side, 2> m_sides;
    QBoxLayout* m_row;
    BasicView* m_face;
    BasicLabel* m_text;
    BasicButton* m_moreButton;
    QString m_markText;
    bool m_frontShowing = true;
    Timer m_turn;
};
