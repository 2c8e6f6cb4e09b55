#pragma once

#include "ui/text/BasicTextField.h"

/// A field with a magnifier and a button that empties it. Escape sends `editCanceled` and leaves the text.
class BasicSearchField : public BasicTextField
{
    Q_OBJECT

public:
    explicit BasicSearchField(QWidget* parent = nullptr);

signals:
    /// After the field was emptied.
    void cancelButtonClicked();
    void searchButtonClicked();

protected:
    void mousePressEvent(QMouseEvent* event) override;

private:
    QWidget* m_magnifier;
};
