#pragma once

#include <QString>

#include <memory>

class QMessageBox;

/// Logs a condition that the program can't recover from, shows it, and ends the process once the
/// alert is dismissed. Both texts are already translated.
[[noreturn]] void presentFatalError(const QString& title, const QString& description);

/// The same, under the title "Fatal Error".
[[noreturn]] void presentFatalError(const QString& description);

std::unique_ptr<QMessageBox> makeFatalAlert(const QString& title, const QString& description);
