#pragma once

#include <QString>

class Book;

/// What the log calls a title's kind: "PDF", "Sideloaded EPUB" and so on.
QString contentKindLabel(const Book& book);

/// How the log names a title: its kind, its id and its name in quotes.
QString logNameOf(const Book& book);
