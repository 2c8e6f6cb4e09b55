#pragma once

#include "core/Colors.h"
#include "ui/lists/IndexPath.h"

#include <QAbstractScrollArea>
#include <QPointer>

#include <map>
#include <optional>

class CollectionFlowLayout;
class CollectionSource;
class LXCollectionViewItem;

/// A scrolling grid or row of cards, of which only those in sight and the selected one exist. The
/// selection is the keyboard's position: Tab and the arrows move it, Return and Space act on it.
class LXCollectionView : public QAbstractScrollArea
{
    Q_OBJECT

public:
    /// Takes `layout`.
    explicit LXCollectionView(CollectionFlowLayout* layout, QWidget* parent = nullptr);
    ~LXCollectionView() override;

    void setDataSource(CollectionSource* source);

    /// The selection keeps its index path, or moves to the last card if that is gone.
    void reloadData();

    /// Takes the selected card to where its content will be, focus and all. For data in a new order, just
    /// before `reloadData`: a screen reader is slow to ask for a card's name, and would be told the
    /// neighbour's.
    void moveSelectedItem(IndexPath indexPath);

    void setBackgroundColor(DynamicColor color);

    /// When off, Tab leaves the collection at once.
    void setOverrideTabHandling(bool overrides) { m_overrideTabHandling = overrides; }

    /// Makes the view as tall as all its rows, for a page that scrolls as a whole.
    void setGrowsToFit(bool grows);

    std::optional<IndexPath> selectedIndexPath() const { return m_selection; }

    /// Null for a card that is out of sight.
    LXCollectionViewItem* itemAt(IndexPath indexPath) const;

    /// The selected card; without one, the first card is selected.
    LXCollectionViewItem* currentItem();

    /// Selects a card and scrolls it to the top. Does nothing for a path outside the data. The keyboard
    /// focus follows if it is in the collection.
    void selectAndScroll(std::optional<IndexPath> indexPath);

    /// Selects a card where it is, which may be out of sight.
    void select(IndexPath indexPath);

    /// The same. False if the card isn't one of this view's.
    bool selectItem(const LXCollectionViewItem* item);
    void deselectAll();

    /// Scrolls as little as it takes to show the card.
    void scrollToItem(IndexPath indexPath);

    void focusCurrentOrFirst();
    void moveToNextItem() { moveByItem(true); }
    void moveToPreviousItem() { moveByItem(false); }
    void moveUp(bool far);
    void moveDown(bool far);
    int itemsPerRow() const;

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
    int heightForWidth(int width) const override;

signals:
    /// The keyboard has stepped off one end. The focus has already gone on to the neighbouring control.
    void unhandledTab(bool forward);

protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void focusInEvent(QFocusEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;

private:
    // Cards and scrolling.
    void updateLayout();
    void placeItems();
    void placeHeaders(const QRect& visibleArea);
    LXCollectionViewItem* ensureItem(IndexPath indexPath);
    void configure(LXCollectionViewItem* item, IndexPath indexPath);
    void recycle(LXCollectionViewItem* item);
    void scrollToStartOf(IndexPath indexPath);
    void revealInPage(IndexPath indexPath);
    QPoint scrollOffset() const;
    QRect visibleArea() const;
    QRect toViewport(const QRect& frame) const;
    bool scrollsSideways() const;

    // Selection and keyboard.
    void giveFocusToSelection();
    void followFocus(QWidget* before, QWidget* now);
    bool handleKey(const QKeyEvent& event, bool acts);
    void moveByItem(bool forward);
    void moveOrBeep(std::optional<IndexPath> target, std::optional<IndexPath> edge);
    void leave(bool forward);
    bool holdsFocus() const;
    LXCollectionViewItem* selectedItem() const;
    LXCollectionViewItem* itemContaining(const QWidget* widget) const;
    bool contains(IndexPath indexPath) const;
    std::optional<IndexPath> firstItemFrom(int section) const;
    std::optional<IndexPath> lastItemUpTo(int section) const;

    CollectionFlowLayout* m_layout;
    QPointer<CollectionSource> m_source;
    QList<int> m_itemCounts;
    std::map<IndexPath, LXCollectionViewItem*> m_items;
    QList<LXCollectionViewItem*> m_spareItems;
    std::map<int, QWidget*> m_headers;
    std::optional<IndexPath> m_selection;
    DynamicColor m_backgroundColor = Colors::PaletteDefaultBackground;
    bool m_overrideTabHandling = true;
    bool m_growsToFit = false;
    bool m_isMovingFocus = false;
};
