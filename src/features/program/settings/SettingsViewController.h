#pragma once

#include "state/BookViewModel.h"
#include "ui/views/BasicView.h"

class BasicButton;
class QHBoxLayout;
class SettingsPane;

/// The content of the Settings window: a strip of tiles over the pane of the selected one, whose height the
/// window takes. Owns the panes.
class SettingsViewController : public BasicView
{
    Q_OBJECT

public:
    SettingsViewController(SettingsPane* general, SettingsPane* developer, QWidget* parent = nullptr);

    /// Titles stand between the other two tabs. The tab is deleted, pane and all, with `owner`.
    void addTitleTab(SettingsPane* pane, const BookViewModelPtr& book, const QObject* owner);
    bool hasTabOf(const QObject* owner) const;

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
        const QObject* owner;
    };

    QWidget* makeStrip();
    BasicButton* insertTab(int index, SettingsPane* pane, const QString& title,
                           const QObject* owner = nullptr);
    void removeTabOf(const QObject* owner);
    void select(const BasicButton* tile);
    void selectNeighbour(const BasicButton* tile, int step);

    QHBoxLayout* m_tiles;
    QList<Tab> m_tabs;
    const BasicButton* m_selected = nullptr;
    QPoint m_chosenPlace; ///< Of the window, by the student.
    QPoint m_fittedPlace;
};
