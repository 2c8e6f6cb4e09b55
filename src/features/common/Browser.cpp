/*
 * Waits for the address, then either opens it or, if it is missing or malformed, logs and shows an
 * error.
 */
#include "features/common/Browser.h"

#include "clients/AppClient.h"
#include "core/Log.h"
#include "ui/sheets/Question.h"

#include <QCoreApplication>

Task<> openInBrowser(LocationsClient::Address address, QString failureLog)
{
    // A missing address becomes an empty URL, which is not valid and so takes the error path.
    const QUrl url((co_await std::move(address)).value_or(QString()));
    if (url.isValid()) {
        dependency<AppClient>().openExternalBrowser(url);
        co_return;
    }
    if (!failureLog.isEmpty())
        logMessage(failureLog);
    presentError(nullptr, QCoreApplication::translate("Browser", "This page could not be opened"),
                 QCoreApplication::translate("Browser", "Please connect to a network and try again."));
}
