#pragma once

#include "platform/Timer.h"
#include "praxion/view/Renderer.h"
#include "praxion/view/epub/BookSite.h"

#include <QJsonObject>
#include <QSet>

class BookPage;
class PageScript;
class PageWatch;

/// Shows an EPUB in a web view. The page script lays it out; this class holds all that the script has
/// been told, so that it can start late, or anew when its process dies. Owned by the reader view.
class EpubRenderer : public Renderer
{
    Q_OBJECT

public:
    EpubRenderer(std::shared_ptr<const formats::Epub> epub, QString name);

    Traits traits() const override { return m_traits; }
    void apply(const ReaderSettings& settings) override;
    double scale() const override;
    void go(const formats::Cfi& place, int ticket) override;
    void turnPage(Direction direction, int ticket) override;
    void setHighlights(const QList<DrawnHighlight>& highlights) override;
    void setQuestionAnchors(const QList<QuestionAnchor>& anchors) override;
    void setSearchTerms(const QString& terms) override;
    void setSpokenText(const std::optional<SpokenText>& text) override;
    void clearSelection() override;
    void copySelection() override;
    void setCaret(const Caret& caret) override;
    void reveal(const formats::Cfi& place) override;
    Job<TextSelection> describe(formats::CfiRange range) override;
    Job<Writing> writingAt(formats::CaretPlace caret) override;
    Job<std::optional<formats::CaretPlace>> stepByLine(formats::CaretPlace caret, Direction direction,
                                                       bool toEdge) override;
    std::optional<int> sectionBeside(int section, Direction direction) const override;
    QString noticeOn(int section) const override;
    Job<> followLink(int section, QString address) override;
    void operate(const formats::Cfi& control) override;
    void scrollTo(double y) override;
    void setScrollHeight(double height) override;
    Job<QList<PrintSource>> printSources(formats::Cfi start, std::optional<formats::Cfi> end,
                                         QPageLayout paper) override;

private:
    /// One that the script has yet to answer. The answer is empty if its process dies first.
    struct Request
    {
        QString type;
        QJsonObject fields;
        Deferred<QJsonObject> answer = {};
    };

    void startScript();
    void recover();
    void noteOverrun(const QString& reason);
    void noteMove(int spineIndex);
    void restartIfGivenUp();
    void sendPlace();
    void answerHighlights(int id, int spineIndex);
    void receive(const QString& type, const QJsonObject& fields);
    void beginLoading(const QJsonObject& fields);
    void arrive(const QJsonObject& fields);
    void takeLayout(const ContentLayout& layout);
    void followScroll(const formats::Cfi& place);
    void reportImage(const QJsonObject& fields);
    void reportHighlight(const QJsonObject& fields);
    void reportTap(const QJsonObject& fields);
    void reportClickedText(const QJsonObject& fields);
    Job<> answerPrepare(int id, int spineIndex);
    Job<> answerLocateTerms(int id, int spineIndex);
    Job<QJsonObject> snapshot(formats::Cfi start, std::optional<formats::Cfi> end);
    Job<QJsonObject> request(const QString& type, QJsonObject fields);

    BookPage* m_page;
    BookSite m_site;
    const QString m_name;
    const Traits m_traits;
    PageScript* m_script;
    PageWatch* m_watch;

    ReaderSettings m_settings;
    QList<DrawnHighlight> m_highlights;
    QList<QuestionAnchor> m_questionAnchors;
    QString m_searchTerms;
    Caret m_caret;
    QHash<int, QString> m_notices;
    QSet<int> m_repaired;
    bool m_hasToldOfRepair = false;
    /// Where the reader is, or is going.
    std::optional<formats::Cfi> m_place;
    /// Of the last move asked for, until it arrives.
    int m_ticket = 0;

    QHash<int, Request> m_requests;
    int m_lastRequest = 0;
    /// Those that the present process has been asked to show.
    QSet<int> m_chaptersOfProcess;
    int m_recentCrashes = 0;
    Timer m_crashMemory;
    bool m_hasGivenUp = false;
};
