/*
 * Shields plain text from two of Qt's readings. Ampersands are doubled against mnemonics, and tool
 * tips are escaped and wrapped in a paragraph of our own, so that no markup in the text takes
 * effect. One filter, shared by all widgets that ask for it, does this for tool tips as they are
 * about to show.
 */
#include "ui/support/PlainText.h"

#include <QApplication>
#include <QHelpEvent>
#include <QPointer>
#include <QToolTip>

namespace {

/// Converts at the last moment, so that `toolTip()` stays readable as the accessible description.
class PlainToolTipFilter : public QObject
{
public:
    using QObject::QObject;

    bool eventFilter(QObject* watched, QEvent* event) override
    {
        if (event->type() != QEvent::ToolTip)
            return false;
        auto* widget = static_cast<QWidget*>(watched);
        if (widget->toolTip().isEmpty())
            return false;
        QToolTip::showText(static_cast<QHelpEvent*>(event)->globalPos(), plainToolTip(widget->toolTip()),
                           widget);
        return true;
    }
};

} // namespace

// "R&D" becomes "R&&D", which Qt shows as "R&D".
QString escapeMnemonics(QString text)
{
    return text.replace("&", "&&");
}

QString unescapeMnemonics(QString text)
{
    return text.replace("&&", "&");
}

QString plainToolTip(const QString& text)
{
    // Qt wraps rich tooltips into a narrow column, which only suits the long ones.
    constexpr int longestUnwrapped = 60;
    constexpr int longest = 2000;
    if (text.isEmpty())
        return {};
    // 1999 characters and the ellipsis make 2000, which is no longer too long, so this calls
    // itself only once.
    if (text.size() > longest)
        return plainToolTip(text.left(longest - 1) + u'…');
    // Both values go into one `arg` call, so a "%1" within the text is not taken for a
    // placeholder. Either style keeps line breaks and runs of spaces.
    return QString("<p style='white-space:%1'>%2</p>")
        .arg(text.size() > longestUnwrapped ? "pre-wrap" : "pre", text.toHtmlEscaped());
}

void showToolTipAsPlainText(QWidget* widget)
{
    static QPointer<QObject> filter;
    if (!filter)
        filter = new PlainToolTipFilter(qApp);
    // Installing the same filter again does not double it, so repeated calls are harmless.
    widget->installEventFilter(filter);
}

void setPlainToolTip(QWidget* widget, const QString& text)
{
    showToolTipAsPlainText(widget);
    widget->setToolTip(text);
}
