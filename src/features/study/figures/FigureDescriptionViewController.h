#pragma once

#include <QWidget>

class BasicLabel;
class BasicScrollView;

/// The figure viewer's lower pane: the caption, which scrolls when it is long, and the way back to the page.
class FigureDescriptionViewController : public QWidget
{
    Q_OBJECT

public:
    explicit FigureDescriptionViewController(QWidget* parent = nullptr);

    void setFigureText(const QString& title, const QString& description);

signals:
    void viewInBookPressed();

private:
    BasicScrollView* const m_scrollView;
    BasicLabel* const m_figureTitle;
    BasicLabel* const m_figureDescription;
};
