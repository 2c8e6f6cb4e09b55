#pragma once

#include "platform/Job.h"
#include "platform/dictionary/Dictionary.h"

#include <QTextEdit>

/// The meanings of one word, as a text that can be read line by line with the caret. Owned by its popover.
class DefinitionView : public QTextEdit
{
    Q_OBJECT

public:
    /// Looks the word up, and opens a popover that points at `rect` in `view`.
    static Job<> present(QWidget* view, QRect rect, QString word, Dictionary dictionary = {});

private:
    explicit DefinitionView(const QString& word);

    void addEntry(const Dictionary::Entry& entry);
    void addMeaning(int number, const Dictionary::Meaning& meaning);
    void addParagraph(const QString& text, const QTextCharFormat& look, const QTextBlockFormat& shape = {});
    void fitToText();
    static QString nameOf(Dictionary::PartOfSpeech partOfSpeech);

    QTextCursor m_end;
};
