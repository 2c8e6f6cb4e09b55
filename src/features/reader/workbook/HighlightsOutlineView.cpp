/*
 * Lists a title's highlights under their chapters and lets their notes be edited in place.
 * `setData` replaces the sections; the model's layout change then leads to `expandNewChapters`,
 * and the view asks for a cell per entry. A deletion is only noted and requested here: the row
 * goes when the next `setData` comes without it, and `selectInPlaceOfGone` then moves the
 * selection. Open editors are guarded throughout, since a new list that lacks an edited highlight
 * is refused.
 */
#include "features/reader/workbook/HighlightsOutlineView.h"

#include "features/reader/workbook/WorkbookViewModel.h"
#include "features/study/annotations/highlighters/HighlightersCoordinator.h"
#include "features/study/annotations/rows/AnnotationItemCellView.h"
#include "features/study/common/ChapterRow.h"

#include <QPlainTextEdit>
#include <QScrollBar>

namespace {

constexpr int typicalRowHeight = 96;

// The prefix keeps chapters and highlights apart in the one model: chapter 12 is "toc_12",
// highlight 12 is "12".
QString keyOf(const HighlightListSection& chapter)
{
    return "toc_" + QString::number(chapter.id);
}

/// Short, since there may be thousands.
QString keyOf(LXHighlightToken highlight)
{
    return QString::number(highlight.id);
}

bool lists(const QList<HighlightListSection>& sections, LXHighlightToken token)
{
    return std::ranges::any_of(sections,
                               [token](const auto& section) { return section.items.contains(token); });
}

} // namespace

HighlightsOutlineView::HighlightsOutlineView(BookPtr book, WorkbookViewModel& workbook,
                                             HighlightersCoordinator& highlighters, QWidget* parent)
    : BasicOutlineView(parent), m_book(std::move(book)), m_workbook(workbook), m_highlighters(highlighters),
      m_model(new KeyedModel<Entry>(this))
{
    setAccessibleName(tr("Highlights & Notes"));

    // Before the list itself hears of the change, so that it lays its rows out only once.
    connect(m_model, &QAbstractItemModel::layoutChanged, this, &HighlightsOutlineView::expandNewChapters);
    setModel(m_model, [this](const QModelIndex& index) -> BasicTableCellView* {
        // An entry holds either a chapter's header or a highlight's token, and the type it holds
        // decides which cell is made.
        const Entry& entry = KeyedModel<Entry>::itemAt(index);
        if (const auto* title = std::get_if<QString>(&entry))
            return new ChapterRow(*this, *title);
        return makeHighlightCell(std::get<LXHighlightToken>(entry));
    });
    rows().setEstimatedHeight(typicalRowHeight);
}

// Returns false and keeps the present list if an edited highlight still exists but isn't in
// `sections`, since replacing the rows would take the editor away. Editing of a deleted highlight
// is ended instead, as its note has nowhere to go.
bool HighlightsOutlineView::setData(const QList<HighlightListSection>& sections)
{
    for (AnnotationItemCellView* row : editedRows()) {
        if (row->highlightItem.isDeleted())
            row->finishEditing();
        else if (!lists(sections, row->highlightItem.token))
            return false;
    }
    // Rows follow their own highlight's note and colour.
    if (std::exchange(m_sections, sections) == sections)
        return true;

    std::vector<KeyedModel<Entry>::Entry> chapters;
    for (const HighlightListSection& section : sections) {
        chapters.push_back({keyOf(section), section.header});
        chapters.back().children.reserve(section.items.size());
        for (const LXHighlightToken token : section.items)
            chapters.back().children.push_back({keyOf(token), token});
    }
    // Read before the rows change. With the focus outside the list it is -1, so that an update
    // elsewhere doesn't select anything.
    const int focusedRow = isAncestorOf(window()->focusWidget()) ? selectedRow() : -1;
    // `m_sections` must already hold the new list, because the layout change raised by this call
    // makes `expandNewChapters` read it.
    m_model->setEntries(std::move(chapters));
    emit expansionChanged();
    selectInPlaceOfGone(focusedRow);
    return true;
}

bool HighlightsOutlineView::saveNotes(const QWidget* except)
{
    bool isAllStored = true;
    for (AnnotationItemCellView* row : editedRows()) {
        if (row != except)
            isAllStored &= row->saveNote();
    }
    return isAllStored;
}

