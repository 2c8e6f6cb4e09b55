/*
 * A fixed-size round button that leaves the background empty and hands its content to a
 * replaceable function, so that one class serves notes, questions and the help star.
 */
#pragma once

#include "ui/buttons/BasicButton.h"

/// A round button in the margin, which owns it.
class MarginButton : public BasicButton
{
    Q_OBJECT

public:
    static constexpr int side = 36;

    using Face = std::function<void(QPainter&, const QRect&)>;

    static Face noteFace(QColor color, bool isShared);
    static Face starFace();

    explicit MarginButton(QWidget* parent = nullptr);

    void setFace(Face face);

protected:
    void paintBackground(QPainter&) override {}
    void paintContent(QPainter& painter) override;

private:
    Face m_face;
};
