#pragma once

#include <QWidget>

class BasicLabel;
class BasicSlider;
class PreferencesCoordinator;

/// Sets and follows the scale of fixed pages: a slider from "min" to "max", with the scale in a bubble over
/// its knob.
class ZoomSlider : public QWidget
{
    Q_OBJECT

public:
    ZoomSlider(PreferencesCoordinator& preferences, const QString& name, QWidget* parent = nullptr);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void updateBubble();

    BasicSlider* m_slider;
    BasicLabel* m_bubble;
};
