#pragma once

#include <QObject>
#include <QPointer>

class BasicButton;
class PopupWindows;

/// The menu of the contents panel's options button. Owned by the panel.
class TOCMenuCoordinator : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    void showOptionsMenu(BasicButton* anchor);

signals:
    /// Sent once the menu has closed.
    void citationChosen();
    void copyLinkChosen();

private:
    QPointer<PopupWindows> m_popup;
};
