#pragma once

#include "features/reader/panels/PanelWidths.h"
#include "platform/Job.h"
#include "ui/views/BasicView.h"

#include <QPointer>

class PanelSizer;
class SidePane;

/// Lays out the page between two side panes, animates changes of their widths and lets the user move
/// the dividers. What the sides hold, and when they open, is up to `SplitviewViewController`.
class BasicSplitView : public BasicView
{
    Q_OBJECT

public:
    static constexpr std::chrono::milliseconds resizeDuration{300};

    explicit BasicSplitView(QWidget* parent = nullptr);

    /// Takes `content` as a child; the former one is hidden.
    void presentCenter(QWidget* content);
    QWidget* center() const { return m_center; }

    /// Where the panes are, or are on their way to.
    PanelWidths widths() const { return m_widths; }

    /// Ends when no pane is moving.
    Job<> settled();

signals:
    /// The user moved a divider.
    void widthsChosen();

protected:
    SidePane& pane(PanelSide side) const { return *parts(side).pane; }

    /// Names the side and its divider for screen readers.
    void setPanelTitle(PanelSide side, const QString& title);

    /// Whether a closed details side keeps a strip in view. The closed index side then leaves as much
    /// free, which keeps the page in the middle. Without strips the page has all the room.
    void setKeepsStrips(bool keeps) { m_keepsStrips = keeps; }

    /// Takes over from a resize that is under way.
    void resizePanels(PanelWidths widths, bool animated);

    /// Makes Tab run through the panes as they are seen, whenever their contents were added.
    void orderTabStops();

private:
    struct Side
    {
        SidePane* pane;
        PanelSizer* sizer;
    };

    /// One moment of the layout: the panes' widths, and how far the page is from each edge.
    struct Frame
    {
        int indexPane = 0;
        int detailsPane = 0;
        int leadingInset = 0;
        int trailingInset = 0;

        Frame towards(const Frame& target, double progress) const;
        int gap(int total) const { return std::max(total - leadingInset - trailingInset, 0); }
        bool operator==(const Frame&) const = default;
    };

    Side makeSide(PanelSide side);
    const Side& parts(PanelSide side) const { return side == PanelSide::index ? m_index : m_details; }
    int growthFor(PanelSide side, int offset) const;
    void choose(PanelWidths widths);

    Frame targetFrame() const;
    Job<> slide();
    void showFrame(const Frame& frame, int centerWidth);
    void settle();
    void placeSizer(PanelSide side);
    void place(QWidget* widget, int x, int span) const;

    Side m_index;
    Side m_details;
    QPointer<QWidget> m_center;
    PanelWidths m_widths;
    PanelWidths m_widthsBeforeDrag;
    Frame m_frame;
    LatestJob<> m_sliding;
    std::optional<Deferred<>> m_settled;
    bool m_keepsStrips = false;
};
