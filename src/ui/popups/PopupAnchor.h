#pragma once

#include <QPointer>
#include <QWidget>

/// Stands for a popup window inside the window that it belongs to. Qt leaves popup windows out of the
/// accessible tree, so a screen reader could not explore one without this. Lasts as long as the popup.
class PopupAnchor : public QWidget
{
    Q_OBJECT

public:
    explicit PopupAnchor(QWidget* popup);

    QWidget* popup() const { return m_popup; }

private:
    QPointer<QWidget> m_popup;
};
