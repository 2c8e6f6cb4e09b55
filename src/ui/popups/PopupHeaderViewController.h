#pragma once

#include <QWidget>

class BasicButton;

/// The first row of a page in a `PopupPanelViewController`: a back button and the page's title.
class PopupHeaderViewController : public QWidget
{
    Q_OBJECT

public:
    explicit PopupHeaderViewController(const QString& title, QWidget* parent = nullptr);

    BasicButton* headerLeadingButton() const { return m_backButton; }

signals:
    /// The back button was pressed.
    void ascend();

private:
    BasicButton* m_backButton;
};
