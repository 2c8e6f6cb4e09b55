#pragma once

#include <QWidget>

class QLabel;
class QVBoxLayout;

/// What the citation and link sheets have in common: a text in a box, under which one button copies it
/// and ends the sheet.
class CopySheet : public QWidget
{
    Q_OBJECT

protected:
    explicit CopySheet(const QString& copyTitle);

    /// Puts a view above the box.
    void addHeader(QWidget* view);

    /// `html` is ours; outside text in it is escaped.
    void setText(const QString& plainText, const QString& html);

    /// The text is on the clipboard.
    virtual void didCopy(const QString& plainText) = 0;

private:
    void copy();

    QVBoxLayout* m_column;
    QLabel* m_text;
    QString m_plainText;
};
