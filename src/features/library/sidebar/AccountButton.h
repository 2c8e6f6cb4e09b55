#pragma once

#include "ui/buttons/BasicButton.h"

/// Shows who is signed in, at the foot of the sidebar: initials, name and e-mail address.
class AccountButton : public BasicButton
{
    Q_OBJECT

public:
    AccountButton(const QString& firstName, const QString& lastName, const QString& email,
                  QWidget* parent = nullptr);

    QSize sizeHint() const override;

protected:
    void paintContent(QPainter& painter) override;

private:
    QString m_name;
    QString m_email;
    QString m_initials;
};
