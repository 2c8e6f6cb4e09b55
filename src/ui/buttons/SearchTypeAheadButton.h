#pragma once

#include "ui/buttons/BasicButton.h"
#include "ui/support/AttributedText.h"

/// A suggestion under a search field: a small image and two lines.
class SearchTypeAheadButton : public BasicButton
{
    Q_OBJECT

public:
    explicit SearchTypeAheadButton(QWidget* parent = nullptr);

    void setTexts(const AttributedText& top, const AttributedText& bottom);

    QSize sizeHint() const override { return {240, 48}; }

protected:
    void paintContent(QPainter& painter) override;

private:
    AttributedText m_top;
    AttributedText m_bottom;
};
