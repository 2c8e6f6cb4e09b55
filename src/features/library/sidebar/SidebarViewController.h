#pragma once

#include "features/library/model/LibraryViewModel_V2.h"
#include "ui/views/BasicView.h"

class BasicButton;
class LibraryActions;
class QBoxLayout;
class SidebarEntry;

/// The column at the library's leading edge: the brand, the pages, the account's actions and the account.
/// Up and Down go from row to row. Owned by the top view.
class SidebarViewController : public BasicView
{
    Q_OBJECT

public:
    explicit SidebarViewController(LibraryActions& library, QWidget* parent = nullptr);

    /// The row of the page on show.
    QWidget* selectedEntry() const;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    using Tab = LibraryViewModel_V2::Tab;

    QWidget* makeBrand() const;
    void addPages(QBoxLayout& column);
    void addActions(QBoxLayout& column);
    void addAccount(QBoxLayout& column);
    void addRow(QBoxLayout& column, BasicButton* row);
    void focusRowBeside(BasicButton* row, int step);
    void showAccountMenu(BasicButton* anchor);

    LibraryActions& m_library;
    QMap<Tab, SidebarEntry*> m_pages;
    QList<BasicButton*> m_rows;
    Tab m_selectedTab = Tab::home;
};
