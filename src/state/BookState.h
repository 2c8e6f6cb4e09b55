#pragma once

#include "praxion/StorageEntity.h"

/// The reader's side panel at the trailing edge. The values are stored.
enum class TrailingPanelType { search = 0, workbook = 1, none = 2, mentiva = 3 };

/// How the reader looked for one title on this device, and which of its tips were shown. A cheap value
/// that caches nothing, so all copies agree. Without an id, reads give defaults and writes do nothing.
class BookState
{
public:
    static constexpr int defaultPanelWidth = 434;

    explicit BookState(QString isbn = {}) : m_isbn(std::move(isbn)) {}

    /// The title's `Book::id`.
    const QString& isbn() const { return m_isbn; }

    /// The practice-question panel is never reopened: it is stored as none.
    TrailingPanelType getOpenPanel() const;
    void setOpenPanel(TrailingPanelType panel);

    // A scale and the two fits are one setting: each write replaces the others.
    std::optional<double> getBookScale() const;
    std::optional<bool> isFitWidth() const;
    std::optional<bool> isFitHeight() const;
    void setBookScale(std::optional<double> scale);
    void setFitWidth();
    void setFitHeight();

    int tocWidth() const { return width("tocWidthKey"); }
    void setTocWidth(int value) { setWidth(value, "tocWidthKey"); }
    int panelWidth() const { return width("panelWidthKey"); }
    void setPanelWidth(int value) { setWidth(value, "panelWidthKey"); }

    /// Seconds since 1970; 0 if the title has never been checked.
    double lastCheckForUpdatedBook() const;

    // Preferences
    bool gutterExpanded() const { return flag("gutterExpandedKey"); }
    void setGutterExpanded(bool value) { setFlag(value, "gutterExpandedKey"); }
    bool showTOCOnOpen() const { return flag("ShowTOCOnOpen", true); }
    void setShowTOCOnOpen(bool value) { setFlag(value, "ShowTOCOnOpen"); }
    bool followDisplayForBackgroundColor() const { return flag("followDisplayForBackgroundColor", true); }
    void setFollowDisplayForBackgroundColor(bool value) { setFlag(value, "followDisplayForBackgroundColor"); }
    bool showMentivaInReader() const { return flag("UserShowMentivaInReader", true); }
    void setShowMentivaInReader(bool value) { setFlag(value, "UserShowMentivaInReader"); }
    bool showMentivaNudgeForEachQuestion() const { return flag("UserShowMentivaNudgeForEachQuestion", true); }
    void setShowMentivaNudgeForEachQuestion(bool value)
    {
        setFlag(value, "UserShowMentivaNudgeForEachQuestion");
    }

    // Tips that are shown once
    bool hasSeenBookmarkTooltip() const { return flag("UserHasSeenBookmarkTooltip"); }
    void setHasSeenBookmarkTooltip(bool value) { setFlag(value, "UserHasSeenBookmarkTooltip"); }
    bool hasSeenIncludesAccessTip() const { return flag("UserHasSeenIncludesAccessTip"); }
    void setHasSeenIncludesAccessTip(bool value) { setFlag(value, "UserHasSeenIncludesAccessTip"); }
    bool hasSeenMentivaAAPopover() const { return flag("UserHasSeenMentivaAAPopover"); }
    void setHasSeenMentivaAAPopover(bool value) { setFlag(value, "UserHasSeenMentivaAAPopover"); }
    bool hasSeenMentivaGutterCard() const { return flag("UserHasSeenMentivaGutterCard"); }
    void setHasSeenMentivaGutterCard(bool value) { setFlag(value, "UserHasSeenMentivaGutterCard"); }
    bool hasSeenMentivaDisabledByPub() const { return flag("UserHasSeenMentivaDisabledByPub"); }
    void setHasSeenMentivaDisabledByPub(bool value) { setFlag(value, "UserHasSeenMentivaDisabledByPub"); }
    bool hasSeenAIVoicesOnboarding() const { return flag("UserHasSeenAIVoicesOnboarding"); }
    void setHasSeenAIVoicesOnboarding(bool value) { setFlag(value, "UserHasSeenAIVoicesOnboarding"); }
    bool hasSeenAIVoicesEnabled() const { return flag("UserHasSeenAIVoicesEnabled"); }
    void setHasSeenAIVoicesEnabled(bool value) { setFlag(value, "UserHasSeenAIVoicesEnabled"); }

private:
    friend class UserState;

    /// Names a child of the device's entity, and begins each key in it.
    static constexpr QLatin1String lastCheckKey{"LastCheckForUpdatedBookKey"};

    std::optional<StorageEntity> entity() const;
    std::optional<StorageEntity> entityWith(const QString& key) const;
    std::optional<bool> storedFlag(const QString& key) const;
    bool flag(const QString& key, bool fallback = false) const { return storedFlag(key).value_or(fallback); }
    void setFlag(bool value, const QString& key);
    int width(const QString& key) const;
    void setWidth(int value, const QString& key);
    void setZoom(bool fitsWidth, bool fitsHeight, double scale);

    QString m_isbn;
};
