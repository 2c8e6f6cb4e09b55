#pragma once

#include "ui/views/BasicView.h"

class BasicButton;
class QHBoxLayout;
class ReaderHost;
class SettingsPane;

/// The content of the Settings window: a strip of tiles over the pane of the selected one, whose height the
/// window takes. Owns the panes.
class SettingsViewController : public BasicView
{
    Q_OBJECT

public:
    SettingsViewController(SettingsPane* general, SettingsPane* developer, QWidget* parent = nullptr);

    /// Titles stand between the other two tabs. The tab is deleted, pane and all, as its reader closes.
    void addTitleTab(SettingsPane* pane, const ReaderHost& reader);
    bool hasTabOf(const ReaderHost& reader) const;

signals:
    /// The user has come back to the window.
    void activated();

protected:
    bool event(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    struct Tab
    {
        BasicButton* tile;
        QWidget* pane;
        const ReaderHost* reader;
    };

    QWidget* makeStrip();
    BasicButton* insertTab(int index, SettingsPane* pane, const QString& title,
                           const ReaderHost* reader = nullptr);
    void removeTabOf(const ReaderHost& reader);
    void select(const BasicButton* tile);
    void fitOnScreen();
    void selectNeighbour(const BasicButton* tile, int step);

    QHBoxLayout* m_tiles;
    QList<Tab> m_tabs;
    const BasicButton* m_selected = nullptr;
    QPoint m_chosenPlace; ///< Of the window, by the student.
    QPoint m_fittedPlace;
};
