#pragma once

#include <QWidget>

class AttributedText;
class BasicLabel;

/// What the citation and link sheets have in common: a text in a box, under which one button copies it
/// and ends the sheet.
class CopySheet : public QWidget
{
    Q_OBJECT

protected:
    CopySheet();

    static QFont textFont();

    /// Once, from the constructor. Takes `header`, which goes above the box.
    void layOut(QWidget* header, const QString& copyTitle);

    /// `html`, in which outside text is escaped, goes to the clipboard along with the plain text.
    void setText(const AttributedText& text, const QString& html = {});

    /// The text is on the clipboard.
    virtual void didCopy(const QString& plainText) = 0;

private:
    void copy();

    BasicLabel* m_text;
    QString m_html;
};
