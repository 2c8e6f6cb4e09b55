#pragma once

#include <QProxyStyle>

/// Fusion, with scroll bars that are a slim handle and nothing else. The application owns it.
class InterfaceStyle : public QProxyStyle
{
public:
    InterfaceStyle() : QProxyStyle("Fusion") {}

    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                         const QWidget* widget) const override;
    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override;
};
