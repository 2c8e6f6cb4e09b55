// note_writer DATA_FOLDER BOOK_ID SERVICE: writes notes until it is killed, and prints the id of each
// highlight once the engine has acknowledged its note.

#include "praxion/PraxionLibraryService.h"
#include "praxion/PraxionSession.h"
#include "praxion/note_writer/NoteWriter.h"
#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestAppConfig.h"

#include <QCoreApplication>

#include <iostream>

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const QString dataFolder = QCoreApplication::arguments().value(1);
    qputenv("TMPDIR", QFile::encodeName(dataFolder)); // a killed process cannot tidy up

    LXSessionConfig config(std::make_shared<TestAppConfig>());
    config.dataFolder = dataFolder;
    config.serviceUrl = QUrl(QCoreApplication::arguments().value(3));
    PraxionSession::configure(config);

    const BookPtr book = PraxionLibraryService().getBook(QCoreApplication::arguments().value(2));
    while (book) {
        const auto token = book->createHighlight(passageIn(*book, 0), "text");
        if (!token || !book->highlights().setNoteText(*token, noteWrittenOn(token->id)))
            break;
        std::cout << token->id << std::endl;
    }
    return EXIT_FAILURE;
}
