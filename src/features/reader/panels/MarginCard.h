#pragma once

#include "ui/views/BasicView.h"

/// The base of the cards in the margin: a rounded body with a coloured line along its leading edge. Its
/// contents margins leave room for the line, so a layout needs none of its own. The margin, which owns it,
/// paints its shadow.
class MarginCard : public BasicView
{
    Q_OBJECT

public:
    static constexpr int cornerRadius = 10;

    explicit MarginCard(QWidget* parent = nullptr);

    /// `meaning` is the line's tooltip.
    void setLine(DynamicColor color, const QString& meaning);

    /// Whether its shadow answers the pointer. On at first.
    bool liftsUnderPointer = true;

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    BasicView* m_line;
};
