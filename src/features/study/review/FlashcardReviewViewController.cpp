/*
 * Leads the student from the choice of cards through the cards themselves to a menu and a summary.
 * chooseStudyMode loads the deck, startReview creates m_review, and restartReview begins a pass
 * through it, so whatever reads m_review has to come after startReview. step and flipCard change
 * the position or m_frontShowing at once, while the face follows in showSide, which m_faceChange
 * runs during the motion. announce then moves the focus, with a delay.
 */
#include "features/study/review/FlashcardReviewViewController.h"

#include "core/AnalyticsLogger.h"
#include "core/Colors.h"
#include "features/study/review/CardBox.h"
#include "features/study/review/CardFace.h"
#include "features/study/review/CardMenu.h"
#include "features/study/review/MarkButtons.h"
#include "features/study/review/ReviewProgressView.h"
#include "features/study/review/ReviewSummaryView.h"
#include "platform/Announcements.h"
#include "platform/Appearance.h"
#include "state/ErrorMessage.h"
#include "ui/buttons/BasicButton.h"
#include "ui/sheets/Question.h"
#include "ui/support/Accessibility.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/ViewAnimations.h"

#include <QStackedLayout>

using Scene = StudyTable::Scene;

namespace {

constexpr auto announcementDelay = 1s;
constexpr auto motionDuration = 500ms;
// Half of motionDuration, so that the side changes in the middle of the flip. The two have to be
// changed together.
constexpr auto flipChangeDelay = 250ms;
constexpr auto slideChangeDelay = 200ms;

// With reduced motion the new side is shown without this wait.
std::chrono::milliseconds unlessMotionIsReduced(std::chrono::milliseconds wait)
{
    return Appearance::shared().reducedMotion.value() ? 0ms : wait;
}

} // namespace

FlashcardReviewViewController::FlashcardReviewViewController(FlashcardDeckViewModelPtr deck, QWidget* parent)
    : BasicView(parent), m_deck(std::move(deck)), m_pages(new QStackedLayout(this)),
      m_table(new StudyTable(m_deck->book, m_deck->deck.title))
{
    setBackgroundColor(Colors::PaletteAllOnes);
    setUseBasicFocusMe(false); // it only holds the focus between two scenes
    setAccessibleRole(this, QAccessible::Pane, tr("Flashcards"));
    m_pages->addWidget(m_table);
    buildMenus();
    bindControls();

    m_deck->applyConfidenceFilter(ViewByConfidenceOptions::all);
    // The constructor doesn't wait for this job, so it can return before the deck is loaded and a
    // scene is chosen.
    chooseStudyMode();
}

/// The deck's list in the reader has followed the choice, and weak cards that are now known would be missing.
FlashcardReviewViewController::~FlashcardReviewViewController()
{
    m_deck->applyConfidenceFilter(ViewByConfidenceOptions::all);
}

void FlashcardReviewViewController::buildMenus()
{
    // The titles contain the numbers of cards, so chooseStudyMode sets them once the deck is
    // loaded.
    m_reviewAllButton = m_table->studyMenu->addChoice({}, "flashcards_icon");
    m_reviewWeakButton = m_table->studyMenu->addChoice({}, "sad");
    connect(m_reviewAllButton, &BasicButton::pressed, this, [this] {
        log(AnalyticsEvent::flashcards_filter_all);
        startReview(ReviewType::all);
    });
    connect(m_reviewWeakButton, &BasicButton::pressed, this, [this] {
        log(AnalyticsEvent::flashcards_filter_weak);
        startReview(ReviewType::weak);
    });

    CardMenu& menu = *m_table->summaryMenu;
    connect(menu.addChoice(tr("Repeat"), "repeat blue", tr("Start deck over")), &BasicButton::pressed, this,
            [this] { restartReview(false); });
    connect(menu.addChoice(tr("Shuffle"), "shuffle blue", tr("Shuffle deck and start over")),
            &BasicButton::pressed, this, [this] { restartReview(true); });
    connect(menu.addChoice(tr("Reset"), "reset", tr("Choose cards to study")), &BasicButton::pressed, this,
            [this] { chooseStudyMode(); });
    m_doneButton = makeEndingButton(tr("Done"), tr("Proceed to summary"));
    menu.addEnding(m_doneButton);
    connect(m_doneButton, &BasicButton::pressed, this, [this] { showSummary(); });
}

