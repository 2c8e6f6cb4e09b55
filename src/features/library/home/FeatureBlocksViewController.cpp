/*
 * Fills a grid with one card per way of getting titles, as the library's switches allow. The
 * constructor creates the blocks once; arrange() then places those not hidden, and runs again when
 * the width changes or the Explore offer comes or goes. m_blocks keeps the order of creation,
 * which is also the order on the page.
 */
#include "features/library/home/FeatureBlocksViewController.h"

#include "features/common/CommandTable.h"
#include "features/library/home/BlockViewController.h"
#include "features/library/model/LibraryActions.h"
#include "ui/support/Spacing.h"

#include <QGridLayout>

namespace {

constexpr int narrowestBlock = 184;
constexpr int narrowColumns = 2;

} // namespace

FeatureBlocksViewController::FeatureBlocksViewController(LibraryActions& library, QWidget* parent)
    : QWidget(parent), m_grid(new QGridLayout(this))
{
    m_grid->setContentsMargins({});
    m_grid->setSpacing(Spacing::medium);

    const LibraryActions::Switches& switches = library.switches;
    if (switches.redeemEnabled) {
        addBlock("redeem_icon", tr("Redeem an Access Code"),
                 tr("Enter a code from your school or bookstore."), [&library] { library.showRedeem(); });
    }
    QWidget* explore =
        addBlock("explore_icon", tr("Borrow a Book"),
                 tr("Find titles in %1 that you can borrow or keep.").arg(switches.exploreName), [&library] {
                     if (LibraryViewModel_V2* model = library.libraryViewModel())
                         model->setSelectedTab(LibraryViewModel_V2::Tab::explore);
                 });
    if (switches.shopNowEnabled) {
        addBlock("store_icon", tr("Shop for Textbooks"), tr("Browse the store in your web browser."),
                 [&library] { library.openStoreInBrowser(true); });
    }
    addBlock("import_icon", tr("Open an EPUB File"),
             tr("Choose a book of your own, or drop it on this window."),
             [this] { CommandTable::perform(Command::Open, this); });

    library.libraryViewModel()->hasExplore.subscribe(this, [this, explore](bool offered) {
        explore->setVisible(offered);
        arrange();
    });
}

BlockViewController* FeatureBlocksViewController::addBlock(const QString& imageName, const QString& title,
                                                           const QString& details,
                                                           std::function<void()> action)
{
    auto* block = new BlockViewController({imageName, title, details}, QBoxLayout::TopToBottom, this);
    connect(block, &BasicButton::pressed, this, std::move(action));
    // A new child counts as hidden until it is shown, and arrange() would leave it out.
    block->show();
    m_blocks.append(block);
    return block;
}

void FeatureBlocksViewController::resizeEvent(QResizeEvent* event)
{
    // Placing the blocks anew can change the height, which must not start another round.
    if (event->size().width() != event->oldSize().width())
        arrange();
}

void FeatureBlocksViewController::arrange()
{
    QList<QWidget*> offered = m_blocks;
    // isHidden() rather than isVisible(), which would be false for all blocks while the page
    // itself is not on the screen.
    offered.removeIf(std::mem_fn(&QWidget::isHidden));
    const int count = int(offered.size());
    // There is one gap fewer than there are blocks: with a spacing of 16, four blocks need 4 *
    // (184 + 16) - 16 = 784 pixels.
    const bool fitsOneRow = count * (narrowestBlock + m_grid->spacing()) - m_grid->spacing() <= width();
    const int columns = fitsOneRow ? count : std::min(count, narrowColumns);

    // Goes through all blocks, hidden ones too, so that nothing keeps an old cell and a column no
    // longer used gives up its share of the width.
    for (int column = 0; column < m_blocks.size(); ++column) {
        m_grid->removeWidget(m_blocks[column]);
        m_grid->setColumnStretch(column, column < columns ? 1 : 0);
    }
    for (int index = 0; index < count; ++index) {
        const int column = index % columns;
        // The last block fills the rest of its row: of three blocks in two columns, the third has
        // index 2, so it lands in row 1, column 0 and spans 2 - 0 = 2 columns.
        m_grid->addWidget(offered[index], index / columns, column, 1,
                          index == count - 1 ? columns - column : 1);
    }
}
