#pragma once

#include <QWidget>

class QLabel;

/// What the citation and link sheets have in common: a text in a box, under which one button copies it
/// and ends the sheet.
class CopySheet : public QWidget
{
    Q_OBJECT

protected:
    CopySheet();

    /// Once, from the constructor. Takes `header`, which goes above the box.
    void layOut(QWidget* header, const QString& copyTitle);

    /// `html`, in which outside text is escaped, is shown instead and copied along with it.
    void setText(const QString& plainText, const QString& html = {});

    /// The text is on the clipboard.
    virtual void didCopy(const QString& plainText) = 0;

private:
    void copy();

    QLabel* m_text;
    QString m_plainText;
    QString m_html;
};
