/*
 * Stores, marks and reads decks through the session's flashcard service, past the view models, and
 * builds a book with numbered figures. Tests use it to prepare data and to check what was really
 * saved.
 */
#include "features/study/flashcards/support/TestDecks.h"

#include "features/study/flashcards/model/Proficiency.h"
#include "praxion/SessionContext.h"
#include "praxion/store/Store.h"

namespace {

Flashcards service()
{
    // Looked up at each call rather than kept, so the helpers still work after the engine has been
    // restarted.
    return PraxionSession::shared().user().flashcards().value();
}

} // namespace

QString storeDeck(const Book& book, const QString& name, const QStringList& fronts)
{
    const QString uuid = await(service().addDeck(name, book.id())).uuid;
    // A new card goes to the top of its deck. Adding them from last to first leaves them in the
    // order of fronts, so index 0 is the first front.
    for (auto front = fronts.rbegin(); front != fronts.rend(); ++front)
        await(service().addCard(uuid, LXFlashcardContentRecord::text(*front),
                                LXFlashcardContentRecord::text("Back of " + *front)));
    return uuid;
}

LXFlashcardDeckRecord storedDeck(const QString& uuid)
{
    return await(service().getDeck(uuid));
}

QList<LXFlashcardDeckRecord> storedDecks(const Book& book)
{
    return await(service().getDeckList(book.id()));
}

void markCard(const QString& deckUuid, int index, qint32 level)
{
    // The index follows the stored order, newest card first, and must exist. The mark is stored
    // before it is announced; the post is what tells open models about it.
    NotificationCenter::shared().post(
        proficiencyAddedNotification,
        await(service().addProficiency(storedDeck(deckUuid).cards[index].uuid, level)));
}

void setStoreWritable(bool writable)
{
    // query_only makes SQLite refuse writes while reads go on. It lasts until reset, so a test
    // must turn writing on again before it stores anything.
    PraxionSession::shared().context().store->readOrThrow([&](sqlite::Database& database) {
        writable ? database.executeScript("PRAGMA query_only = 0")
                 : database.executeScript("PRAGMA query_only = 1");
    });
}

EpubBuilder titleWithFigures(int chapters, int figuresInEach)
{
    EpubBuilder epub;
    for (int chapter = 1; chapter <= chapters; ++chapter) {
        QString body;
        for (int figure = 1; figure <= figuresInEach; ++figure) {
            const QString number = QString("%1.%2").arg(chapter).arg(figure);
            // arg() replaces each %1, so one number such as 3.2 names the file, the alt text and
            // the caption alike.
            body += QString(R"(<figure><img src="%1.png" alt="Alt %1"/>)"
                            "<figcaption>Figure %1 A view.</figcaption></figure>")
                        .arg(number);
            epub.resource(number + ".png",
                          EpubBuilder::png({300, 200}, QColor::fromHsv(figure * 47 % 360, 120, 200)));
        }
        epub.chapter(QString("Chapter %1").arg(chapter), body);
    }
    return epub;
}
