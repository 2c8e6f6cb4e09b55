/*
 * Logs why a view couldn't be made, then raises the fatal alert, which names the view but not the
 * reason.
 */
#include "core/ViewFactory.h"

#include "core/FatalAlert.h"
#include "core/Log.h"

void failToInstantiate(const QString& identifier, const QString& reason)
{
    logMessage("⚠️ Failed to instantiate view controller '" + identifier + "': " + reason);
    presentFatalError(QObject::tr("Couldn't instantiate view controller with identifier %1").arg(identifier));
}
