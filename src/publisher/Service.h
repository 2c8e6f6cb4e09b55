#pragma once

#include "publisher/Refusal.h"
#include "publisher/ServerOptions.h"
#include "publisher/Store.h"
#include "publisher/accounts/Accounts.h"
#include "publisher/accounts/Recovery.h"
#include "publisher/accounts/Sessions.h"
#include "publisher/catalog/Catalog.h"
#include "publisher/catalog/Covers.h"
#include "publisher/http/Router.h"
#include "publisher/licences/Licences.h"
#include "publisher/licences/PrintLedger.h"
#include "publisher/practice/Practice.h"
#include "publisher/sharing/Sharing.h"
#include "voices/Synthesizer.h"

namespace publisher {

/// The parts of the service, and the routes that lead to them. Owned by the Server; every member may
/// be used from any thread.
class Service
{
public:
    /// `stop` breaks off a scan of the catalogue.
    Service(const ServerOptions& options, std::stop_token stop);

    /// Throws a Refusal, or whatever else went wrong.
    Reply answer(const Request& request) const;

    /// A link into the program, such as "pellora://books/1".
    QUrl programLink(const QString& target) const;

    const ServerOptions& options;
    Store store;
    Accounts accounts;
    Recovery recovery;
    Sessions sessions;
    Sharing sharing;
    Catalog catalog;
    Covers covers{store};
    Licences licences;
    PrintLedger prints;
    Practice practice;
    voices::Synthesizer synthesizer;

private:
    Router m_router;
};

} // namespace publisher
