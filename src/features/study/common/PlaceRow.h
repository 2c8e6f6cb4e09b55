#pragma once

#include "ui/lists/BasicTableCellView.h"

/// The base of rows that take the reader to a place when they are pressed. It draws the line under the row,
/// the looks under the pointer and with the focus, and the bar that marks the row that was last gone to.
class PlaceRow : public BasicTableCellView
{
    Q_OBJECT

public:
    explicit PlaceRow(QWidget* parent = nullptr);
    ~PlaceRow() override;

    bool isCurrentPage() const { return m_isCurrentPage; }
    void setCurrentPage(bool isCurrent);

protected:
    /// What a screen reader calls the row, as it is and while it is marked.
    void setNames(const QString& name, const QString& currentName);

    /// The second is then the first with " - Current Page".
    void setNames(const QString& name);

    /// Shows `control` only while the row is hovered or holds the focus, or a screen reader runs.
    void setRevealedControl(QWidget* control);

    /// Holds the hovered look, as while the row's menu is open.
    void setKeepsRevealed(bool keeps);

    void resizeEvent(QResizeEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void updateLook();

    BasicView* m_currentPageLine;
    QWidget* m_revealedControl = nullptr;
    QString m_name;
    QString m_currentName;
    bool m_isCurrentPage = false;
    bool m_keepsRevealed = false;
};
