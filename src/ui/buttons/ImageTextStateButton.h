#pragma once

#include "ui/buttons/ButtonWithImageSpace.h"

/// A framed button whose fill, title colour and image all tell whether it is on.
class ImageTextStateButton : public ButtonWithImageSpace
{
    Q_OBJECT

public:
    struct StateLook
    {
        DynamicColor fill;
        DynamicColor text;
    };

    explicit ImageTextStateButton(const QString& title = {}, QWidget* parent = nullptr);

    void setImages(const QString& unselected, const QString& selected);
    void setLooks(StateLook off, StateLook on);

private:
    void showState();

    StateLook m_off;
    StateLook m_on;
    QString m_unselectedImage;
    QString m_selectedImage;
};
