#pragma once

#include "features/reader/workbook/WorkbookAnnotationsViewModel_V2.h"
#include "ui/lists/BasicOutlineView.h"
#include "ui/lists/KeyedModel.h"

class AnnotationItemCellView;
class HighlightersCoordinator;
class WorkbookViewModel;

/// The list of the workbook's highlights tab, which owns it: chapters, open until the student shuts them, and
/// their highlights.
class HighlightsOutlineView : public BasicOutlineView
{
    Q_OBJECT

public:
    HighlightsOutlineView(BookPtr book, WorkbookViewModel& workbook, HighlightersCoordinator& highlighters,
                          QWidget* parent = nullptr);

    /// Changes nothing, and answers false, if that would take away a note that is being typed.
    bool setData(const QList<HighlightListSection>& sections);

    /// Closes the open editors, but for those whose note cannot be stored.
    /// False if one could not be stored.
    bool saveNotes(const QWidget* except = nullptr);

    /// Brings an open editor, if there is one, into sight with the keyboard in it.
    void returnToOpenNote();

signals:
    void editingEnded();

private:
    /// A chapter's title, or a highlight.
    using Entry = std::variant<QString, LXHighlightToken>;

    struct Deletion
    {
        LXHighlightToken token;
        int row;
    };

    void expandNewChapters();
    void selectInPlaceOfGone(int focusedRow);
    BasicTableCellView* makeHighlightCell(LXHighlightToken token);
    void revealEditor(const QWidget* row);
    QList<AnnotationItemCellView*> editedRows() const;

    const BookPtr m_book;
    WorkbookViewModel& m_workbook;
    HighlightersCoordinator& m_highlighters;
    KeyedModel<Entry>* m_model;
    QList<HighlightListSection> m_sections;
    QSet<QString> m_chapterKeys;
    std::optional<Deletion> m_deletion;
};
