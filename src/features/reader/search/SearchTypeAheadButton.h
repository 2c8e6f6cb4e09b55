#pragma once

#include "ui/buttons/BasicButton.h"
#include "ui/support/AttributedText.h"

/// A suggestion under a search field: a small image, a text of up to three lines, and one line under it.
class SearchTypeAheadButton : public BasicButton
{
    Q_OBJECT

public:
    explicit SearchTypeAheadButton(QWidget* parent = nullptr);

    void setTexts(const AttributedText& top, const AttributedText& bottom);

    QSize sizeHint() const override { return {240, heightForWidth(240)}; }
    int heightForWidth(int width) const override;

protected:
    void paintContent(QPainter& painter) override;

private:
    AttributedText m_top;
    AttributedText m_bottom;
};
