#pragma once

#include "clients/LocationsClient.h"

#include <QString>

/// Opens one of the publisher's pages in the browser, as in
/// `openInBrowser(dependency<LocationsClient>().getSupportUrl())`. The addresses come from the service
/// that also serves the pages; when it gives none, `failureLog` is logged and the student is told.
Task<> openInBrowser(LocationsClient::Address address, QString failureLog = {});
