#pragma once

#include "features/reader/panels/MarginQuestions.h"
#include "platform/Job.h"
#include "ui/views/BasicView.h"

class BasicButton;
class BasicLabel;
class MentivaViewModel;

/// The card that rises from the foot of the page to offer a passage's questions. It lies over the page,
/// since making room for it would move the very passage that it is about. A child of `page`'s parent,
/// owned by `MentivaNudges`.
class MentivaNudgeViewController : public BasicView
{
    Q_OBJECT

public:
    explicit MentivaNudgeViewController(QWidget& page);

    /// Also announces it.
    void configure(const MarginQuestion& point, const MentivaViewModel& model);
    void setOpen(bool open);

signals:
    void openWanted();
    void closeWanted();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    Job<> slideTo(double shown);
    void place();
    void setShadowOpacity(qreal opacity);

    QWidget& m_page;
    MarginQuestion m_point;
    QWidget* const m_icon;
    BasicLabel* const m_title;
    BasicLabel* const m_status;
    BasicButton* const m_openButton;
    BasicButton* const m_closeButton;
    /// How much of its height is in view.
    double m_shown = 0;
    Job<> m_sliding;
};
