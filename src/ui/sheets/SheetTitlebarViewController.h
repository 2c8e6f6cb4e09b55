#pragma once

#include "ui/sheets/Sheet.h"
#include "ui/views/BasicView.h"

/// What to do when a sheet ends. At most one of these runs, once, and none after `owner` is gone.
struct SheetMethods
{
    const QObject* owner = nullptr;
    std::function<void()> closeMethod; ///< Escape or the Close button of a sheet with a title bar.
    std::function<void()> confirmMethod;
    std::function<void()> canceledMethod;
    std::function<void()> thirdMethod;
};

/// The title bar of a sheet, and the three ways to present one.
///
/// Each takes the content, which is made for one showing, sizes the sheet by its layout and ends it
/// with `endSheet(this, response)`. `parent` is any view of the window to cover, or null for the active
/// window. The result is null when there is no window; keep it, or the content, in a `QPointer`.
class SheetTitlebarViewController : public BasicView
{
    Q_OBJECT

public:
    explicit SheetTitlebarViewController(const QString& title, QWidget* parent = nullptr);

    /// With a title bar. While a sheet of that title is up on the window, it stays and is the result.
    static Sheet* show(QWidget* parent, QWidget* content, const QString& title, SheetMethods methods = {},
                       SheetPlacement placement = SheetPlacement::Centre);
    using BasicView::show;

    /// These two log how the sheet ended, and count an abort as cancelling.
    static Sheet* showWithoutTitlebar(QWidget* parent, QWidget* content, const QString& title,
                                      const QString& logString, SheetMethods methods = {});
    static Sheet* showAsAppModal(QWidget* content, const QString& title, const QString& logString,
                                 SheetMethods methods = {});

signals:
    void closePressed();

protected:
    void paintEvent(QPaintEvent* event) override;
};
