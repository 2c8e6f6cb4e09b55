#pragma once

#include "features/common/OpenBookRequest.h"
#include "platform/Job.h"
#include "platform/Published.h"

#include <map>

class ReaderViewModel;
class SplitviewViewController;

/// What a feature gives the reader to have a place in the trailing panel.
struct TrailingPanel
{
    QString title;

    /// Called once, when the panel is first shown. The view becomes the split view's.
    std::function<QWidget*()> makeView;

    /// Called as the panel takes the place of another or of none, and as it gives its place up.
    std::function<void()> willShow = [] {};
    std::function<void()> didLeave = [] {};
};

/// The switchboard of a reader's side panels: shows one trailing panel at a time, remembers which, and takes
/// the reader to the place, search or panel that it is opened for. Owned by the reader's host.
class BookPanelsCoordinator : public QObject
{
    Q_OBJECT

public:
    struct Transition
    {
        bool animate = true;

        /// With no panel to show: expands the margin, and may give its button the focus.
        bool showGutterAfter = false;
        bool shouldFocusDisclosureButton = false;
    };

    BookPanelsCoordinator(ReaderViewModel& reader, SplitviewViewController& splitView);

    Published<TrailingPanelType> trailingPanelType{TrailingPanelType::none};

    /// Brings the panel's toolbar button. The panel is shown at once if it was open when the title was last
    /// read.
    void addPanel(TrailingPanelType type, TrailingPanel panel);

    /// Deletes their views, and leaves the open one remembered.
    void removePanels();

    /// The state changes at once; the job ends when the panels are at rest. A panel that was never added
    /// counts as none.
    Job<> setTrailingVC(TrailingPanelType type, Transition transition);
    void toggleTrailingPanel(TrailingPanelType type);
    void toggleContents();

    bool isAnyPanelOpen() const;
    void closePanels();

    void onOpenBook(const OpenBookRequest& request);

signals:
    void panelAdded(TrailingPanelType type);

    /// The reader was opened, or brought forward, for a search.
    void searchRequested(const QString& term);

private:
    QWidget* viewOf(TrailingPanelType type);
    void changePanel(TrailingPanelType type);

    ReaderViewModel& m_reader;
    SplitviewViewController& m_splitView;
    BookState m_bookState;
    std::map<TrailingPanelType, TrailingPanel> m_panels;
    std::map<TrailingPanelType, QPointer<QWidget>> m_views;
};
