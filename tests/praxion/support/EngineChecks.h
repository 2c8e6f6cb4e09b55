#pragma once

#include "praxion/Book.h"
#include "praxion/PraxionError.h"
#include "support/Waiting.h"

/// Keeps what a stream sends, for as long as it lives.
template <class T>
class Recorded : public QObject
{
public:
    explicit Recorded(const Stream<T>& stream)
    {
        stream.subscribe(this, [this](const T& value) { values.append(value); });
    }

    QList<T> values;
};

/// Waits for work that must fail, and answers its error.
template <class T>
PraxionError failureOf(Task<T> task)
{
    try {
        await(std::move(task));
    } catch (const PraxionError& error) {
        return error;
    }
    throw std::runtime_error("The work was expected to fail");
}

/// Five characters of a chapter's first paragraph.
inline LXBookTextRange passageIn(const Book& book, int chapter, int offset = 0)
{
    return {{book.id(), formats::Cfi(chapter, {4, 4, 1}, offset)},
            {book.id(), formats::Cfi(chapter, {4, 4, 1}, offset + 5)}};
}
