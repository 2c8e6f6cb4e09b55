#pragma once

#include "ui/lists/IndexPath.h"
#include "ui/views/BasicView.h"

/// The base of a collection view's cards. The view owns a card, reuses it once it is out of sight and
/// gives it the keyboard focus when it is selected; the card may pass that on to a control of its own.
class LXCollectionViewItem : public BasicView
{
    Q_OBJECT

public:
    explicit LXCollectionViewItem(QWidget* parent = nullptr);

    IndexPath indexPath() const { return m_indexPath; }

    /// Shows or hides the look of the selected card.
    virtual void setFocused(bool /*focused*/) {}

    /// What Return and Space do.
    virtual bool performAction() { return false; }

    /// The card has left the screen: the moment to drop its subscriptions and pictures.
    virtual void prepareForReuse() {}

private:
    friend class LXCollectionView;

    void setOpacity(double opacity);

    IndexPath m_indexPath;
};
