#pragma once

#include "features/library/shelves/cards/LXCollectionDataSourceItem.h"
#include "ui/views/BasicView.h"

class BasicButton;
class BasicLabel;
class CardCoverView;
class NewBigButton;
class ResourceKindViewController;

/// One of the titles last read, with a button for the next thing to do with it. Owned by the block of recent
/// activity, which gives it one title after another.
class RecentActivityBookCardViewController : public BasicView
{
    Q_OBJECT

public:
    RecentActivityBookCardViewController(LibraryActions& library, BookOptionsMenuCoordinator& optionsMenu,
                                         QWidget* parent = nullptr);

    BookViewModelPtr book() const { return m_item ? m_item->bookViewModel() : nullptr; }

    /// Without a title, the card hides.
    void configure(const BookViewModelPtr& book);

private:
    void setupViews();
    void bindControls(BookOptionsMenuCoordinator& optionsMenu);
    void showState(const std::optional<DownloadState>& state);
    QString actionTitle(const std::optional<DownloadState>& state) const;

    LibraryActions& m_library;
    CardCoverView* m_cover;
    ResourceKindViewController* m_kinds;
    BasicButton* m_menuButton;
    BasicLabel* m_title;
    BasicLabel* m_edition;
    NewBigButton* m_actionButton;

    std::optional<LXCollectionDataSourceItem> m_item;
    Subscriptions m_subscriptions;
};
