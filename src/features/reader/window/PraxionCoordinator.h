#pragma once

#include "features/reader/panels/ReaderEnvironment.h"
#include "platform/Timer.h"
#include "state/BookViewModel.h"

#include <QPointer>

class ReaderViewModel;
class ViewerBookViewController;

/// A reader's bridge to the engine: has the reader view and its model made, passes on what concerns the
/// rest of the program, and looks for newer versions of the title. Owned by the reader's coordinator.
class PraxionCoordinator : public QObject
{
    Q_OBJECT

public:
    PraxionCoordinator(const ReaderEnvironment& environment, BookViewModelPtr book);
    ~PraxionCoordinator() override;

    /// Fails with `BookOpenError`. The view is left hidden in `host`, to be laid out.
    Job<> createPraxionBookVC(QWidget* host, Book::Opening opening);

    /// Null until the title is open.
    ReaderViewModel* readerViewModel() const { return m_readerViewModel.get(); }

    /// Saves the place and silences the view, so that the reader's parts can go in any order.
    void tearDown();

signals:
    /// The licence ran out while the title was open, and the view shows it no longer.
    void expired();

private:
    void bindReaderEvents();
    void openReaderURL(const QUrl& url);
    void stopIfExpired();
    void checkForUpdate();

    const ReaderEnvironment m_environment;
    const BookViewModelPtr m_book;
    QPointer<ViewerBookViewController> m_praxionBookVC;
    std::unique_ptr<ReaderViewModel> m_readerViewModel;
    Timer m_updateCheckTimer;
    QString m_debugInfo;
};
