#pragma once

#include "platform/Job.h"

#include <QWidget>

#include <array>

class BasicButton;
class BasicLabel;
class QHBoxLayout;
struct LXFlashcardDeckRecord;

/// The end of a review: how the whole deck is marked, under drifting stars. Owned by the study screen.
class ReviewSummaryView : public QWidget
{
    Q_OBJECT

public:
    explicit ReviewSummaryView(const LXFlashcardDeckRecord& deck, QWidget* parent = nullptr);

    BasicButton* const closeButton;

protected:
    void paintEvent(QPaintEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    struct Star
    {
        QPointF home; ///< As a share of the view's size.
        QPointF drift;
    };

    static QHBoxLayout* makeCounts(const LXFlashcardDeckRecord& deck);
    QRect boxOf(const Star& star) const;
    Job<> moveStars();

    std::array<Star, 20> m_stars;
    LatestJob<> m_drifting;
};
