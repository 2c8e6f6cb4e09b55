#pragma once

#include "praxion/Book.h"

/// Why a PDF without text can't be searched, highlighted or read aloud. Empty for any other title.
Task<QString> noticeForScan(BookPtr book);
