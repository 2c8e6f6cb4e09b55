/*
 * Builds an error box and, for a fatal error, shows it and ends the process. `presentFatalError`
 * logs, waits in the modal box that `makeFatalAlert` builds, and exits once that closes. A
 * `QApplication` must exist by then.
 */
#include "core/FatalAlert.h"

#include "core/Colors.h"
#include "core/Log.h"

#include <QApplication>
#include <QLabel>
#include <QMessageBox>
#include <QPainter>
#include <QPushButton>

#include <cstdlib>

namespace {

/// Drawn here, since it may be the resources that are missing.
QPixmap warningIcon()
{
    // Sized in device pixels and then given the ratio, so the painter works in a 48 by 48 space:
    // at a ratio of 1.5 the pixmap is 72 by 72.
    QPixmap icon(QSize(48, 48) * qApp->devicePixelRatio());
    icon.setDevicePixelRatio(qApp->devicePixelRatio());
    icon.fill(Qt::transparent);

    QPainter painter(&icon);
    painter.setRenderHint(QPainter::Antialiasing);
    // The round pen adds 3 on every side and rounds the corners: the triangle's base grows from
    // 4..44 to 1..47, still inside the 48.
    painter.setPen(QPen(Colors::colorE65E15.resolved(), 6, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.setBrush(Colors::colorE65E15.resolved());
    painter.drawPolygon(QPolygon({{24, 7}, {44, 41}, {4, 41}}));
    painter.setPen(QPen(Qt::white, 4, Qt::SolidLine, Qt::RoundCap));
    painter.drawLine(24, 18, 24, 28);
    painter.drawPoint(24, 36);
    return icon;
}

} // namespace

std::unique_ptr<QMessageBox> makeFatalAlert(const QString& title, const QString& description)
{
    auto alert = std::make_unique<QMessageBox>(QMessageBox::Critical, title, title);
    // Set before the loop, which reaches only the labels that exist by then.
    alert->setInformativeText(description);
    // The box's own text format does not reach the informative text.
    for (QLabel* label : alert->findChildren<QLabel*>())
        label->setTextFormat(Qt::PlainText);

    alert->setIconPixmap(warningIcon());

    QPushButton* button = alert->addButton(QObject::tr("OK"), QMessageBox::AcceptRole);
    button->setToolTip(QObject::tr("Close error message"));
    button->setAccessibleDescription(button->toolTip());
    return alert;
}

void presentFatalError(const QString& title, const QString& description)
{
    // Logged before the box opens, so the message is kept even if the process is killed while the
    // box waits.
    logMessage("presentFatalError: " + title + ' ' + description);
    makeFatalAlert(title, description)->exec();
    qCCritical(Log::error).noquote() << "Fatal error:" << description;
    std::_Exit(EXIT_FAILURE); // no destructor may run on a half-built program
}

void presentFatalError(const QString& description)
{
    presentFatalError(QObject::tr("Fatal Error"), description);
}
