#pragma once

#include "state/BookViewModel.h"
#include "ui/buttons/BasicButton.h"

class BasicImageView;
class BasicView;
class DownloadProgressImageView;

/// The cover at the head of the details panel, with the title's download ring on it. It grows a little
/// under the pointer.
class BookCoverButton : public BasicButton
{
    Q_OBJECT

public:
    explicit BookCoverButton(QWidget* parent = nullptr);

    void configure(const BookViewModelPtr& book);

private:
    Job<> loadCover(BookViewModelPtr book);
    void growTo(double growth);
    void layOut();

    BasicImageView* m_picture;
    BasicView* m_dimming;
    DownloadProgressImageView* m_ring;
    double m_growth = 0;
    LatestJob<> m_coverLoad;
    LatestJob<> m_growing;
    Subscriptions m_subscriptions;
};
