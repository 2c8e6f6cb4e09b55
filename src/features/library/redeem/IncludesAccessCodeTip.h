#pragma once

#include "platform/Job.h"
#include "state/BookViewModel.h"

/// For each opening of a title, in `readerView`: says that it comes with an access code and where to find
/// that, unless there is none or the student has asked not to be told again.
Job<> showIncludesAccessCodeTip(QWidget* readerView, BookViewModelPtr book);
