#pragma once

#include "ui/popups/MenuRows.h"

#include <map>

/// The toolbar's "More book options" popup, whose rows the features offer. Owned by the reader's host.
class MoreOptionsMenuCoordinator : public QObject
{
    Q_OBJECT

public:
    /// In the menu's order.
    enum class Item { ReadAloud, Print, Help, Feedback, MyAccount };

    /// `row` is asked each time the menu opens. Neither function is called once `owner` has gone.
    void offer(Item item, const QObject* owner, std::function<MenuRows::Row()> row,
               std::function<void()> chosen);
    void offer(Item item, const QObject* owner, const MenuRows::Row& row, std::function<void()> chosen);

    void showMenu(BasicButton* source);

signals:
    void popupsWillClose();

private:
    struct Offer
    {
        QPointer<const QObject> owner;
        std::function<MenuRows::Row()> row;
        std::function<void()> chosen;
    };

    MenuRows* buildMenuRows() const;

    std::map<Item, Offer> m_offers;
};
