#pragma once

#include "ui/buttons/BasicButton.h"

/// A toolbar's round image button with two looks, such as one for an open panel and one at rest.
class TintedImageButton : public BasicButton
{
    Q_OBJECT

public:
    explicit TintedImageButton(QWidget* parent = nullptr);
    TintedImageButton(const QString& imageName, const QString& toolTip, QWidget* parent = nullptr);

    /// Without a colour, an image takes the text's. An empty name changes nothing.
    void setBaseImage(const QString& name, std::optional<DynamicColor> color = {}, bool onCircle = false);
    void setAltImage(const QString& name, std::optional<DynamicColor> color = {});

    /// On at first.
    void setUsingBaseImage(bool usingBase);

protected:
    void paintBackground(QPainter& painter) override;

private:
    struct Tinted
    {
        QString name;
        std::optional<DynamicColor> color;
        bool onCircle = false;
    };

    const Tinted& current() const { return m_usingBaseImage || m_alt.name.isEmpty() ? m_base : m_alt; }
    void replace(Tinted& look, const Tinted& replacement);

    Tinted m_base;
    Tinted m_alt;
    bool m_usingBaseImage = true;
};
