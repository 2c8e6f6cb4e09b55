#pragma once

#include <QWidget>

class QVBoxLayout;

/// The margin's help card, which introduces practice questions once for a title.
class MentivaGutterCardViewController : public QWidget
{
    Q_OBJECT

public:
    MentivaGutterCardViewController();

signals:
    void closeWanted();

private:
    void addHeader(const QString& spokenText);
    void addHint(const QString& text);

    QVBoxLayout* const m_column;
};
