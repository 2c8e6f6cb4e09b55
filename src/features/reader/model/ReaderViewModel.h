#pragma once

#include "features/reader/model/BackToPageViewModel.h"
#include "features/reader/model/BookReaderDelegate.h"
#include "features/reader/model/ContentSettings.h"
#include "features/reader/model/PageLabelsCoordinator.h"
#include "features/reader/model/ReaderNavigation.h"
#include "praxion/ViewerBookViewController.h"
#include "state/BookViewModel.h"

/// The state of one open title, in parts that are wired to each other and to the reader view once
/// this is made. Owned by the reader, which keeps the view for as long as the model is in use.
class ReaderViewModel : public RxViewModel
{
    Q_OBJECT

public:
    /// Becomes the view's delegate and gives it the saved settings, so make it before the view is shown.
    ReaderViewModel(BookViewModelPtr bookViewModel, LXBookReaderProtocol& navigationProtocol,
                    QObject* parent = nullptr);

    const BookViewModelPtr bookViewModel;
    LXBookReaderProtocol& navigationProtocol;

    ContentSettings settings;
    BookReaderDelegate bookReaderDelegate;
    ReaderNavigation navigation;
    PageLabelsCoordinator pageLabelsCoordinator;
    BackToPageViewModel backToPageViewModel;

    /// Asks the reader to close the side feature that is open.
    EventStream<> requestCloseFeatureRelay;
};
