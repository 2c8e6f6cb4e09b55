#pragma once

#include <QPixmap>
#include <QWidget>

/// Covers the renderer until the first page has loaded. Owned by the reader view.
class Placeholder : public QWidget
{
public:
    explicit Placeholder(QWidget* parent);

    void setLook(const QPixmap& image, const QColor& background);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QPixmap m_image;
    QColor m_background = Qt::white;
};
