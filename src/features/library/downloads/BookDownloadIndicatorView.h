#pragma once

#include "platform/Job.h"

#include <QWidget>

/// A thick ring around a stop square that fills whatever size it is given. Its owner supplies the fraction.
class BookDownloadIndicatorView : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

    /// From 0 to 1. While the view is showing, the arc eases towards it.
    void setProgress(double progress);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    double m_shownProgress = 0;
    LatestJob<> m_animation;
};
