#pragma once

// What may be done with an address that came from outside.

class QUrl;

/// HTTP or HTTPS, with a host.
bool isWebAddress(const QUrl& url);

/// Whether it is safe to hand to the desktop, which would open files and start any handler as well.
bool isForBrowserOrMail(const QUrl& url);

/// A mail address is left its recipients, subject and body: by other fields, a link could have the mail
/// program attach one of the user's files. Any other address stays as it is.
QUrl withPlainMailFields(const QUrl& url);

bool isOnThisMachine(const QUrl& url);

/// Whether nobody on the way can read or change what is exchanged with it.
bool isSecureAddress(const QUrl& url);
