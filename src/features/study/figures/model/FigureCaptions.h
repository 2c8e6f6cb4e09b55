#pragma once

#include <QCoreApplication>

/// The words that go with a picture in the figure viewer.
struct FigureCaptions
{
    Q_DECLARE_TR_FUNCTIONS(FigureCaptions)

public:
    static FigureCaptions of(const QString& captionTitle, const QString& captionBody, const QString& altText,
                             const QString& bookTitle);

    /// Of the window and the picture. Never empty.
    QString name;

    /// The two lines beneath the picture.
    QString title;
    QString description;

    bool operator==(const FigureCaptions&) const = default;
};
