#pragma once

#include "features/library/shelves/cards/FittedCover.h"
#include "features/library/shelves/cards/LXCollectionDataSourceItem.h"
#include "platform/Timer.h"
#include "ui/views/BasicView.h"

class DownloadProgressImageView;
class LibraryActions;

/// The cover on a card, with its shadow and the state of the download. It grows under the pointer, inside
/// its own bounds, and a click on it performs the title's primary action.
class CardCoverView : public BasicView
{
    Q_OBJECT

public:
    /// The room around the resting cover, for its growth and its shadow.
    static constexpr QMargins inset{9, 8, 9, 12};

    CardCoverView(LibraryActions& library, CoverShape shape, int hoverGrowth, QWidget* parent = nullptr);

    void configure(const LXCollectionDataSourceItem& item);
    void reset();

    /// The next press is for the title shown now, even if the card shows another by the time the click has
    /// been counted. A button that stands for the cover reports its own mouse here.
    void noteMouseDown(bool isDown);

    /// From now on, a click on the title's name does what one on its cover does.
    void includeName(QWidget* name);

    const QPixmap& picture() const { return m_picture; }

    /// Where the cover lies at the moment.
    QRectF coverRect() const;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void performPrimaryAction();
    void showCover(const QByteArray& data);
    Job<> loadCover(QByteArray data);
    void setPicture(const QPixmap& picture);
    void setHovering(bool hovering);
    void placeDownloadState();
    QSize restingSize() const;

    LibraryActions& m_library;
    CoverShape m_shape;
    int m_hoverGrowth;
    BasicView* m_dimming;
    DownloadProgressImageView* m_ring;

    std::optional<LXCollectionDataSourceItem> m_item;
    std::optional<LXCollectionDataSourceItem> m_clickedItem;
    Timer m_clickExpiry;
    Subscriptions m_subscriptions;
    QByteArray m_coverData;
    QPixmap m_picture;
    LatestJob<> m_coverLoad;
    LatestJob<> m_zooming;
    double m_zoom = 0; ///< From 0 at rest to 1 under the pointer.
};
