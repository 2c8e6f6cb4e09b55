#pragma once

#include "platform/Job.h"
#include "ui/images/BasicImageView.h"

/// A title's picture, fitted into whatever room it is given and on white, as the page has it. A placeholder
/// stands in until it has loaded.
class FlashcardPictureView : public BasicImageView
{
public:
    explicit FlashcardPictureView(QWidget* parent = nullptr);

    /// Both drop a picture that is still on its way.
    void load(Task<QPixmap> picture);
    void clear();

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    Job<> showWhenLoaded(Task<QPixmap> picture);

    LatestJob<> m_load;
};
