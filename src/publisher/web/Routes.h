#pragma once

#include "publisher/http/Router.h"

namespace publisher {

class Service;
struct Claims;

// The service's addresses, by subject. Calls answer JSON (docs/publisher.md); pages answer HTML.

void addAccountCalls(Router& router, Service& service);
void addLibraryCalls(Router& router, Service& service);
void addLocationCalls(Router& router, Service& service);
void addPracticeCalls(Router& router, Service& service);
void addSharingCalls(Router& router, Service& service);
void addSpeechCalls(Router& router, Service& service);
void addAccountPages(Router& router, Service& service);
void addPracticePages(Router& router, Service& service);
void addSignInPages(Router& router, Service& service);
void addTitlePages(Router& router, Service& service);
void addTopicPages(Router& router, Service& service);

using SignedInHandler = std::function<Reply(Service&, const Request&, const Claims&)>;

/// A call that needs the access token.
Router::Handler withToken(Service& service, SignedInHandler handler);

/// A page that needs the cookie which the program's redirect leaves in a browser.
Router::Handler withCookie(Service& service, SignedInHandler handler);

} // namespace publisher
