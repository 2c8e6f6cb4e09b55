#pragma once

#include "ui/lists/BasicOutlineView.h"
#include "ui/lists/BasicTableCellView.h"

class DisclosureButton;
class TOCButton;
struct TOCViewModel;

/// A row of the contents: a chapter's toggle, the title with its page, and the line that marks the
/// current entry. Owned by the outline, and only while it is in sight.
class TOCItemCellView : public BasicTableCellView, public BasicOutlineChapterProtocol
{
    Q_OBJECT

public:
    static constexpr std::chrono::milliseconds refocusDelay{3000};

    TOCItemCellView(const TOCViewModel& node, QString pageLabel, QWidget* parent = nullptr);

    void setCurrent(bool current);
    void setDisclosureExpanded(bool expanded) override;

signals:
    void chosen();
    void toggleRequested();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void makeDisclosureButton();
    void stepIn();
    void stepOut();

    const QString m_title;
    const QString m_pageLabel;
    TOCButton* m_titleButton;
    DisclosureButton* m_disclosureButton = nullptr;
    BasicView* m_currentPageLine;
};
