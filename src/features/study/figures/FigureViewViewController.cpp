/*
 * Lays out the picture between two step buttons and turns presses and scrolling into stepWanted(),
 * without knowing which figures there are. Its owner calls expectPicture() before loading,
 * showPicture() when loading has ended, even without a picture, and enableSteps() when the
 * neighbours change.
 */
#include "features/study/figures/FigureViewViewController.h"

#include "ui/buttons/BasicButton.h"
#include "ui/containers/ProgressIndicatorViewController.h"

#include <QGridLayout>

namespace {

constexpr auto waitBeforeProgress = 1s;
constexpr int stepButtonSide = 40;
constexpr int arrowSide = 24;

} // namespace

FigureViewViewController::FigureViewViewController(QWidget* parent)
    : ScrollWheelView(parent), figureScrollView(new FigureScrollView),
      m_previousFigure(makeStepButton(tr("Previous Figure"), -1)),
      m_nextFigure(makeStepButton(tr("Next Figure"), 1)), m_progress(new ProgressIndicatorViewController)
{
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(QMargins() + Spacing::small);
    grid->setSpacing(Spacing::small);
    grid->addWidget(m_previousFigure, 0, 0);
    grid->addWidget(figureScrollView, 0, 1);
    // Shares the picture's cell and is added after it, so it lies on top.
    grid->addWidget(m_progress, 0, 1, Qt::AlignCenter);
    grid->addWidget(m_nextFigure, 0, 2);

    connect(this, &ScrollWheelView::onScrollLeft, this, [this] { emit stepWanted(-1); });
    connect(this, &ScrollWheelView::onScrollRight, this, [this] { emit stepWanted(1); });
    connect(this, &BasicView::enteredTrackingArea, this, &FigureViewViewController::updateArrows);
    connect(this, &BasicView::leftTrackingArea, this, &FigureViewViewController::updateArrows);
}

void FigureViewViewController::expectPicture()
{
    m_loading.start(waitBeforeProgress, [this] { m_progress->showProgress(true); });
}

void FigureViewViewController::showPicture(const FigureImageView::Picture& picture)
{
    m_loading.stop();
    m_progress->showProgress(false);
    figureScrollView->setPicture(picture);
}

void FigureViewViewController::enableSteps(bool toPrevious, bool toNext)
{
    // Comes before the disabling, which would take the focus from the button. At the last figure,
    // for instance, a focused Next button hands it to the picture.
    if ((!toPrevious && m_previousFigure->hasFocus()) || (!toNext && m_nextFigure->hasFocus()))
        figureScrollView->imageView->setFocus();
    m_previousFigure->setEnabled(toPrevious);
    m_nextFigure->setEnabled(toNext);
}

// Runs while the constructor is still setting the members, so it only connects updateArrows(),
// which reads both buttons, and does not call it. The button gets its parent when the grid takes
// it in.
BasicButton* FigureViewViewController::makeStepButton(const QString& name, int distance)
{
    auto* button = new BasicButton;
    button->setToolTip(name);
    button->setFixedSize(stepButtonSide, stepButtonSide);
    button->setCornerRadius(stepButtonSide / 2.0);
    connect(button, &BasicButton::pressed, this, [=, this] { emit stepWanted(distance); });
    connect(button, &BasicButton::focusChange, this, &FigureViewViewController::updateArrows);
    return button;
}

/// The buttons work while their arrows are hidden, too.
void FigureViewViewController::updateArrows()
{
    const bool shows = isHovered() || m_previousFigure->hasFocus() || m_nextFigure->hasFocus();
    const auto arrow = [&](bool pointsLeft) { return !shows ? "" : pointsLeft ? "arrow_l" : "arrow_r"; };
    // Right to left, the grid puts the previous figure's button on the right, so its arrow points
    // right.
    m_previousFigure->setImage(arrow(isLeftToRight()), arrowSide);
    m_nextFigure->setImage(arrow(isRightToLeft()), arrowSide);
}
