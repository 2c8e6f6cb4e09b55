#pragma once

#include "praxion/support/TestEngine.h"

/// Stores a deck whose cards have these fronts, in the order in which they are listed, and the backs
/// "Back of <front>". Answers its uuid.
QString storeDeck(const Book& book, const QString& name, const QStringList& fronts = {});

LXFlashcardDeckRecord storedDeck(const QString& uuid);
QList<LXFlashcardDeckRecord> storedDecks(const Book& book);

/// Marks the card that is listed at `index`, and says so as the study screen does.
void markCard(const QString& deckUuid, int index, qint32 level);

/// While it is off, every write to the store fails.
void setStoreWritable(bool writable);

/// Chapters "Chapter 1", "Chapter 2" and so on, whose figures are captioned "Figure <chapter>.<number>".
EpubBuilder titleWithFigures(int chapters, int figuresInEach);
