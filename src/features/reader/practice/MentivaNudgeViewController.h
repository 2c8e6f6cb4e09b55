#pragma once

#include "features/reader/panels/MarginQuestions.h"
#include "platform/Job.h"
#include "ui/views/BasicView.h"

class BasicButton;
class BasicLabel;
class MentivaViewModel;

/// The card in the navigation bar that offers a passage's questions: there it covers no text, and leaves the
/// passage where it is. Owned by `MentivaNudges`.
class MentivaNudgeViewController : public BasicView
{
    Q_OBJECT

public:
    /// `page` gets the focus back.
    explicit MentivaNudgeViewController(QWidget& page);

    void configure(const MarginQuestion& point, const MentivaViewModel& model, bool isAnnounced);
    void setOpen(bool open);

signals:
    void openWanted();
    void closeWanted();

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    Job<> slideTo(double shown);

    QWidget& m_page;
    MarginQuestion m_point;
    QWidget* const m_icon;
    BasicLabel* const m_title;
    BasicLabel* const m_status;
    BasicButton* const m_openButton;
    BasicButton* const m_closeButton;
    /// How much of its width is in view.
    double m_shown = 0;
    LatestJob<> m_sliding;
};
