#pragma once

#include <QWidget>

class BasicButton;
class QVBoxLayout;

/// A column of large choices in the middle of the card box.
class CardMenu : public QWidget
{
public:
    explicit CardMenu(QWidget* parent = nullptr);

    BasicButton* addChoice(const QString& title, const QString& image, const QString& toolTip = {});

    /// Set apart, below the choices.
    void addEnding(BasicButton* button);

private:
    QVBoxLayout* m_column;
};

/// The look of "Done" and "Close".
BasicButton* makeEndingButton(const QString& title, const QString& toolTip);
