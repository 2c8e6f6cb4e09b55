#pragma once

#include "features/study/annotations/highlighters/HighlighterSheet.h"
#include "praxion/LXHighlighter.h"

class BasicLabel;
class BasicTextField;
class CheckmarkButton;
class ChoiceGroup;

/// The content of the sheet in which a highlighter gets its colour, name and visibility. Made for one
/// showing; the coordinator reads it when the sheet is confirmed.
class AddHighlighterViewController : public HighlighterSheet
{
    Q_OBJECT

public:
    /// Without `highlighter` it proposes a colour and a name that none of `existing` has.
    AddHighlighterViewController(const std::optional<LXHighlighter>& highlighter,
                                 const QList<LXHighlighter>& existing, bool showsTitle);

    LXHighlighterColorEnum color() const { return m_color; }
    QString name() const;
    bool isPublic() const;

protected:
    void showEvent(QShowEvent* event) override;

private:
    void addTitle();
    void addColorButtons();
    void addNameField();
    void addVisibility();
    void proposeUnusedColor(const QList<LXHighlighter>& existing);
    void selectColor(LXHighlighterColorEnum color);
    void updateSaveButton();
    void updatePrivacyText();

    ChoiceGroup* m_colors = nullptr;
    BasicTextField* m_nameField = nullptr;
    CheckmarkButton* m_publicCheckBox = nullptr;
    BasicLabel* m_privacyText = nullptr;
    BasicButton* m_saveButton = nullptr;
    LXHighlighterColorEnum m_color = LXHighlighterColorEnum::Red;
    bool m_nameFollowsColor;
};
