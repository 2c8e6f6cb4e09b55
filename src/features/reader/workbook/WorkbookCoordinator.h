#pragma once

#include <QObject>
#include <QPointer>

class PanelFrame;
class ReaderHost;
class TabbedViewController;
class WorkbookViewModel;
enum class WorkbookTab;

/// Gives one reader its Workbook panel, with the tabs for highlights, bookmarks and flashcards. Nothing is
/// made until the panel is first shown. Owned by the reader's screen.
class WorkbookCoordinator : public QObject
{
    Q_OBJECT

public:
    explicit WorkbookCoordinator(ReaderHost& host);
    ~WorkbookCoordinator() override;

private:
    void offerCommand();
    QWidget* makePanel();
    void willShow();
    void showWorkbook(WorkbookTab tab);

    ReaderHost& m_host;
    std::unique_ptr<WorkbookViewModel> m_model;
    QPointer<PanelFrame> m_panel;
    QPointer<TabbedViewController> m_tabs;

    /// Off while the panel opens for another reason than the student's asking for it.
    bool m_takesFocus = false;
};
