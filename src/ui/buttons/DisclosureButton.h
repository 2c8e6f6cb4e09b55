#pragma once

#include "platform/Job.h"
#include "ui/buttons/BasicButton.h"

/// The chevron that expands a row. It is on while the row is expanded, and turns over as that changes.
class DisclosureButton : public BasicButton
{
    Q_OBJECT
    Q_PROPERTY(qreal angle READ angle WRITE setAngle)

public:
    static constexpr qreal collapsedAngle = 0;
    static constexpr qreal expandedAngle = 180;

    explicit DisclosureButton(QWidget* parent = nullptr);

    /// A sideways chevron on a raised circle, for a side panel.
    void setLargeDisclosure(DynamicColor circleColor);

    /// In degrees. Setting it ends a turn that is under way.
    qreal angle() const { return m_angle; }
    void setAngle(qreal degrees);

protected:
    void paintBackground(QPainter& painter) override;
    void paintContent(QPainter& painter) override;

private:
    void turn(bool expanded);

    LatestJob<> m_turning;
    std::optional<DynamicColor> m_circleColor;
    qreal m_angle = collapsedAngle;
};
