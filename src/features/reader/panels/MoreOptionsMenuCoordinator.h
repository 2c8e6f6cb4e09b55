#pragma once

#include <QObject>

class BasicButton;
class MenuRows;

/// The toolbar's "More book options" popup. It only says which row was chosen. Owned by the toolbar's
/// coordinator.
class MoreOptionsMenuCoordinator : public QObject
{
    Q_OBJECT

public:
    struct Offer
    {
        bool canPrint = false;
        QString printTooltip;
        bool showAccount = false;
    };

    void showMenu(BasicButton* source, const Offer& offer);

signals:
    void showPrintPage();
    void showBookHelp();
    void showReaderFeedback();
    void showMyAccount();
    void popupsWillClose();

private:
    MenuRows* buildMenuRows(const Offer& offer);
};
