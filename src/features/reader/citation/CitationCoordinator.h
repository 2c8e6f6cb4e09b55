#pragma once

#include "platform/Job.h"

class ReaderHost;

/// Offers the sheets that cite and link to the reader's place. Owned by the reader's screen.
class CitationCoordinator : public QObject
{
    Q_OBJECT

public:
    explicit CitationCoordinator(ReaderHost& host);

private:
    Job<> showCitation();
    Job<> showCopyLink();

    ReaderHost& m_host;
};
