#pragma once

#include <QWidget>

class UserState;

/// The head of the home page. It greets the student and, until that is dismissed, introduces the program.
class WelcomeBanner : public QWidget
{
    Q_OBJECT

public:
    WelcomeBanner(const QString& brand, UserState& userState, QWidget* parent = nullptr);

signals:
    void featuresRequested();

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    QWidget* makeIntroduction(const QString& brand, UserState& userState);
    QRect pictureRect() const;
};
