#pragma once

#include "features/library/downloads/DownloadStateProviding.h"
#include "ui/views/BasicView.h"

#include <QPointer>

class BookViewModel;

/// Lies over a cover and follows one title: hidden while it is in the cloud, a ring while it downloads,
/// and a check mark once it is on the device. The owner of the cover places it; it shows and hides itself.
class DownloadProgressImageView : public BasicView
{
    Q_OBJECT

public:
    explicit DownloadProgressImageView(QWidget* parent = nullptr);

    /// Follows `book`, which may be null, in place of what it followed. `coverBlurFilterView` is a view
    /// over the cover, which is shown darkened for as long as the download runs.
    void configure(const std::shared_ptr<BookViewModel>& book, BasicView* coverBlurFilterView = nullptr);
    void configure(const DownloadStateProviding& provider, BasicView* coverBlurFilterView = nullptr);

    QSize sizeHint() const override;

signals:
    /// A provider has reported its title on the device.
    void downloadCompleted();

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void reset(BasicView* coverBlurFilterView);
    void showState(const std::optional<DownloadState>& state);
    void paintRing(QPainter& painter, const QRectF& box) const;

    DownloadState m_state;
    QPointer<BasicView> m_coverBlurFilterView;
    Subscriptions m_subscriptions;
};
