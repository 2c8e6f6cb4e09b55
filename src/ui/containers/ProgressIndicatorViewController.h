#pragma once

#include "platform/Timer.h"

#include <QWidget>

class QProgressBar;

enum class ProgressType { FiveDots, Circle, Bar, Wheel, ThreeDots };

/// The busy indicator, named "Please Wait..." unless told otherwise. Put it in a layout: it has its
/// style's size, starts hidden, and animates only while it is on screen.
class ProgressIndicatorViewController : public QWidget
{
    Q_OBJECT

public:
    explicit ProgressIndicatorViewController(ProgressType type = ProgressType::FiveDots,
                                             QWidget* parent = nullptr);

    void showProgress(bool show) { setVisible(show); }

    /// What a screen reader calls the indicator. An empty text restores the default.
    void setProgressLabel(const QString& text);

    /// Fills the `Bar` style, which is indeterminate until then.
    void setProgress(double value, double maximum = 1);

    ProgressType progressType() const { return m_type; }
    bool isAnimating() const { return m_frames.isActive(); }

signals:
    /// The disc of the `ThreeDots` style was clicked.
    void pressed();

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    const ProgressType m_type;
    QProgressBar* m_bar = nullptr;
    Timer m_frames;
    std::chrono::milliseconds m_start{};
};
