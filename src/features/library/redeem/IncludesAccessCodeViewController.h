#pragma once

#include "state/BookViewModel.h"
#include "ui/views/BasicView.h"

class CheckmarkButton;

/// The card in a reader's corner which says that its title comes with an access code, and where to find
/// that. It belongs to the reader's view, and deletes itself when closed.
class IncludesAccessCodeViewController : public BasicView
{
    Q_OBJECT

public:
    /// For each opening of a title. Shows a card at the bottom trailing corner of `readerView`, unless the
    /// title has no code or the student has asked not to be told again.
    static void showIfNeeded(const BookViewModelPtr& book, QWidget* readerView);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    IncludesAccessCodeViewController(const BookViewModelPtr& book, QWidget* readerView);

    void moveToCorner();
    void closePressed();

    const QString m_bookId;
    CheckmarkButton* m_dontShowAgain;
};
