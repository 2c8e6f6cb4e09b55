#pragma once

#include "ui/buttons/PageRowButton.h"

#include <QPixmap>

/// A figure that a search found: its thumbnail, title, caption and page.
class SearchResultsFigureButton : public PageRowButton
{
    Q_OBJECT

public:
    explicit SearchResultsFigureButton(QWidget* parent = nullptr);

    void layoutFigureImage(const QPixmap& image);
    /// 0 lines for no limit.
    void setCaption(const AttributedText& caption, int maxLines = 5);

    /// Down to the end of the text or of the thumbnail, without the bottom margin.
    int titleHeight() const { return contentBottom(width()); }
    int heightForWidth(int width) const override;

    /// What is left for the texts.
    int columnWidth(int rowWidth) const;

protected:
    void paintContent(QPainter& painter) override;

private:
    int captionTop(int rowWidth) const;
    int contentBottom(int rowWidth) const;

    QPixmap m_thumbnail;
    AttributedText m_caption;
    int m_maxCaptionLines = 5;
};
