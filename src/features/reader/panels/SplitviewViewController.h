#pragma once

#include "features/reader/panels/BasicSplitView.h"
#include "platform/Published.h"
#include "state/BookState.h"

class DisclosureButton;

/// The body of a reader: the contents panel, the page, and a details side that holds one panel at a
/// time or else the margin. Opens and closes the sides, lets one give way when both don't fit, and
/// keeps their widths with the title. Owned by the reader's view.
///
/// Contents become its children. An operation changes the published state at once; the job that it
/// returns ends when the panes have come to rest, and need not be awaited. Nothing is fitted while
/// the view is hidden, as it has no width to speak of yet.
class SplitviewViewController : public BasicSplitView
{
    Q_OBJECT

public:
    static constexpr std::chrono::milliseconds saveInterval{5000};
    static constexpr std::chrono::milliseconds disclosureFocusDelay{500};

    explicit SplitviewViewController(BookState bookState, QWidget* parent = nullptr);
    ~SplitviewViewController() override;

    /// Without a value until an index panel is set.
    Published<std::optional<bool>> indexPanelVisible;

    /// Whether a details panel or the expanded margin is open. Turns false, too, when it has to give way.
    Published<bool> detailsPanelVisible;

    /// Stays as it is while a details panel covers the margin.
    Published<bool> gutterExpanded;

    void setIndexPanel(QWidget* panel, const QString& title, bool visible);
    Job<> setIndexPanelVisible(bool visible, bool animated = true);
    bool isIndexPanelVisible() const { return indexPanelVisible.value().value_or(false); }
    /// The index panel has closed only until the window is wide enough for it.
    bool indexPanelAwaitsRoom() const { return m_indexAwaitsRoom; }

    /// Without a panel, closes the one that is open and brings the margin back.
    Job<> showDetailsPanel(QWidget* panel, QString title = {}, bool animated = true);

    /// The margin is as wide as a details panel; collapsed, only its leading strip is in view. Until
    /// one is attached there is neither a strip nor a button for it.
    void attachGutter(QWidget* gutter);
    bool hasGutter() const { return !m_gutter.isNull(); }
    bool gutterVisible() const { return hasGutter() && m_gutterVisible; }

    /// Expands the margin, in place of any details panel. With `focus`, its button gets the focus.
    Job<> showGutter(bool focus = false);

    /// After a collapse the focus goes to `control`, or else to the margin's button.
    Job<> toggleGutterExpanded(QPointer<QWidget> control = {});

    /// Writes the widths now; otherwise that happens at intervals and on destruction.
    void savePanelWidths();

protected:
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;

private:
    PanelWidths wantedWidths() const;
    void fitWindow();
    void fit(PanelSide priority, bool animated);
    void giveWay(PanelSide side);
    void rememberWidths();
    void setGutterExpanded(bool expanded);
    void uncoverGutter();
    void updateDetailsVisible();
    Job<> showDetailsSide(bool animated);
    void installDetailsContent();
    void updateGutterDisclosureButton();

    BookState m_bookState;
    QString m_indexPanelTitle;
    QPointer<QWidget> m_detailsPanel;
    QPointer<QWidget> m_gutter;
    DisclosureButton* m_gutterDisclosureButton;
    bool m_gutterVisible = false;
    bool m_indexAwaitsRoom = false;

    /// What each side opens to.
    PanelWidths m_openWidths;
    PanelWidths m_savedWidths;
    Timer m_saveTimer;
};
