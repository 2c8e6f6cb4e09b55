#pragma once

#include "features/common/OpenBookRequest.h"
#include "features/reader/window/OpenFailure.h"
#include "features/reader/window/PraxionCoordinator.h"

class ReaderHost;
class ReaderScreen;

/// One reader from the request to open it until it closes: waits for the engine, then puts the screen
/// together, or has the reader closed and says why. Owned by the reader's tab; destroying it releases
/// everything, at any stage.
class ReaderCoordinator : public QObject
{
    Q_OBJECT

public:
    ReaderCoordinator(const ReaderEnvironment& environment, BookViewModelPtr book, QWidget& host);
    ~ReaderCoordinator() override;

    Job<> start(OpenBookRequest request);

    /// A request that comes before the title is open waits for it.
    void onOpenBook(const OpenBookRequest& request);
    void focusPage();
    bool storeTypedText();

    /// Null until the title is open.
    ReaderViewModel* readerViewModel() const { return m_praxion.readerViewModel(); }
    ReaderHost* readerHost() const;

signals:
    void opened();

private:
    void showBusyIndicator();
    void initSuccess();
    void initFailure(const OpenFailure& failure);
    void closeAsExpired();
    void closeThen(std::function<void()> tell);

    const ReaderEnvironment m_environment;
    const BookViewModelPtr m_book;
    QWidget& m_host;
    QList<OpenBookRequest> m_waitingRequests;
    Timer m_patience;
    std::unique_ptr<QWidget> m_busyIndicator;
    PraxionCoordinator m_praxion;
    std::unique_ptr<ReaderScreen> m_screen;
};
