#pragma once

#include <QVariant>

class QWebEngineView;

/// Runs a script in the view's page, in a world of its own, and waits for its value. That is empty if the
/// page goes first.
QVariant evaluateIn(QWebEngineView& view, const QString& script);
