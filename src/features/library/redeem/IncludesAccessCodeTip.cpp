/*
 * Tells the reader of a title with an access code how to find it, unless the tip was turned off
 * for that title. Those checks come before the wait, so nothing is left pending for other titles.
 */
#include "features/library/redeem/IncludesAccessCodeTip.h"

#include "clients/LocationsClient.h"
#include "features/common/Browser.h"
#include "state/BookState.h"
#include "ui/popups/TipBar.h"

namespace {

// Free functions have no `tr` of their own, so this one supplies the translation context.
QString tr(const char* text)
{
    return QCoreApplication::translate("IncludesAccessCodeTip", text);
}

void openInstructions()
{
    openInBrowser(dependency<LocationsClient>().getAccessCodeInstructionsUrl());
}

} // namespace

Job<> showIncludesAccessCodeTip(QWidget* readerView, BookViewModelPtr book)
{
    BookState state(book->bookid);
    if (!book->resourceKinds().contains(ResourceKind::AccessCode) || state.hasSeenIncludesAccessTip())
        co_return;
    co_await untilTipIsWelcome(readerView);
    // The second choice keeps its own copy of `state`, as the coroutine's local is gone by the
    // time it is clicked.
    TipBar::nearest(readerView)
        ->showTip(
            {.title = tr("Includes Access Code"),
             .text = tr("Visit the publisher or third party website online to redeem your access code and "
                        "start using your materials."),
             .choices = {{tr("How to Find My Access Code"), openInstructions},
                         {tr("Don't show this again"),
                          [state]() mutable { state.setHasSeenIncludesAccessTip(true); }}}});
}
