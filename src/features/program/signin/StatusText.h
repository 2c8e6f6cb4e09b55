#pragma once

#include <QWidget>

class BasicLabel;

/// A centred heading over a line of explanation, as the sign-in screens show them.
class StatusText : public QWidget
{
public:
    explicit StatusText(const QString& heading = {}, const QString& description = {});

    void setTexts(const QString& heading, const QString& description);

private:
    BasicLabel* m_heading;
    BasicLabel* m_description;
};
