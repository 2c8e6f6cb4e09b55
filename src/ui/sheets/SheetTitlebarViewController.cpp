/*
 * Builds sheets around a content widget and turns the response that ends each one into a call of
 * the matching method. The titled way adds a bar with a Close button and won't raise a second such
 * sheet with the same title on one window. The two plain ways share a helper that treats an abort
 * as a cancel. In all of them the sheet is fully set up before `begin`, which may show it within
 * the call.
 */
#include "ui/sheets/SheetTitlebarViewController.h"

#include "core/Log.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Accessibility.h"
#include "ui/support/DelayedFocus.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QBoxLayout>
#include <QPainter>
#include <QUuid>

namespace {

constexpr int barHeight = 48;
constexpr int mostRoomAskedForTitle = 240;

// A method that was left empty is skipped, so a caller sets just those it needs.
void run(const SheetMethods& methods, SheetResponse response)
{
    const auto& method = response == SheetResponse::Abort    ? methods.closeMethod
                         : response == SheetResponse::Cancel ? methods.canceledMethod
                         : response == SheetResponse::Third  ? methods.thirdMethod
                                                             : methods.confirmMethod;
    if (method)
        method();
}

/// Null, with the content deleted, when there is no window to put a sheet on.
Sheet* makeSheet(QWidget* parent, QWidget* content, const QString& title, const QString& operation)
{
    if (QWidget* view = Sheet::viewFor(parent))
        return new Sheet(view, content, title);
    logMessage(QString("⚠️ SheetTitlebarViewController.%1: No parent window available").arg(operation));
    content->deleteLater();
    return nullptr;
}

// The completion outlives this call, so it holds copies of the subject and the methods.
Sheet* beginPlainSheet(Sheet* sheet, const QString& logString, SheetMethods methods)
{
    const QString subject = sheet->windowTitle() + ' ' + logString;
    sheet->setBackgroundColor(Colors::PaletteDefaultBackground);
    sheet->begin(methods.owner, [subject, methods](SheetResponse response) {
        // This returns before the log line, so an abort leaves no trace there, and `closeMethod`
        // is never run for a plain sheet.
        if (response == SheetResponse::Abort)
            return run(methods, SheetResponse::Cancel);
        logMessage(subject + " - handling "
                   + (response == SheetResponse::Cancel  ? "cancel"
                      : response == SheetResponse::Third ? "third"
                                                         : "ok"));
        run(methods, response);
    });
    return sheet;
}

} // namespace

SheetTitlebarViewController::SheetTitlebarViewController(const QString& title, QWidget* parent)
    : BasicView(parent)
{
    setFixedHeight(barHeight);

    BasicButton* closeButton = BasicButton::withImage("x", tr("Close"));
    connect(closeButton, &BasicButton::pressed, this, &SheetTitlebarViewController::closePressed);

    auto* titleLabel = new BasicLabel(title);
    titleLabel->setFont(Fonts::semibold(15));
    titleLabel->setToolTip(title);
    titleLabel->setMaxLines(1);
    // The label's own size hint is ignored so that a long title can't widen the sheet. The minimum
    // width below is then all that it claims: a title 500 pixels wide asks for 240, a short one
    // for its text plus `Spacing::medium`.
    titleLabel->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    titleLabel->setMinimumWidth(std::min(titleLabel->fontMetrics().horizontalAdvance(title) + Spacing::medium,
                                         mostRoomAskedForTitle));
    setAccessibleHeading(titleLabel);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(0);
    row->addSpacing(Spacing::large);
    row->addWidget(titleLabel, 1);
    row->addWidget(closeButton);
    row->addSpacing(Spacing::small);
}

Sheet* SheetTitlebarViewController::show(QWidget* parent, QWidget* content, const QString& title,
                                         SheetMethods methods, SheetPlacement placement)
{
    // `viewFor` is applied here as in `makeSheet`, so that a null or passing parent is checked
    // against the same window that the new sheet would cover. A sheet without a title bar doesn't
    // count as a duplicate, even with the same title.
    if (Sheet* up = Sheet::attachedTo(Sheet::viewFor(parent));
        up && up->hasTitlebar() && up->windowTitle() == title) {
        logMessage("⚠️ SheetTitlebarViewController.show: Already presenting, ignoring duplicate call");
        // The caller may pass the content that is already showing, and deleting that would empty
        // the sheet that stays up.
        if (Sheet::containing(content) != up)
            content->deleteLater();
        return up;
    }
    // Asked first, since the content forgets its focus as it moves into the sheet.
    QWidget* chosen = content->focusWidget() ? content->focusWidget() : content->focusProxy();
    Sheet* sheet = makeSheet(parent, content, title, "show");
    if (!sheet)
        return nullptr;

    auto* titlebar = new SheetTitlebarViewController(title);
    // Close takes the same path as Escape: `reject` leads to `Sheet::done`, which ends the sheet
    // with `Abort`, and that runs `closeMethod`.
    connect(titlebar, &SheetTitlebarViewController::closePressed, sheet, &Sheet::reject);
    sheet->setTitlebar(titlebar);
    sheet->setPlacement(placement);
    // Focus is set once the content is in the sheet but before `begin`, because the sheet reads
    // its focus widget when it appears. The content's earlier choice wins over the first focusable
    // view.
    if (QWidget* first = chosen ? chosen : firstFocusableIn(content))
        first->setFocus();

    // The same eight characters start both log lines, so the start and end of one showing can be
    // matched.
    const QString trace = "📋 [" + QUuid::createUuid().toString(QUuid::WithoutBraces).left(8) + "] ";
    logMessage(trace
               + QString("SheetTitlebarViewController.show: Presenting sheet '%1' on window '%2'")
                     .arg(title, sheet->parentWidget()->window()->windowTitle()));
    // Title bar and placement have to be in place by now, since the sheet is measured, positioned
    // and made modal or not as it appears.
    sheet->begin(methods.owner, [trace, methods](SheetResponse response) {
        logMessage(trace + "Sheet ended with response: " + QString::number(int(response)));
        run(methods, response);
    });
    return sheet;
}

Sheet* SheetTitlebarViewController::showWithoutTitlebar(QWidget* parent, QWidget* content,
                                                        const QString& title, const QString& logString,
                                                        SheetMethods methods)
{
    Sheet* sheet = makeSheet(parent, content, title, "showWithoutTitlebar");
    return sheet ? beginPlainSheet(sheet, logString, std::move(methods)) : nullptr;
}

Sheet* SheetTitlebarViewController::showAsAppModal(QWidget* content, const QString& title,
                                                   const QString& logString, SheetMethods methods)
{
    // A null view makes the sheet modal to the whole application. `viewFor` isn't asked, so this
    // works without a window and the result is never null.
    return beginPlainSheet(new Sheet(nullptr, content, title), logString, std::move(methods));
}

void SheetTitlebarViewController::paintEvent(QPaintEvent*)
{
    // A line one pixel high along the bottom edge, at y = 47 for a bar of 48, parts the bar from
    // the content.
    QPainter(this).fillRect(0, height() - 1, width(), 1, Colors::PaletteCircleOver.resolved());
}
