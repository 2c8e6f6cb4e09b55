#pragma once

#include <QWidget>

class BlockViewController;
class LibraryActions;
class QGridLayout;

/// The ways of getting more titles that the brand offers, side by side or, where that is too narrow, in two
/// columns. Owned by the home page.
class FeatureBlocksViewController : public QWidget
{
    Q_OBJECT

public:
    explicit FeatureBlocksViewController(LibraryActions& library, QWidget* parent = nullptr);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    BlockViewController* addBlock(const QString& imageName, const QString& title, const QString& details,
                                  std::function<void()> action);
    void arrange();

    QGridLayout* m_grid;
    QList<QWidget*> m_blocks;
};
