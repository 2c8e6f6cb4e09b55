#pragma once

#include <QCoreApplication>

class ReaderHost;

/// Offers the sheets that cite and link to the reader's place. Owned by the reader's screen.
class CitationCoordinator
{
    Q_DECLARE_TR_FUNCTIONS(CitationCoordinator)

public:
    explicit CitationCoordinator(ReaderHost& host);

private:
    void showCitation();
    void showCopyLink();

    ReaderHost& m_host;
};
