#pragma once

#include "platform/Job.h"
#include "platform/Published.h"

#include <QUrl>

/// Where the Explore page is, and where its links may lead. Owned by the page's view.
class LibraryWebViewModel : public QObject
{
public:
    enum class State { Loading, Shown, Offline, Failed };
    enum class Destination { Page, Program, Browser, Nowhere };

    explicit LibraryWebViewModel(QString urlScheme);

    Published<State> state{State::Loading};

    /// The address to load. It signs the student in, works once and must stay out of the log.
    Published<std::optional<QUrl>> urls;

    /// Asks for a fresh address. One that could not be loaded is tried again when the network returns.
    void load();

    Destination destinationOf(const QUrl& url) const;

private:
    Job<> fetchAddress();

    const QString m_urlScheme;
    LatestJob<> m_fetch;
};
