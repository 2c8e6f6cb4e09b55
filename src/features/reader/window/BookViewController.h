#pragma once

#include "features/common/OpenBookRequest.h"
#include "features/reader/panels/ReaderEnvironment.h"
#include "state/BookViewModel.h"
#include "ui/views/BasicView.h"

class ReaderCoordinator;
class ReaderHost;
class ReaderViewModel;

/// The content of a reader's tab or window. The window manager makes it, populates it once, and tears it
/// down as the tab closes.
class BookViewController : public BasicView
{
    Q_OBJECT

public:
    explicit BookViewController(QWidget* parent = nullptr);
    ~BookViewController() override;

    /// Starts, ahead of time, what opening the title would have to wait for.
    static void prepareFor(const BookViewModelPtr& book);

    /// Begins to open the title. If that fails, the window manager is asked, on a later turn of the event
    /// loop, to close it.
    void populate(const ReaderEnvironment& environment, BookViewModelPtr book,
                  const OpenBookRequest& request = {});

    /// Carries out a further request, at once or as soon as the title is open.
    void onOpenBook(const OpenBookRequest& request);

    /// False if what is being typed could not be stored, and would be lost by closing.
    bool storeTypedText();

    /// Saves the place and releases all of the reader, leaving an empty view.
    void tearDown();

    /// Null until the title is open.
    ReaderViewModel* readerViewModel() const;
    ReaderHost* readerHost() const;

signals:
    void opened();

private:
    std::unique_ptr<ReaderCoordinator> m_readerCoordinator;
};
