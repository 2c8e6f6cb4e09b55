#pragma once

#include <QSaveFile>

/// Replaces a file only once all that was written is on the disk. On a full one, Qt 6.4's own `commit`
/// answers true all the same, and puts whatever fitted in the file's place.
class SaveFile : public QSaveFile
{
public:
    using QSaveFile::QSaveFile;

    bool commit() { return flush() && QSaveFile::commit(); }
};
