#include "features/reader/window/BookViewController.h"

#include "core/Colors.h"
#include "core/Log.h"
#include "features/common/ContentKindLabel.h"
#include "features/common/WindowManaging.h"
#include "features/reader/window/ReaderCoordinator.h"
#include "praxion/ViewerBookViewController.h"

BookViewController::BookViewController(QWidget* parent) : BasicView(parent)
{
    setBackgroundColor(Colors::PaletteAllOnes);
    setUseBasicFocusMe(false); // it only holds the focus until there is a page

    // Not a focus proxy, which would make Tab leap over the toolbar and the contents.
    connect(this, &BasicView::focusChange, this, [this](bool focused) {
        if (focused && m_readerCoordinator)
            m_readerCoordinator->focusPage();
    });
}

BookViewController::~BookViewController() = default;

void BookViewController::prepareFor(const BookViewModelPtr& book)
{
    if (!book->book->isDownloaded() || book->book->contentKind() != LXContentKindEnum::Epub)
        return;
    ViewerBookViewController::warmUp();
    book->book->getPageLabels(); // reads the package and the contents, which the title then keeps
}

void BookViewController::populate(const ReaderEnvironment& environment, BookViewModelPtr book,
                                  const OpenBookRequest& request)
{
    logMessage("BookViewController:populate - starting");
    if (!book->book->isDownloaded()) {
        logMessage("...open book failed - book is not downloaded " + logNameOf(*book->book));
        callSoon(this, [&windows = environment.windows, book] { windows.close(*book); });
        return;
    }
    book->setActive(true); // no card of it may have been shown yet
    m_readerCoordinator = std::make_unique<ReaderCoordinator>(environment, std::move(book), *this);
    connect(m_readerCoordinator.get(), &ReaderCoordinator::opened, this, &BookViewController::opened);
    m_readerCoordinator->start(request);
}

void BookViewController::onOpenBook(const OpenBookRequest& request)
{
    if (m_readerCoordinator)
        m_readerCoordinator->onOpenBook(request);
}

bool BookViewController::storeTypedText()
{
    return !m_readerCoordinator || m_readerCoordinator->storeTypedText();
}

void BookViewController::tearDown()
{
    m_readerCoordinator.reset();
}

ReaderViewModel* BookViewController::readerViewModel() const
{
    return m_readerCoordinator ? m_readerCoordinator->readerViewModel() : nullptr;
}

ReaderHost* BookViewController::readerHost() const
{
    return m_readerCoordinator ? m_readerCoordinator->readerHost() : nullptr;
}
