#pragma once

#include "ui/views/BasicView.h"

class QStackedLayout;
class TabButton;

/// A strip of tabs over the view of the selected one. When the titles don't fit, the tabs show their
/// icons and counts instead. Tabs are numbered from 1. Owns the tabs' views.
class TabbedViewController : public BasicView
{
    Q_OBJECT

public:
    struct Tab
    {
        QString title;
        QString icon = "question circle";
        QString count;
        QWidget* viewController = nullptr; ///< Without one, selecting the tab changes only the strip.
    };

    explicit TabbedViewController(QWidget* parent = nullptr);

    /// Replaces the tabs and selects the first. Views that are no longer named are deleted.
    void updateTabTitles(const QList<Tab>& tabs);

    /// On at first. Off, the tabs stand together at the leading edge.
    void setSpreadsTabs(bool spreads);

    void setTabCount(int number, const QString& count);

    /// The tab wears a "new" badge until it is selected, which calls `seen`.
    void markAsNew(int number, std::function<void()> seen);

    void selectTab(int number);

    /// 0 before there are tabs.
    int selectedTab() const { return m_selectedTab; }
    TabButton* tabButton(int number) const { return m_buttons.value(number - 1); }

signals:
    /// Sent for every selection, also of the tab that was selected.
    void tabChanged(int number);

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void addTab(const Tab& tab);
    void selectNeighbour(TabButton* button, int step);
    void layoutTabs();

    QWidget* m_strip;
    QStackedLayout* m_pages;
    QList<TabButton*> m_buttons;
    QList<QWidget*> m_views;
    int m_selectedTab = 0;
    bool m_spreadsTabs = true;
};
