#pragma once

#include "platform/Job.h"
#include "ui/buttons/BasicButton.h"

/// "Previous" or "Next", floating over the start or end of a scrolled chapter. It fades in and out, and
/// grows under the pointer. Owned by the book container.
class PageEndButton : public BasicButton
{
    Q_OBJECT

public:
    static constexpr QSize restingSize{157, 28};
    static constexpr QSize hoverSize{161, 32};

    PageEndButton(const QString& title, const QString& image, const QString& name, QWidget* parent);

    /// Its colours go with the page's, whatever the program's appearance.
    void setOnNightPage(bool isNight);
    void setCenter(QPoint center);
    void setOffered(bool isOffered);

protected:
    void paintBackground(QPainter& painter) override;

private:
    void place();
    Job<> fade();

    QPoint m_center;
    bool m_isOffered = false;
    double m_opacity = 0;
    LatestJob<> m_fade;
};
