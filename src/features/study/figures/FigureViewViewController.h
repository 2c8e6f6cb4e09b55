#pragma once

#include "features/study/figures/FigureScrollView.h"
#include "ui/views/ScrollWheelView.h"

class BasicButton;
class ProgressIndicatorViewController;

/// The figure viewer's upper pane: the picture between the buttons that step to its neighbours.
class FigureViewViewController : public ScrollWheelView
{
    Q_OBJECT

public:
    explicit FigureViewViewController(QWidget* parent = nullptr);

    FigureScrollView* const figureScrollView;

    /// Shows the busy indicator, unless a picture comes soon.
    void expectPicture();
    void showPicture(const FigureImageView::Picture& picture);

    void enableSteps(bool toPrevious, bool toNext);

signals:
    /// -1 for the previous figure, 1 for the next.
    void stepWanted(int distance);

private:
    BasicButton* makeStepButton(const QString& name, int distance);
    void updateArrows();

    BasicButton* const m_previousFigure;
    BasicButton* const m_nextFigure;
    ProgressIndicatorViewController* const m_progress;
    Timer m_loading;
};
