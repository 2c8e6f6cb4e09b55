#pragma once

#include "core/AnalyticsEvent.h"
#include "features/study/flashcards/model/FlashcardDeckViewModel.h"
#include "features/study/review/FlashcardDeckReviewViewModel.h"
#include "features/study/review/StudyTable.h"
#include "platform/Timer.h"
#include "ui/views/BasicView.h"

class QStackedLayout;

/// The study screen: takes the student through one deck, card by card, to its summary. The content of a tab
/// or window, which owns it.
class FlashcardReviewViewController : public BasicView
{
    Q_OBJECT

public:
    explicit FlashcardReviewViewController(FlashcardDeckViewModelPtr deck, QWidget* parent = nullptr);
    ~FlashcardReviewViewController() override;

signals:
    void closeWanted();

private:
    void buildMenus();
    void bindControls();
    void setScene(StudyTable::Scene scene);

    Job<> chooseStudyMode();
    void startReview(ReviewType type);
    void restartReview(bool shuffled);
    void step(int distance);
    void showPosition();
    void showSide();
    void flipCard();
    Job<> mark(ProficiencyType type);
    void showSummaryMenu();
    Job<> showSummary();

    void announce(const QString& message, QWidget* toFocus);
    void log(AnalyticsEvent event) const;

    const FlashcardDeckViewModelPtr m_deck;
    QStackedLayout* m_pages;
    StudyTable* m_table;
    BasicButton* m_reviewAllButton = nullptr;
    BasicButton* m_reviewWeakButton = nullptr;
    BasicButton* m_doneButton = nullptr;

    std::optional<FlashcardDeckReviewViewModel> m_review;
    bool m_frontShowing = true;

    /// Changes the face while a flip or a slide has it out of sight.
    Timer m_faceChange;
    int m_announcementCount = 0;
};
