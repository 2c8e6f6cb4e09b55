#pragma once

#include "core/Colors.h"
#include "platform/Job.h"
#include "platform/Published.h"
#include "praxion/Book.h"
#include "praxion/MentivaService.h"

class UserViewModel;

/// A title's practice questions and the student's state for them, with the words and colours that stand
/// for both. Owned by the `MentivaCoordinator`.
class MentivaViewModel : public QObject
{
    Q_OBJECT

public:
    using Token = LXMentivaEnrichmentToken;

    explicit MentivaViewModel(BookPtr book);

    /// Asks for the manifest whenever the account is found to have practice questions, and again once online
    /// if that fails.
    void follow(const UserViewModel& user);

    const BookPtr book;
    std::optional<MentivaService> mentivaService;

    Published<std::optional<LXMentivaManifest>> mentivaManifest;
    /// Set after the manifest.
    Published<bool> hasMentiva;
    /// Never goes back to false.
    Published<bool> thisTitleHasPublisherRestrictions;
    Published<LXMentivaEnrichmentStatusCollection> mentivaStatusCollection;

    LXMentivaEnrichmentCollection enrichments() const;
    bool hideMentivaQuestionsInTheReader() const;

    /// The sets whose status is wanted. It is asked for if they are not the same as before.
    void setGutterTokens(const QList<Token>& tokens);
    void refreshEnrichmentStatus();

    // These three are empty for anything but a formative or summative assessment.
    QString titleForEnrichment(Token token) const;
    QString actionTitle(Token token) const;
    QString accessibilityLabel(Token token) const;

    /// Empty while the state is not known.
    QString stateLabel(Token token) const;
    DynamicColor stateColor(Token token) const;

private:
    enum class Kind { Other, Summative, Formative };
    enum class Action { Start, Review, Retry };

    Job<> requestManifest();
    Job<> requestStatus();
    Kind kindOf(Token token) const;
    Action actionFor(Token token) const;

    bool m_lacksManifest = false;
    QList<Token> m_gutterTokens;
    LatestJob<> m_statusRequest;
};
