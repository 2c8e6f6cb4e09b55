#pragma once

#include <QObject>
#include <QPointer>

class PopupWindows;

/// The menu of a highlight's "More Options" button. Owned by the highlight's row.
class AnnotationMenuCoordinator : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// Someone else's highlight can only be viewed.
    void showMenu(QWidget* anchor, bool isMine, bool hasNote);

signals:
    void popupShowingChanged(bool isShowing);

    /// Sent once the menu has closed.
    void viewChosen();
    void deleteChosen();
    void noteChosen();

private:
    QPointer<PopupWindows> m_popup;
};