void FlashcardReviewViewController::bindControls()
{
    connect(m_table->face, &CardFace::flipWanted, this, &FlashcardReviewViewController::flipCard);
    connect(m_table->marks, &MarkButtons::marked, this, [this](ProficiencyType type) { mark(type); });
    connect(m_table->previousButton, &BasicButton::pressed, this, [this] { step(-1); });
    connect(m_table->nextButton, &BasicButton::pressed, this, [this] { step(1); });
    connect(m_table->repeatButton, &BasicButton::pressed, this, [this] { restartReview(false); });
    connect(m_table->shuffleButton, &BasicButton::pressed, this, [this] { restartReview(true); });
}

void FlashcardReviewViewController::setScene(Scene scene)
{
    // A flip or step may still be waiting to show its side. Its showSide would run after the
    // change of scene and count as a newer announcement, which would silence the one for the new
    // scene.
    m_faceChange.stop();
    // Or the focus would wander through each control that is hidden.
    if (scene != m_table->scene() && isAncestorOf(window()->focusWidget()))
        setFocus();
    m_table->setScene(scene);
}

Job<> FlashcardReviewViewController::chooseStudyMode()
{
    co_await m_deck->load();
    const int count = int(m_deck->deck.cards.size());
    const int known = m_deck->latestProficiencyCount(ProficiencyType::iKnowIt);
    if (count == 0) {
        setScene(Scene::NoCards);
        announce(tr("No cards to study"), this);
    } else if (known > 0 && known < count) {
        m_reviewAllButton->setTitle(tr("Study all cards (%1)").arg(count));
        m_reviewWeakButton->setTitle(tr("Study weak cards (%1)").arg(count - known));
        setScene(Scene::StudyMenu);
        announce(tr("Study all or weak menu shown"), m_reviewAllButton);
    } else {
        startReview(ReviewType::all);
    }
}

void FlashcardReviewViewController::startReview(ReviewType type)
{
    // Replaces the former review together with its order and position. Repeat and Shuffle keep the
    // review and so its choice of cards.
    m_review.emplace(*m_deck, type);
    m_deck->applyConfidenceFilter(ViewByConfidenceOptions(type));
    restartReview(false);
}

void FlashcardReviewViewController::restartReview(bool shuffled)
{
    // showPosition and showSide read the current card, so they need at least one.
    if (m_review->reviewCount() == 0)
        return setScene(Scene::NoCards);
    shuffled ? m_review->shuffle() : m_review->repeatReview();
    setScene(Scene::Card);
    showPosition();
    showSide();
}

void FlashcardReviewViewController::step(int distance)
{
    // Checked before m_review is touched, which is empty until a review has started.
    if (m_table->scene() != Scene::Card)
        return;
    // The index is refused at both ends. With five cards, a step forward from index 4 asks for 5
    // and opens the summary menu; a step back from index 0 asks for -1 and does nothing.
    if (!m_review->setCurrentCard(m_review->cardIndex() + distance))
        return distance > 0 ? showSummaryMenu() : void();

    showPosition();
    // The direction is mirrored for languages written from right to left: the argument is true for
    // a step forward in a left-to-right layout and for a step back in a right-to-left one.
    animateSlideAcross(m_table->cardBox, (distance > 0) == isLeftToRight(), motionDuration);
    // showSide looks up the current card when it runs, so after several quick steps it shows the
    // card that was reached last.
    m_faceChange.start(unlessMotionIsReduced(slideChangeDelay), [this] { showSide(); });
}

