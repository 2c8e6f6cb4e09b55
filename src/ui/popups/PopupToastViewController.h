#pragma once

#include "platform/Stream.h"
#include "platform/Timer.h"

#include <QPixmap>
#include <QPointer>

class PopupWindows;
class QWidget;

struct Toast
{
    QString message;
    QString firstTitle;
    QString secondTitle; ///< Empty for a toast with one button.
    int messageWidth = 300;
    QPixmap image;
    Stream<QPixmap> cover; ///< Each picture that it sends takes the image's place.

    /// A button runs its action and then closes the toast.
    std::function<void()> firstAction;
    std::function<void()> secondAction;

    /// A passing notice leaves the focus where it is, and does not announce itself.
    bool isPassing = false;

    /// Goes by itself after a few seconds, unless it is in use or its window is not.
    bool dismissesItself = false;
};

/// Shows one notice at a time, until it is dismissed or the next one comes: in a reader's `TipBar`, or else
/// in a corner of the window. Owned by whoever gives the notices; the toast goes when it does.
class PopupToastViewController : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;
    ~PopupToastViewController() override;

    /// In the window of `view`, or else the active one.
    void showMessage(const Toast& toast, QWidget* view = nullptr);
    void closePopup();

    bool isShowing(const QString& message) const;

    /// Whether the pointer or the keyboard is on it.
    bool isInUse() const;

    /// Null while no toast is showing in a corner.
    PopupWindows* currentPopup() const;

private:
    QPointer<QWidget> showInCorner(const Toast& toast, QWidget* view);
    void dismissUnlessInUse();

    QPointer<QWidget> m_shown;
    QString m_message;
    Timer m_dismissal;
};
