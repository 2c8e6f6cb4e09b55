#pragma once

#include <QWidget>

class BasicLabel;

/// The content of the bubble over the page slider: white text on a dark ground, which its popover takes on.
class SliderTooltipViewController : public QWidget
{
    Q_OBJECT

public:
    explicit SliderTooltipViewController(QWidget* parent = nullptr);

    /// Gives the width that the text now has.
    int setText(const QString& text);

protected:
    void showEvent(QShowEvent* event) override;

private:
    BasicLabel* m_label;
};
