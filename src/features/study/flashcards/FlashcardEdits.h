#pragma once

#include "platform/Published.h"
#include "praxion/LXFlashcardRecords.h"

#include <QCoreApplication>

// What the student is typing. The panel's coordinator keeps it, so it outlives any row that shows it.

/// A deck's name while it is being given or changed.
struct FlashcardEditDeckViewModel
{
    Q_DECLARE_TR_FUNCTIONS(FlashcardEditDeckViewModel)

public:
    FlashcardEditDeckViewModel() = default;
    FlashcardEditDeckViewModel(QString uuid, const QString& name)
        : uuid(std::move(uuid)), formerName(name), name(name)
    {}

    /// Empty for a new deck.
    const QString uuid;
    const QString formerName;
    QString name;
    /// Why it has not been saved; empty if nothing is wrong.
    Published<QString> error;

    bool isValid() const { return !name.trimmed().isEmpty(); }
    bool hasNewName() const { return isValid() && name != formerName; }
    static QString invalidNameText() { return tr("Please enter a valid deck name."); }
};

/// A card while it is being made or changed.
struct FlashcardEditCardViewModel
{
    explicit FlashcardEditCardViewModel(const LXFlashcardCardRecord& card)
        : uuid(card.uuid), formerFront(card.front), formerBack(card.back), frontInput(card.front),
          backInput(card.back)
    {}

    /// Empty for a new card.
    const QString uuid;
    const LXFlashcardContentRecord formerFront;
    const LXFlashcardContentRecord formerBack;
    Published<LXFlashcardContentRecord> frontInput;
    Published<LXFlashcardContentRecord> backInput;
    /// Whether saving was refused because both sides are empty.
    Published<bool> wasRefusedAsBlank;
    /// Why it could not be stored; empty if nothing is wrong.
    Published<QString> error;

    /// From what is stored: of a new card, nothing is.
    bool isChanged() const
    {
        return uuid.isEmpty() || frontInput.value() != formerFront || backInput.value() != formerBack;
    }

    void swapSides()
    {
        const LXFlashcardContentRecord front = frontInput.value();
        frontInput.set(backInput.value());
        backInput.set(front);
    }
};

using FlashcardDeckEdit = std::shared_ptr<FlashcardEditDeckViewModel>;
using FlashcardCardEdit = std::shared_ptr<FlashcardEditCardViewModel>;
