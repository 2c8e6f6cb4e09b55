#pragma once

#include "fixtures/EpubBuilder.h"

/// Three chapters of 60 paragraphs, ten to a page: pages 1 to 18. The first word of paragraph 17 of
/// chapter 2 is "Para2x17".
EpubBuilder longBook();

/// Paragraphs as those of `longBook`.
QString paragraphs(int chapter, int count);

/// Five pages of 600 by 800, of which the first is red and the rest say "Leaf 2" and so on.
EpubBuilder pictureBook();

/// A whole XHTML document.
QByteArray xhtml(const QString& body, const QString& head = {}, const QString& rootAttributes = {});
