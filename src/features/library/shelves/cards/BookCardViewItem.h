#pragma once

#include "features/library/shelves/cards/LXCollectionDataSourceItem.h"
#include "ui/lists/LXCollectionViewItem.h"

class BasicButton;
class BasicLabel;
class CardCoverView;
class LXCollectionView;
class ResourceKindViewController;

/// One title in a grid: its cover, kind, name and options button. The grid owns the card and reuses it.
/// The keyboard rests on the options button, so Return and Space open the menu and not the title.
class BookCardViewItem : public LXCollectionViewItem
{
    Q_OBJECT

public:
    static constexpr QSize cardSize{238, 456};

    /// The line under the edition.
    enum class Remark { None, Author, Expiry };

    BookCardViewItem(LibraryActions& library, BookOptionsMenuCoordinator& optionsMenu,
                     const LXCollectionView& collectionView);

    void configure(const LXCollectionDataSourceItem& item, Remark remark);

    void setFocused(bool focused) override;
    bool performAction() override;
    void prepareForReuse() override;

private:
    void setupViews();
    void showRemark(Remark remark);
    void showExpiry(const BookViewModel& book);
    void updateNames();
    bool isSelected() const;

    LibraryActions& m_library;
    BookOptionsMenuCoordinator& m_optionsMenu;
    const LXCollectionView& m_collectionView;

    CardCoverView* m_cover;
    ResourceKindViewController* m_kinds;
    BasicButton* m_menuButton;
    BasicLabel* m_title;
    BasicLabel* m_edition;
    BasicLabel* m_remark;

    std::optional<LXCollectionDataSourceItem> m_item;
    Subscriptions m_subscriptions;
};
