#pragma once

#include "ui/buttons/BasicButton.h"

class TextBlock;

/// An image and a title that may wrap: menu rows and action buttons. Both take the brand colour under the
/// pointer and while the button is selected.
class ButtonWithImageSpace : public BasicButton
{
    Q_OBJECT

public:
    explicit ButtonWithImageSpace(QWidget* parent = nullptr);
    ButtonWithImageSpace(const QString& title, const QString& imageName, QWidget* parent = nullptr);

    /// On at first. Off, the content starts at the leading edge, as in a menu.
    void setCentered(bool centered) { setContentAlignment(centered ? Qt::AlignHCenter : Qt::AlignLeading); }
    /// Puts the image after the title.
    void setTrailing(bool trailing);
    /// On at first. Off, the image stays at its edge of the button.
    void setImageHugsTitle(bool hugs);
    void setImageSpacing(int spacing);
    /// 1 at first; 0 for no limit.
    void setMaxRows(int rows);

    /// Keeps the look that it has under the pointer.
    void setSelected(bool selected) override;
    bool isSelected() const { return m_selected; }

    /// At the button's present width; 0 rows for no limit.
    int titleHeight(int rows) const;

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
    int heightForWidth(int width) const override;

protected:
    /// What image and title leave free, as if from left to right.
    virtual QMargins contentInsets() const;
    virtual QFont titleFont() const { return font(); }
    int imageSpacing() const { return m_imageSpacing; }

    bool showsMouseOver() const override
    {
        return (m_selected && isEnabled()) || BasicButton::showsMouseOver();
    }
    void paintContent(QPainter& painter) override;

private:
    int imageSpace() const;
    int widthAroundTitle() const;
    TextBlock titleBlock(int width, int rows) const;

    int m_imageSpacing = 12;
    int m_maxRows = 1;
    bool m_trailing = false;
    bool m_imageHugsTitle = true;
    bool m_selected = false;
};
