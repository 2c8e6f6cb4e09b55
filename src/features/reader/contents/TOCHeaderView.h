#pragma once

#include "platform/Job.h"
#include "state/BookViewModel.h"

#include <QWidget>

class BasicButton;
class BasicImageView;
class BasicLabel;

/// The top of the contents panel, which owns it: the cover, the title, the author and the options button.
class TOCHeaderView : public QWidget
{
    Q_OBJECT

public:
    explicit TOCHeaderView(BookViewModelPtr book, QWidget* parent = nullptr);

    /// Makes buttons of the cover and the title, once there is somewhere for them to lead.
    void makeTitlePressable();

    QWidget* cover() const;
    BasicButton* optionsButton() const { return m_optionsButton; }

signals:
    void titlePressed();

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    Job<> loadCover(BookViewModelPtr book);

    BasicImageView* m_cover;
    BasicLabel* m_title;
    BasicButton* m_optionsButton;
};
