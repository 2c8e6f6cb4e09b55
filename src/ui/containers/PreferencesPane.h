#pragma once

#include <QWidget>

class QVBoxLayout;

/// A column of controls under headings: the base of a tab of the sheet or of the Settings window.
class PreferencesPane : public QWidget
{
    Q_OBJECT

protected:
    explicit PreferencesPane(QWidget* parent);

    /// A heading over `content`, to be added to the column or to a row of sections.
    static QVBoxLayout* section(const QString& heading, QWidget* content);
    static QVBoxLayout* section(const QString& heading, const QList<QWidget*>& rows);

    void addDivider();

    QVBoxLayout* const m_column;
};
