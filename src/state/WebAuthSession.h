#pragma once

#include <QObject>
#include <QUrl>

/// Shows the publisher's sign-in pages in a private browser sheet. The sign-in feature implements it
/// and hands it to the user view model.
class WebAuthSession : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// Shows `address`, in place of any sheet that is showing.
    virtual void start(const QUrl& address, const QString& callbackScheme) = 0;

    /// Closes the sheet if one is showing. May be called from a slot of `finished`.
    virtual void cancel() = 0;

signals:
    /// The pages went on to an address in the callback scheme. Not sent when the sheet is closed.
    void finished(const QUrl& callback);

    /// A page could not be loaded, and the sheet is still showing.
    void loadFailed();
};
