#pragma once

#include "features/library/model/LibraryViewModel_V2.h"

#include <QCoreApplication>

class LibraryActions;
class UserState;

enum class ShelfType { myLibrary, favorites };

/// One shelf: its titles, its words and pictures, and whether it still introduces itself. Its page owns it.
class ShelfViewModel
{
    Q_DECLARE_TR_FUNCTIONS(ShelfViewModel)

public:
    struct Config
    {
        static Config myLibrary(const QString& brand);
        static Config favorites();

        ShelfType shelfType;
        QString title;
        QString gridName;

        /// Said by the empty page and by the banner alike.
        QString introductionTitle;
        QStringList introductionParagraphs;
        QString helpTitle;
        QString helpDescription;

        QString emptyShelfImage;
        QString onboardingImage;
    };

    ShelfViewModel(ShelfType type, LibraryActions& library, UserState& userState);

    const Config config;

    /// Absent until the first list arrives.
    const Stream<std::optional<BookList>> books;

    bool shouldShowOnboarding() const;
    void dismissOnboarding();
    void openSupportPage() const;

private:
    bool isMyLibrary() const { return config.shelfType == ShelfType::myLibrary; }

    UserState& m_userState;
};
