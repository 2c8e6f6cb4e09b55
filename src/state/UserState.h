#pragma once

#include "platform/Published.h"

#include <memory>

class BookViewModel;

/// What this device has already shown or done once, whoever is signed in. Several owners make their
/// own; all work on one store, but each reads its published flags only when it is made.
class UserState : public QObject
{
public:
    explicit UserState(QObject* parent = nullptr);

    /// True until a title has been checked for a newer version; fixed for the life of this object.
    const bool firstTimeUser;

    // Each assignment is stored.
    Published<bool> hasUserSeen11_0_HomeOnBoarding;
    Published<bool> hasUserSeen11_0_LibraryOnBoarding;
    Published<bool> hasUserSeen11_0_FavoritesOnBoarding;

    bool hasSeenFigureViewer() const { return flag("UserHasSeenFigureViewerHelp"); }
    void setHasSeenFigureViewer(bool value) { setFlag(value, "UserHasSeenFigureViewerHelp"); }
    bool hasSeenMentivaTooltip() const { return flag("UserHasSeenMentivaTooltip"); }
    void setHasSeenMentivaTooltip(bool value) { setFlag(value, "UserHasSeenMentivaTooltip"); }
    bool hasSeenMentivaPreferences() const { return flag("UserHasSeenMentivaPreferences"); }
    void setHasSeenMentivaPreferences(bool value) { setFlag(value, "UserHasSeenMentivaPreferences"); }
    bool hasSeen10_0Onboarding() const { return flag("UserHasSeen10_0Onboarding"); }
    void setHasSeen10_0Onboarding(bool value) { setFlag(value, "UserHasSeen10_0Onboarding"); }
    bool hasSeen10_4Onboarding() const { return flag("UserHasSeen10_4Onboarding"); }
    void setHasSeen10_4Onboarding(bool value) { setFlag(value, "UserHasSeen10_4Onboarding"); }
    bool hasSeenSideLoadingOnboarding() const { return flag("UserHasSeenSideLoadingOnboarding"); }
    void setHasSeenSideLoadingOnboarding(bool value) { setFlag(value, "UserHasSeenSideLoadingOnboarding"); }

    QString onboardingVersion() const;
    void setOnboardingVersion(const QString& version);

    void setHasUserOpenedBook(const QString& bookId, bool opened);
    void setLastCheckForUpdatedBook(const QString& bookId);

    bool hasSeenExpiredPopup(const QString& bookId) const;
    void setSeenExpiredPopup(const QString& bookId);

    /// Lets the notice of each renewed title show again at its next expiry.
    void resetExpiredPopupFlags(const QList<std::shared_ptr<BookViewModel>>& books);

private:
    static bool flag(const QString& key);
    static void setFlag(bool value, const QString& key);
    void keepStored(Published<bool>& published, const QString& key);
};
