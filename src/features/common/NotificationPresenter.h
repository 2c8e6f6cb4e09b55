#pragma once

#include "platform/DesktopNotifier.h"
#include "ui/popups/PopupToastViewController.h"

class BookViewModel;
class WindowManaging;
struct LocalNotification;

/// Delivers what is given to `showNotification`: to the desktop or, where that has no notification
/// service, as a passing message in the window. Owned by the window manager, whom the buttons call.
class NotificationPresenter : public QObject
{
    Q_OBJECT

public:
    explicit NotificationPresenter(WindowManaging& windows);

private:
    Job<> deliver(LocalNotification notification);
    bool isReading(const std::shared_ptr<BookViewModel>& book) const;
    DesktopNotification compose(const LocalNotification& notification);
    void showInWindow(const DesktopNotification& notification);

    WindowManaging& m_windows;
    DesktopNotifier m_desktop;
    PopupToastViewController m_toasts;
};
