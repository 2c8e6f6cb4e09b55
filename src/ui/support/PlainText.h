#pragma once

// Qt takes text that looks like markup for rich text, and "&" for a mnemonic. These keep text that
// comes from outside as it was written.

#include <QString>

class QWidget;

/// For the text of a stock button, action or tab.
QString escapeMnemonics(QString text);
QString unescapeMnemonics(QString text);

/// What to hand to `QToolTip`, or to return for `Qt::ToolTipRole`, to have `text` shown literally.
QString plainToolTip(const QString& text);

/// From now on `widget` shows its `toolTip()` literally. Our own controls already do.
void showToolTipAsPlainText(QWidget* widget);
void setPlainToolTip(QWidget* widget, const QString& text);
