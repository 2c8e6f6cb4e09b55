#pragma once

#include <QString>

#include <optional>

/// A button of the reader's tab bars, as the brand describes it.
struct BrandedButton
{
    QString name;
    bool enabled = false;
    QString icon;
    QString title;
    QString label;
    QString hint;

    bool operator==(const BrandedButton&) const = default;
};

/// What a branded button can stand for.
enum class BrandedActionType {
    readerRequest,
    tocRequest,
    notebookRequest,
    bookmarksRequest,
    figuresRequest,
    flashcardRequest
};

enum class MainMenuButtonType { updateLibrary, help, rateApp, myAccount, signOut };

QString rawValue(BrandedActionType action);
std::optional<BrandedActionType> brandedActionNamed(const QString& name);
