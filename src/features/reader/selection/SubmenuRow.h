#pragma once

#include "platform/Timer.h"
#include "ui/popups/SingleButtonViewController.h"

#include <QPointer>

class PopupWindows;

/// A menu row with a chevron, which leads to more rows. The arrow key that points the same way presses it.
class ChevronRow : public SingleButtonViewController
{
    Q_OBJECT

public:
    explicit ChevronRow(const QString& title);

protected:
    void paintContent(QPainter& painter) override;
    void keyPressEvent(QKeyEvent* event) override;
};

/// A row of a `PopupWindows` that opens a submenu beside it: at a press, or for as long as the pointer is on
/// the row or the submenu.
class SubmenuRow : public ChevronRow
{
    Q_OBJECT

public:
    SubmenuRow(const QString& title, std::function<QWidget*()> makeContent);

protected:
    bool showsMouseOver() const override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    enum class Pointer { Elsewhere, OnRow, OnSubmenu };

    bool isOpen() const;
    void openSubmenu();
    void closeSubmenu();
    void toggleSubmenu();
    /// Both take a point on the screen.
    Pointer placeOf(QPoint point) const;
    void followPointer(QPoint point);
    bool closesSubmenu(const QEvent& event) const;

    const std::function<QWidget*()> m_makeContent;
    QPointer<PopupWindows> m_submenu;
    bool m_childOnRight = true;
    Pointer m_pointer = Pointer::Elsewhere;
    /// Runs while a click still belongs to the pointer's coming, and does not close the submenu.
    Timer m_arrival;
};
