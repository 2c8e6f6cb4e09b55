/*
 * Offers the actions on a title's downloaded copy and reports presses as signals, leaving the work
 * to its owner. It decides once, when made, whether updates can be checked for, but follows the
 * download state for as long as it lives. The model is used only in the constructor and not kept.
 */
#include "features/library/details/DeviceCopyActionsView.h"

#include "core/Colors.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>
#include <QPainter>

namespace {

constexpr int buttonHeight = 40;

BasicButton* makeButton(const QString& title, DynamicColor color)
{
    auto* button = new BasicButton(title, BasicButton::Look::Plain);
    button->setToolTip(title);
    button->setTextColor(color);
    button->setMouseOverTextColor(Colors::PaletteAllOnes);
    button->setMouseOverBackgroundColor(Colors::PaletteBrandSecondary);
    button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    button->setFixedHeight(buttonHeight);
    return button;
}

} // namespace

DeviceCopyActionsView::DeviceCopyActionsView(const BookViewModel& book, QWidget* parent) : QWidget(parent)
{
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(Spacing::large, Spacing::small, Spacing::large, Spacing::small);
    column->setSpacing(0);

    // A side-loaded title gets the Remove button alone.
    if (!book.book->isSideLoaded()) {
        BasicButton* check = makeButton(tr("Check for Book Updates"), Colors::PaletteLinkText);
        check->setImage("refresh_icon");
        connect(check, &BasicButton::pressed, this, &DeviceCopyActionsView::checkForUpdatesPressed);
        column->addWidget(check);
    }
    BasicButton* remove = makeButton(tr("Remove from Device"), Colors::PaletteRemoveFromDevice);
    connect(remove, &BasicButton::pressed, this, &DeviceCopyActionsView::removePressed);
    column->addWidget(remove);

    book.downloadState.subscribe(this, [this](const std::optional<DownloadState>& state) {
        // An empty optional equals no state, so the view is also hidden while the state is
        // unknown.
        setVisible(state == DownloadState::bookOnDevice);
    });
}

void DeviceCopyActionsView::paintEvent(QPaintEvent*)
{
    // One pixel along the top edge. The colour is resolved at each paint and not stored.
    QPainter(this).fillRect(0, 0, width(), 1, Colors::separator.resolved());
}
