#pragma once

#include <QString>

class BookViewModel;

/// What a screen reader calls a title's cover, or the card that shows it.
QString coverAccessibleName(const QString& title, bool isDownloaded);
QString coverAccessibleName(const BookViewModel& book);
