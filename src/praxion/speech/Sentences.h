#pragma once

#include "formats/SectionText.h"

/// All of `text`, cut where a voice is to end a sentence: behind no short form, initial or item's number.
QList<formats::TextExtent> sentencesOf(const QString& text);