void FlashcardReviewViewController::showPosition()
{
    const int number = m_review->cardIndex() + 1;
    const bool isLast = number == m_review->reviewCount();
    // Each card starts with its front, even if the previous one was left on its back.
    m_frontShowing = true;
    m_table->progress->showPosition(number, m_review->reviewCount());
    m_table->marks->showMark(m_review->currentReviewedFlashcard().proficiencyType());
    m_table->nextButton->setToolTip(isLast ? tr("Show summary menu") : tr("Show next card"));
    // The focus has to move before the button is hidden, or Qt would pass it on to whichever
    // control comes next.
    if (number == 1 && m_table->previousButton->hasFocus())
        m_table->nextButton->setFocus();
    m_table->previousButton->setVisible(number > 1);
}

void FlashcardReviewViewController::showSide()
{
    // After a flip this is still the same card, so its pictures aren't loaded again.
    m_table->face->setCard(m_review->currentReviewedFlashcard().card());
    m_table->face->showSide(m_frontShowing);
    announce(m_frontShowing ? tr("Front of card shown") : tr("Back of card shown"), m_table->face);
}

void FlashcardReviewViewController::flipCard()
{
    if (m_table->scene() != Scene::Card)
        return;
    log(AnalyticsEvent::flashcards_frontback_toggle);
    // Changed at once and not when the side appears, so a second flip during the motion leads back
    // to the first side.
    m_frontShowing = !m_frontShowing;
    m_table->face->nameFlipButton(m_frontShowing);
    m_table->face->flipButton->setFocus();
    animateFlip(m_table->cardBox, motionDuration);
    m_faceChange.start(unlessMotionIsReduced(flipChangeDelay), [this] { showSide(); });
}

Job<> FlashcardReviewViewController::mark(ProficiencyType type)
{
    try {
        co_await m_review->currentReviewedFlashcard().markProficiency(type);
    } catch (const std::exception& error) {
        // The card is looked up again because the student may have gone on while the answer was
        // being stored. The buttons return to the stored mark of the card that is current now.
        m_table->marks->showMark(m_review->currentReviewedFlashcard().proficiencyType());
        const auto [title, description] = errorMessage(tr("Your answer could not be saved"), error);
        presentError(this, title, description);
    }
}

void FlashcardReviewViewController::showSummaryMenu()
{
    setScene(Scene::SummaryMenu);
    m_table->progress->showComplete();
    announce(tr("Summary menu shown"), m_doneButton);
}

Job<> FlashcardReviewViewController::showSummary()
{
    // Covers the time of loading, and also stops a change of side that is still waiting.
    setScene(Scene::Loading);
    m_deck->applyConfidenceFilter(ViewByConfidenceOptions::all);
    co_await m_deck->load(); // for the marks that have just been given
    auto* summary = new ReviewSummaryView(m_deck->deck);
    connect(summary->closeButton, &BasicButton::pressed, this, &FlashcardReviewViewController::closeWanted);
    // The summary is a page of the outer layout, beside the table and not one of its scenes.
    // addWidget takes it over and returns its index, which is shown at once.
    m_pages->setCurrentIndex(m_pages->addWidget(summary));
    announce(tr("Flashcard review summary shown"), summary->closeButton);
}

/// Only the latest counts, and only while the student has done nothing else and is still looking.
void FlashcardReviewViewController::announce(const QString& message, QWidget* toFocus)
{
    moveFocusAfter(announcementDelay, this, [=, this, number = ++m_announcementCount] {
        // Three calls within the delay take the numbers 1, 2 and 3. When the first two come due
        // the count is already 3, so they do nothing and only the third moves the focus and
        // speaks.
        if (number != m_announcementCount || !toFocus->isVisible())
            return;
        toFocus->setFocus();
        // In a window that isn't active the focus is still set, ready for the student's return,
        // but nothing is spoken.
        if (isActiveWindow())
            announceForAccessibility(message);
    });
}

void FlashcardReviewViewController::log(AnalyticsEvent event) const
{
    logEvent(event, {{"lxbid", m_deck->book->id()}});
}
