#pragma once

#include <QObject>

class BasicButton;
class NoScrollStackViewController;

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
    using Choice = void (MoreOptionsMenuCoordinator::*)();

    NoScrollStackViewController* buildMenuRows(const Offer& offer);
};
