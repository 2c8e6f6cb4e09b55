#pragma once

// Finds and works controls the way a user does: by the name that a screen reader would speak.

#include <QWidget>

#include <stdexcept>

/// Shows the window under our theme and waits until it is active, so that focus and hover work.
void showAndActivate(QWidget& window);

/// The visible widgets of that spoken name: in `root` and its popups, or without one in all windows.
QList<QWidget*> widgetsNamed(const QString& name, QWidget* root = nullptr);

/// The spoken names of all that is visible there.
QStringList visibleNames(QWidget* root = nullptr);

inline bool isShowing(const QString& name, QWidget* root = nullptr)
{
    return !widgetsNamed(name, root).isEmpty();
}

/// The first of them that is a `T`, controls before labels. Throws, listing what there is, if none.
template <class T = QWidget>
T* findNamed(const QString& name, QWidget* root = nullptr)
{
    for (QWidget* widget : widgetsNamed(name, root)) {
        if (auto* found = dynamic_cast<T*>(widget))
            return found;
    }
    throw std::runtime_error(
        QString("Nothing is named \"%1\" among: %2").arg(name, visibleNames(root).join(" | ")).toStdString());
}

/// One click of the mouse. Under a `ManualScheduler` it advances by the counted click's wait;
/// otherwise it lets that wait pass.
void click(QWidget* widget);
void click(const QString& name, QWidget* root = nullptr);

/// A counted double click, which acts once and without a wait.
void doubleClick(QWidget* widget);

/// Presses and releases a key, each on whichever widget has the focus by then.
void pressKey(Qt::Key key, Qt::KeyboardModifiers modifiers = {});

/// What an input method does where the focus is: it writes `written`, and goes on composing `composed`.
void compose(const QString& composed, const QString& written = {});

/// Moves the pointer onto the widget, or off it.
void hover(QWidget* widget, bool inside = true);

/// The spoken name of the widget that has the focus.
QString focusedName();

/// Saves <name>-light.png and <name>-dark.png in the folder that PELLORA_SNAPSHOTS names, if it is set.
void saveSnapshots(QWidget& widget, const QString& name);
