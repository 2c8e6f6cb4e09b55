#pragma once

#include "ui/buttons/PageRowButton.h"

/// A search hit: two lines of its text at most, and its page.
class SearchResultsTextButton : public PageRowButton
{
    Q_OBJECT

public:
    explicit SearchResultsTextButton(QWidget* parent = nullptr) : PageRowButton(parent) {}

    int heightForWidth(int width) const override;

protected:
    void paintContent(QPainter& painter) override;

private:
    int excerptWidth(int rowWidth) const;
};
