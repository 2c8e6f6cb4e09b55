#pragma once

#include "core/Colors.h"

#include <QDialog>
#include <QPointer>

#include <functional>

/// How a sheet ended. `Abort` stands for Escape, the Close button and another sheet taking its place.
enum class SheetResponse { Abort = -1001, Confirm = -1002, Cancel = 0, Third = 1002 };

enum class SheetPlacement {
    Centre, ///< Of the window, which is dimmed.
    /// At the top and trailing edge of its view, undimmed: for a sheet whose effect is watched. A click
    /// beside it closes it.
    Corner,
};

/// A frameless dialog over a window, which has at most one. It runs no event loop of its own, answers
/// at most once, and then deletes itself and its content. Made by `SheetTitlebarViewController`.
///
/// A sheet belongs to the view that it was raised for: it follows that view to another window, and
/// goes without an answer when the view or the answer's owner is destroyed.
class Sheet : public QDialog
{
    Q_OBJECT

public:
    using Completion = std::function<void(SheetResponse)>;

    /// Takes `content`. A null `view` makes the sheet modal to the whole application.
    Sheet(QWidget* view, QWidget* content, const QString& title);
    ~Sheet() override;

    /// The view that a sheet asked for on `parent` belongs to: that, or the window behind it if it is in a
    /// popup or in a sheet that has ended; for none, the active main window or else the first. Null if no
    /// window is showing.
    static QWidget* viewFor(QWidget* parent);

    /// The window that is asked while none of the main windows is the active one.
    static void setFirstWindow(QWidget* window);

    /// The sheet that is on, or about to appear on, the window of `view`.
    static Sheet* attachedTo(const QWidget* view);

    /// The sheet that shows `content`, if any.
    static Sheet* containing(const QWidget* content);

    void setTitlebar(QWidget* titlebar);
    bool hasTitlebar() const;
    void setBackgroundColor(DynamicColor color) { m_backgroundColor = color; }
    void setPlacement(SheetPlacement placement);

    /// Shows the sheet; if the window has one, that is aborted and this one comes a moment later.
    void begin(const QObject* owner, Completion completion);
    void end(SheetResponse response);

    void done(int result) override;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void appear();
    void attach();
    void detach();
    void followView();
    void fitOnScreen();
    void place();

    QWidget* m_content;
    QPointer<QWidget> m_host;
    QPointer<QWidget> m_scrim;
    Completion m_completion;
    DynamicColor m_backgroundColor = Colors::PaletteAllOnes;
    SheetPlacement m_placement = SheetPlacement::Centre;
    bool m_isUp = false;
};

/// Ends the sheet that shows `content`, which may be any view in it. Does nothing without one.
void endSheet(const QWidget* content, SheetResponse response = SheetResponse::Cancel);
