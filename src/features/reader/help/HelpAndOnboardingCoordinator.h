#pragma once

#include "features/reader/help/ReaderFeaturesOverlayViewController.h"
#include "state/BookViewModel.h"
#include "ui/popups/CornerMessageViewController.h"

/// A reader's help sheet and overview, and the notices that come once, after a title's first page. Owned
/// by the reader's screen.
class HelpAndOnboardingCoordinator : public QObject
{
    Q_OBJECT

public:
    HelpAndOnboardingCoordinator(QWidget* screen, BookViewModelPtr book, bool onboardingEnabled);

    /// What the overview points out.
    void setCallouts(QList<FeatureCallout> callouts) { m_callouts = std::move(callouts); }
    void observeInitialPageLoaded(const Stream<bool>& isLoaded);

    void showHelp();
    void showReaderOverview();

private:
    void onBookOpened();
    qint64 countOpening() const;
    void showWhatsNew();
    void showNotice(const QString& title, const QString& text);

    QWidget* const m_screen;
    const BookViewModelPtr m_book;
    const bool m_onboardingEnabled;
    QList<FeatureCallout> m_callouts;
    QPointer<ReaderFeaturesOverlayViewController> m_overview;
    CornerMessageViewController m_cornerMessage;
};
