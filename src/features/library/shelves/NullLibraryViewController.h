#pragma once

#include "features/library/shelves/ShelfViewModel.h"

#include <QWidget>

class BigButton;

/// What a shelf shows while it has no titles: a picture, an explanation and where to turn. Owned by the
/// shelf's page.
class NullLibraryViewController : public QWidget
{
    Q_OBJECT

public:
    NullLibraryViewController(const ShelfViewModel::Config& shelf, bool shopNowEnabled,
                              QWidget* parent = nullptr);

    QWidget* topButton() const;

signals:
    void topPressed();
    void bottomPressed();

private:
    BigButton* m_topButton;
};
