#include "features/reader/window/ReaderScreen.h"

#include "features/library/redeem/IncludesAccessCodeTip.h"
#include "features/reader/citation/CitationCoordinator.h"
#include "features/reader/contents/TOCCoordinator.h"
#include "features/reader/display/PreferencesCoordinator.h"
#include "features/reader/figures/FiguresCoordinator.h"
#include "features/reader/flashcards/FlashcardsCoordinator.h"
#include "features/reader/help/HelpAndOnboardingCoordinator.h"
#include "features/reader/highlighters/HighlightersTab.h"
#include "features/reader/margin/MarginCoordinator.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/navigation/BookNavBarCoordinator.h"
#include "features/reader/navigation/NavBarViewController.h"
#include "features/reader/practice/MentivaCoordinator.h"
#include "features/reader/print/PrintCoordinator.h"
#include "features/reader/readaloud/ReadAloudCoordinator.h"
#include "features/reader/search/SearchCoordinator.h"
#include "features/reader/selection/ContextMenuCoordinator.h"
#include "features/reader/selection/FigureContextMenuCoordinator.h"
#include "features/reader/selection/HighlightCreations.h"
#include "features/reader/window/BookContainerViewController.h"
#include "features/reader/window/BookMenuViewController.h"
#include "features/reader/window/KeyboardReturn.h"
#include "features/reader/workbook/WorkbookCoordinator.h"
#include "ui/popups/TipBar.h"

#include <QKeyEvent>
#include <QVBoxLayout>

ReaderScreen::ReaderScreen(const ReaderEnvironment& environment, ReaderViewModel& reader, QWidget* parent)
    : QWidget(parent), m_host(environment, reader, *this)
{
    add<PreferencesCoordinator>();
    NavBarViewController* navigationBar = add<BookNavBarCoordinator>().navBarVC();
    m_container = std::make_unique<BookContainerViewController>(reader, *navigationBar, &m_host.splitView);
    addFeatures();
    layOut(navigationBar);
    new KeyboardReturn(*this, reader.navigationProtocol, {&m_host.toolbar, navigationBar});
    showIncludesAccessCodeTip(this, reader.bookViewModel);
}

/// The features go last to first, and all of them before the page.
ReaderScreen::~ReaderScreen()
{
    m_host.tearDown();
    while (!m_features.empty())
        m_features.pop_back();
}

template <class Feature>
Feature& ReaderScreen::add()
{
    const auto feature = std::make_shared<Feature>(m_host);
    m_features.push_back(feature);
    return *feature;
}

void ReaderScreen::addFeatures()
{
    add<BookMenuViewController>();
    add<TOCCoordinator>();
    add<CitationCoordinator>();
    add<ContextMenuCoordinator>();
    add<FigureContextMenuCoordinator>();
    add<MarginCoordinator>();
    add<SearchCoordinator>();
    add<HighlightCreations>();
    add<HighlightersTab>();
    add<FlashcardsCoordinator>(); // gives the workbook a tab
    add<WorkbookCoordinator>();
    add<FiguresCoordinator>();
    add<PrintCoordinator>();
    add<ReadAloudCoordinator>();
    add<MentivaCoordinator>();
    add<HelpAndOnboardingCoordinator>();
}

void ReaderScreen::focusPage()
{
    m_container->setFocus();
}

/// The page starts with the keyboard, also in a tab that opened behind another.
void ReaderScreen::showEvent(QShowEvent*)
{
    if (!std::exchange(m_hasBeenShown, true))
        focusPage();
}

/// What covered the screen gives the keyboard back to it.
void ReaderScreen::focusInEvent(QFocusEvent*)
{
    focusPage();
}

/// Escape closes a tip. From every panel and bar that has no use for it, it leads back to the text and leaves
/// them open; from the text it leads out of full screen.
void ReaderScreen::keyPressEvent(QKeyEvent* event)
{
    if (!event->matches(QKeySequence::Cancel))
        return QWidget::keyPressEvent(event);
    const bool hasClosedTip = m_host.toolbar.tips->dismiss();
    if (!m_container->isAncestorOf(window()->focusWidget()))
        focusPage();
    else if (!hasClosedTip)
        QWidget::keyPressEvent(event);
}

void ReaderScreen::layOut(QWidget* navigationBar)
{
    m_host.splitView.presentCenter(m_container.get());

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(&m_host.toolbar);
    column->addWidget(&m_host.splitView, 1);
    column->addWidget(navigationBar);
}
