#pragma once

#include "ui/views/PercentCircleView.h"

class BasicLabel;

/// The ring that fills as a review goes on, around the card's number or, at the end, a check mark.
class ReviewProgressView : public PercentCircleView
{
    Q_OBJECT

public:
    explicit ReviewProgressView(QWidget* parent = nullptr);

    /// `number` counts from 1.
    void showPosition(int number, int count);
    void showComplete();

private:
    BasicLabel* m_position;
    QWidget* m_checkMark;
};
