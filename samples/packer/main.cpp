#include "Manuscript.h"

#include <QGuiApplication>
#include <QHashFunctions>

#include <iostream>

int main(int argc, char* argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    // Qt orders a PDF's fonts by it, and a file that is not the same offers the students a new version.
    QHashSeed::setDeterministicGlobalSeed();
    const QGuiApplication application(argc, argv);
    const QStringList arguments = QGuiApplication::arguments();
    try {
        if (arguments.size() != 3)
            throw std::runtime_error("Usage: pack-sample FOLDER OUTPUT.{epub,pdf}");
        const auto write = arguments[2].endsWith(".pdf") ? writePdf : writeEpub;
        write(Manuscript(arguments[1]), arguments[2]);
        return EXIT_SUCCESS;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return EXIT_FAILURE;
    }
}
