/*
 * Builds the highlights tab and switches its stacked pages between a blank page, the list and a
 * page that says why nothing is listed. For a side-loaded book the constructor stops after a
 * notice, so the pointers made later stay null and the event handlers test for that. Otherwise a
 * change of the grouped sections reaches showSections(), which offers them to the outline first
 * and turns to another page only if the outline takes them. Sections that it refuses are offered
 * again once it reports that editing has ended.
 */
#include "features/reader/workbook/WorkbookAnnotationsViewController.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/reader/workbook/HighlightsOutlineView.h"
#include "features/reader/workbook/WorkbookViewModel.h"
#include "features/study/annotations/filter/FiltersViewController.h"
#include "features/study/common/ExpandCollapseBar.h"
#include "features/study/common/TabHeader.h"
#include "ui/containers/ProgressIndicatorViewController.h"
#include "ui/support/TabOrder.h"

#include <QBoxLayout>
#include <QHideEvent>
#include <QStackedLayout>

namespace {

/// In a lower tab, the bars above the list would leave no room for a whole row.
constexpr int roomyHeight = 320;

} // namespace

WorkbookAnnotationsViewController::WorkbookAnnotationsViewController(ReaderHost& host,
                                                                     WorkbookViewModel& model,
                                                                     QWidget* parent)
    : QWidget(parent), m_host(host), m_model(model), m_header(new TabHeader(tr("Highlights & Notes"))),
      m_progress(new ProgressIndicatorViewController), m_pages(new QStackedLayout)
{
    m_header->addTrailing(m_progress);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(m_header);
    column->addLayout(m_pages, 1);

    if (host.reader.bookViewModel->book->isSideLoaded()) {
        m_pages->addWidget(EmptyPage::notice(tr("Highlights and notes are unavailable for this book.")));
        return;
    }
    m_filters = new FiltersViewController(model.annotations.filterViewModel, host.highlighters);
    // Index 1 is between the header at 0 and the pages, which move down by one. The bar stays
    // hidden until showSections() knows whether there is anything to filter.
    column->insertWidget(1, m_filters);
    m_filters->hide();
    m_pages->addWidget(new EmptyPage); // blank, until the highlights have been grouped
    makeList();
    bindViewModel();
}

void WorkbookAnnotationsViewController::resizeEvent(QResizeEvent*)
{
    m_header->setVisible(height() >= roomyHeight);
    // Null for a side-loaded book, and also if a resize comes before makeList() has run.
    if (m_expandBar)
        m_expandBar->setHasRoom(height() >= roomyHeight);
}

void WorkbookAnnotationsViewController::makeList()
{
    m_outline = new HighlightsOutlineView(m_host.reader.bookViewModel->book, m_model, m_host.highlighters);

    m_listPage = new QWidget;
    auto* column = new QVBoxLayout(m_listPage);
    column->setContentsMargins({});
    column->setSpacing(0);
    m_expandBar = new ExpandCollapseBar(*m_outline);
    column->addWidget(m_expandBar);
    column->addWidget(m_outline, 1);
    m_pages->addWidget(m_listPage);
}

void WorkbookAnnotationsViewController::bindViewModel()
{
    m_model.annotations.sections.subscribe(this, [this] { showSections(); });
    m_model.pageLoadPending.subscribe(this, [this] { showProgress(); });

    // The list holds back a change that would take an open editor away.
    m_model.annotations.filterViewModel.filter.aboutToChange().subscribe(this,
                                                                         [this] { m_outline->saveNotes(); });
    // Queued, so that showSections() runs from the event loop and does not replace rows while the
    // outline is still inside the call that ended the editing.
    connect(m_outline, &HighlightsOutlineView::editingEnded, this,
            &WorkbookAnnotationsViewController::showSections, Qt::QueuedConnection);
    // The answer goes back through the reference, so the slot has to run before the emitter reads
    // it. It is written only on failure, which keeps a refusal that another listener has set.
    connect(&m_host, &ReaderHost::storingTypedText, this, [this](bool& isAllStored) {
        if (m_outline->saveNotes())
            return;
        isAllStored = false;
        emit m_host.workbookWanted(WorkbookTab::Highlights); // it may be out of sight
        m_outline->returnToOpenNote();
    });
}

void WorkbookAnnotationsViewController::showSections()
{
    // Comes before the early return, because the indicator has to follow the sections even when
    // the outline holds them back.
    showProgress();
    const auto sections = m_model.annotations.sections.value();
    // Without a value the blank page stays. After a refusal the old rows, page and filter bar all
    // stay as they were, so that the note being typed remains in sight.
    if (!sections || !m_outline->setData(*sections))
        return;
    // An empty list hides the bar only when no filter is on. If a filter has emptied the list, the
    // bar stays, so that the student can choose another.
    m_filters->setHidden(sections->isEmpty() && reasonForNone() == Reason::noHighlights);
    m_pages->setCurrentWidget(sections->isEmpty() ? emptyPage(reasonForNone()) : m_listPage);
}

void WorkbookAnnotationsViewController::showProgress()
{
    m_progress->showProgress(!m_model.annotations.sections.value() || m_model.pageLoadPending.value());
}

AnnotationsNullViewController::Reason WorkbookAnnotationsViewController::reasonForNone() const
{
    const AnnotationsFilterViewModel& filter = m_model.annotations.filterViewModel;
    if (filter.isFilteredByNotes())
        return Reason::noneWithNotes;
    return filter.filteredByHighlighter() ? Reason::noneWithHighlighter : Reason::noHighlights;
}

QWidget* WorkbookAnnotationsViewController::emptyPage(Reason reason)
{
    // A page is made the first time its reason comes up and then kept, so m_pages gets no second
    // page for the same reason.
    if (const auto made = m_emptyPages.find(reason); made != m_emptyPages.end())
        return made->second;

    using Page = AnnotationsNullViewController;
    auto* page = new Page(reason);
    connect(page, &Page::clearFilterWanted, this,
            [this] { m_model.annotations.filterViewModel.clearFilters(); });
    connect(page, &Page::highlighterPreferencesWanted, this,
            [this] { emit m_host.preferencesWanted(PreferencesTab::Id::Highlighters); });
    m_pages->addWidget(page);
    arrangeTabOrder({m_listPage, page});
    return m_emptyPages[reason] = page;
}

void WorkbookAnnotationsViewController::showEvent(QShowEvent*)
{
    if (m_outline)
        m_model.annotations.setActive(true);
}

void WorkbookAnnotationsViewController::hideEvent(QHideEvent* event)
{
    // A spontaneous hide comes from the window system, as when the window is minimised. The tab is
    // still the chosen one then, so the model stays active and the editors stay open.
    if (!m_outline || event->spontaneous())
        return;
    // Comes before the notes are stored, so that updateSections() passes over a change of the
    // highlights that storing them brings about.
    m_model.annotations.setActive(false);
    m_outline->saveNotes();
}
