#pragma once

#include "features/common/WindowManaging.h"

#include <QCoreApplication>
#include <QPointer>

class WindowList;

/// Opens each `UtilityWindow` once: centred, of its content's size, and closed by Escape. Owned by the
/// window manager.
class UtilityWindows
{
    Q_DECLARE_TR_FUNCTIONS(UtilityWindows)

public:
    UtilityWindows(WindowList& windows, QString brand) : m_windows(windows), m_brand(std::move(brand)) {}

    /// Returns the window's content.
    QWidget* open(UtilityWindow kind, const std::function<QWidget*()>& makeContent);

private:
    QString titleOf(UtilityWindow kind) const;
    void makeWindow(const QString& title, QWidget* content);

    WindowList& m_windows;
    const QString m_brand;
    std::map<UtilityWindow, QPointer<QWidget>> m_contents;
};
