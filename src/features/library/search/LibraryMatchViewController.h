#pragma once

#include "features/study/searchresults/TypeAheadResults.h"
#include "ui/buttons/BasicButton.h"

class TextBlock;

/// A title that is suggested under the library's search box: its cover, its name with the state of its
/// download, and its author. It is named after what choosing it will do.
class LibraryMatchViewController : public BasicButton
{
    Q_OBJECT

public:
    explicit LibraryMatchViewController(TypeAheadResults result);

    QSize sizeHint() const override;
    int heightForWidth(int width) const override;

protected:
    void paintContent(QPainter& painter) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    static QString actionText(const BookViewModel& book);
    TextBlock titleBlock(int width) const;
    QRect titleBox(const TextBlock& title) const;
    int authorHeight() const;

    const TypeAheadResults m_result;
    QWidget* m_cover;
    QWidget* m_downloadState;
};
