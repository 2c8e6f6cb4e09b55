#pragma once

#include "features/reader/help/ReaderFeaturesOverlayViewController.h"
#include "state/BookViewModel.h"

/// A reader's help sheet and overview, and the notices that come once, after a title's first page. Owned
/// by the reader's screen.
class HelpAndOnboardingCoordinator : public QObject
{
    Q_OBJECT

public:
    explicit HelpAndOnboardingCoordinator(ReaderHost& host);

    void showHelp();
    void showReaderOverview();

private:
    void onBookOpened();
    qint64 countOpening() const;
    void showWhatsNew();
    void showNotice(const QString& title, const QString& text);

    ReaderHost& m_host;
    QWidget* const m_screen;
    const BookViewModelPtr m_book;
    QPointer<ReaderFeaturesOverlayViewController> m_overview;
};
