#pragma once

// Questions, errors and alerts, as sheets. None of these waits for the answer. `parent` is any view of
// the window to cover, or null for the active window; when it is destroyed, its question goes too.

#include <QPixmap>
#include <QString>

#include <functional>

class QObject;
class QWidget;

struct Question
{
    QString title;
    QString question;
    QString trueChoice;
    QString trueTooltip;
    QString falseChoice; ///< Empty for a sheet with one button.
    QString falseToolTip;
    QPixmap overrideImage;           ///< In place of the application's icon.
    bool isConfidential = false;     ///< Keeps `question` out of the log.
    bool focusesFalseChoice = false; ///< For a question whose true choice loses work.
    bool isUnasked = false; ///< It may come up under a key or a click that was meant for something else.

    /// At most one of the methods runs, once. When `owner` is destroyed, the sheet goes and neither runs.
    const QObject* owner = nullptr;
    std::function<void()> okMethod;
    std::function<void()> cancelMethod; ///< Also for Escape, and when another sheet takes its place.
};

void askQuestion(QWidget* parent, const Question& question);

/// For a button that deletes what took the student some work. `title` is the question, and `text` says what
/// is deleted.
void askToDelete(QWidget* parent, const QString& title, const QString& text, const QObject* owner,
                 const std::function<void()>& remove);

/// As `askToDelete`, for what is quickly made again: a click deletes it at once. A key may have been meant
/// for text that is being typed, so it has to be confirmed.
void deleteOrAsk(QWidget* parent, const QString& title, const QString& text, const QObject* owner,
                 const std::function<void()>& remove);

/// For a key or button that throws away what has been written: Escape leads back to the text everywhere else.
void askToDiscard(QWidget* parent, const QObject* owner, const std::function<void()>& discard);

/// In a window of its own, which blocks all others.
void askAppModalQuestion(const Question& question);

/// Without an image, and with the buttons one below the other: for long choices.
void askVerticalQuestion(QWidget* parent, const Question& question);

/// One "OK" button. Without a description nothing is shown. The report outlives `parent` if its window does.
void presentError(QWidget* parent, const QString& title, const QString& description);
void presentAlert(QWidget* parent, const QString& title, const QString& description);
/// As a question that `isUnasked`, over the active window.
void presentUnaskedAlert(const QString& title, const QString& description);
