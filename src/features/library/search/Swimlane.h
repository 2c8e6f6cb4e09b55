#pragma once

#include "ui/views/BasicView.h"

class BasicButton;
class LXCollectionView;
class PagedItemsFlowLayout;

/// A row of cards under a heading, with two arrows that scroll it by its width. An arrow that can scroll
/// shows under the pointer and with full keyboard access; for a screen reader both always do.
class Swimlane : public BasicView
{
    Q_OBJECT

public:
    Swimlane(const QString& heading, qsizetype count);

    /// For the owner to fill.
    LXCollectionView& cards() const { return *m_cards; }

protected:
    void changeEvent(QEvent* event) override;

private:
    void nameArrows();
    void updateScrollButtons();

    PagedItemsFlowLayout* m_layout;
    BasicButton* m_previous;
    BasicButton* m_next;
    LXCollectionView* m_cards;
};
