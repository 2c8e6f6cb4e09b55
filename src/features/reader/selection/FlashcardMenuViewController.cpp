/*
 * Lists the decks of the open book as buttons and emits the uuid of the one pressed. The
 * constructor reads the decks once, so a list that is already showing doesn't follow later
 * changes. Both isOffered and the constructor get their view model from deckListOf, which needs
 * the host's book view model to exist.
 */
#include "features/reader/selection/FlashcardMenuViewController.h"

#include "core/AppConfiguration.h"
#include "core/Colors.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/study/flashcards/model/FlashcardDeckListViewModel.h"
#include "state/BookViewModel.h"
#include "ui/containers/StackViewController.h"
#include "ui/popups/SingleButtonViewController.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QPainter>

namespace {

constexpr int listWidth = 240;
constexpr int rowInset = Spacing::small + Spacing::tiny;
constexpr int headingHeight = 25;
constexpr int noDeckRowHeight = 48;

/// The half row shows that there are more.
constexpr int tallestList = 11 * Metrics::controlHeight / 2;

class WrappingRow : public SingleButtonViewController
{
public:
    using SingleButtonViewController::SingleButtonViewController;

protected:
    // Replaces the base class's drawing so that the title can wrap within the row's fixed size.
    void paintContent(QPainter& painter) override
    {
        painter.drawText(rect().adjusted(rowInset, 0, -rowInset, 0),
                         Qt::AlignLeading | Qt::AlignVCenter | Qt::TextWordWrap, title());
    }
};

FlashcardDeckListViewModel& deckListOf(const ReaderHost& host)
{
    return *host.reader.bookViewModel->childViewModel<FlashcardDeckListViewModel>();
}

} // namespace

bool FlashcardMenuViewController::isOffered(const ReaderHost& host)
{
    // The configuration is asked first, so the deck list is not touched where flashcards are
    // turned off.
    return host.configuration.flashcardsEnabled && deckListOf(host).isAvailable();
}

FlashcardMenuViewController::FlashcardMenuViewController(const ReaderHost& host, const QString& title,
                                                         const QString& listName)
{
    // Decks that have no value yet count as none, and the menu then shows the single row instead
    // of a list.
    const auto decks = deckListOf(host).decks.value().value_or(FlashcardDeckListViewModel::Decks());
    if (decks.isEmpty()) {
        addNoDeckRow();
        return;
    }
    if (!title.isEmpty())
        addHeading(title);

    auto* list = addItem(new StackViewController);
    list->setAccessibleName(listName);
    list->setAccessibleDescription(tr("Flashcard decks scroll area"));
    // Five decks get five full rows. Six would need six but get five and a half, and the rest is
    // reached by scrolling.
    list->setFixedSize(listWidth, std::min(int(decks.size()) * Metrics::controlHeight, tallestList));
    for (const FlashcardDeckViewModelPtr& deck : decks) {
        auto* row = list->addItem(new SingleButtonViewController(deck->deck.title));
        // Ignored lets the row take the list's width whatever its title needs. A long title can't
        // widen it, and the tooltip has the full text.
        row->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
        row->setToolTip(deck->deck.title);
        // Keeps a copy of the uuid, so the row doesn't depend on the deck's view model.
        connect(row, &BasicButton::pressed, this, [this, uuid = deck->uuid] { emit deckChosen(uuid); });
    }
}

void FlashcardMenuViewController::addHeading(const QString& title)
{
    auto* heading = addItem(new BasicLabel(title, Fonts::medium(13), Colors::PaletteUnselectedButton));
    heading->setContentsMargins(rowInset, 0, rowInset, 0);
    heading->setFixedHeight(headingHeight);
    setAccessibleHeading(heading);
}

void FlashcardMenuViewController::addNoDeckRow()
{
    auto* row = addItem(new WrappingRow(tr("Go to your flashcards panel to create a new deck!")));
    row->setFixedSize(listWidth, noDeckRowHeight);
    // Uses the same signal as a deck's row, so callers need no second connection but have to
    // accept an empty uuid.
    connect(row, &BasicButton::pressed, this, [this] { emit deckChosen({}); });
}