void HighlightsOutlineView::returnToOpenNote()
{
    if (const auto rows = editedRows(); !rows.isEmpty())
        rows.first()->editNote();
}

// Opens only chapters that weren't in the previous list, so one the student has collapsed stays
// so. If the list goes from chapters 1 and 2 to 2 and 3, only 3 is expanded; should 1 come back
// later, it counts as new.
void HighlightsOutlineView::expandNewChapters()
{
    const QSet<QString> former = std::exchange(m_chapterKeys, {});
    for (const HighlightListSection& section : std::as_const(m_sections)) {
        const QString key = keyOf(section);
        m_chapterKeys << key;
        if (!former.contains(key))
            rows().setExpanded(m_model->indexOfKey(key), true, false);
    }
}

/// The focus may have been on a note that was cleared, and no longer passes the filter.
void HighlightsOutlineView::selectInPlaceOfGone(int focusedRow)
{
    // One that was declined is forgotten, since the list has changed for another reason.
    const auto deletion = std::exchange(m_deletion, std::nullopt);
    const bool isDeleted = deletion && HighlightItem(m_book, deletion->token).isDeleted();
    // A confirmed deletion selects whatever has moved into the row's place, or the new last row:
    // with row 9 deleted and 9 rows left, that is row 8. Otherwise the selection is restored only
    // if the focus was in the list and nothing is selected any more.
    const int row = isDeleted ? deletion->row : focusedRow;
    if (row >= 0 && (isDeleted || selectedRow() < 0))
        selectRow(std::min(row, rowCount() - 1));
}

BasicTableCellView* HighlightsOutlineView::makeHighlightCell(LXHighlightToken token)
{
    using Row = AnnotationItemCellView;
    auto* row = new Row({m_book, token});
    // Refers into the row itself, which is sound for the handlers below because their connections
    // end with the row that sends the signals.
    const HighlightItem& item = row->highlightItem;

    m_workbook.currentPage.subscribe(row, [row](const std::optional<LXBookLocation>& place) {
        // The first test matters when there is no current page: a highlight without a location
        // would otherwise compare equal to it.
        row->setCurrentPage(place && place == row->highlightItem.location());
    });
    connect(row, &Row::pressed, this, [this, &item] {
        if (const auto location = item.location())
            m_workbook.goTo(*location);
    });
    connect(row, &Row::deleteWanted, this, [this, row, &item] {
        // The row number is noted before the request, as afterwards the row may be gone.
        m_deletion = {item.token, rowForView(row)};
        m_highlighters.deleteHighlight(item.collection, item.token);
    });
    // Beginning to edit one note stores the others that are open.
    connect(row, &Row::editingBegan, this, [this, row] { saveNotes(row); });
    connect(row, &Row::editingEnded, this, &HighlightsOutlineView::editingEnded);
    // Queued, so that the editor has taken on its new size before it is scrolled into view.
    for (const auto resized : {&Row::editingBegan, &Row::noteEdited})
        connect(
            row, resized, row, [this, row] { revealEditor(row); }, Qt::QueuedConnection);
    return row;
}

/// Of a row that is taller than the list, the line that is being typed.
void HighlightsOutlineView::revealEditor(const QWidget* row)
{
    // Carries out pending layouts now, so that the heights and the cursor position used below are
    // up to date.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
    const auto* box = row->findChild<QPlainTextEdit*>();
    // The call was queued, and the editor may have closed or lost the focus since.
    if (!box || !box->hasFocus())
        return;
    if (row->height() <= viewport()->height())
        return scrollToRowOfView(row);

    const QRect line = box->cursorRect().translated(box->mapTo(viewport(), QPoint()));
    const int below = std::max(0, line.bottom() + line.height() - viewport()->height());
    verticalScrollBar()->setValue(verticalScrollBar()->value() + std::min(line.top(), below));
}

// Asks the row widgets that exist at present, so no separate record of open editors has to be kept
// in step.
QList<AnnotationItemCellView*> HighlightsOutlineView::editedRows() const
{
    auto edited = viewport()->findChildren<AnnotationItemCellView*>(Qt::FindDirectChildrenOnly);
    edited.removeIf([](const AnnotationItemCellView* row) { return !row->isEditing(); });
    return edited;
}
