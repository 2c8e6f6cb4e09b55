#pragma once

#include "features/study/annotations/rows/EmptyAnnotationPages.h"

#include <QWidget>

#include <map>

class ExpandCollapseBar;
class HighlightsOutlineView;
class ProgressIndicatorViewController;
class QStackedLayout;
class ReaderHost;
class TabHeader;
class WorkbookViewModel;

/// The workbook's "Highlights & Notes" tab: the filter bar over the list, or over the reason why it is empty.
/// It keeps the model active while it is in sight. Owned by the workbook's panel.
class WorkbookAnnotationsViewController : public QWidget
{
    Q_OBJECT

public:
    WorkbookAnnotationsViewController(ReaderHost& host, WorkbookViewModel& model, QWidget* parent = nullptr);

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    using Reason = AnnotationsNullViewController::Reason;

    void makeList();
    void bindViewModel();
    void showSections();
    void showProgress();
    Reason reasonForNone() const;
    QWidget* emptyPage(Reason reason);

    ReaderHost& m_host;
    WorkbookViewModel& m_model;
    TabHeader* m_header;
    ProgressIndicatorViewController* m_progress;
    QStackedLayout* m_pages;

    // A side-loaded title has none of these.
    QWidget* m_filters = nullptr;
    QWidget* m_listPage = nullptr;
    ExpandCollapseBar* m_expandBar = nullptr;
    HighlightsOutlineView* m_outline = nullptr;
    std::map<Reason, QWidget*> m_emptyPages;
};
