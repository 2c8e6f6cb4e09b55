#pragma once

#include "ui/buttons/BasicButton.h"

class QVBoxLayout;

/// The base of the highlighter sheets: a column narrow enough to lie on "Reader Preferences".
class HighlighterSheet : public QWidget
{
    Q_OBJECT

protected:
    HighlighterSheet();

    struct Buttons
    {
        BasicButton* cancel;
        BasicButton* confirm;
    };

    /// Both end the sheet.
    Buttons addButtons(const QString& confirmTitle, BasicButton::Look look);

    QVBoxLayout* const m_column;
};
