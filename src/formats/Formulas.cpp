/*
 * Turns TeX into MathML by way of the shared decoders. A call first drops repeats and looks up the
 * rest in a memory that all calls share. What is left goes out in batches, one request each, and
 * the replies are matched to their formulas by index alone. The result is then put together again
 * in the caller's order.
 */
#include "formats/Formulas.h"

#include "formats/SharedDecoders.h"
#include "platform/OutsideWait.h"

#include <QCache>

#include <mutex>

namespace formats {
namespace {

/// These take a decoder some 0.05 s. More of them are shared out among several.
constexpr qsizetype charactersAtOnce = 2000;

/// A chapter is read for the page, for search and for speech, and repeats most of its formulas.
class Memory
{
public:
    std::optional<QString> find(const QString& tex)
    {
        const std::scoped_lock lock(m_mutex);
        // A lookup also marks the entry as lately used, so it needs the lock too. The text is
        // copied under it, since another thread's insertion may delete the object.
        const QString* markup = m_markup.object(tex);
        return markup ? std::optional(*markup) : std::nullopt;
    }

    void add(const QString& tex, const QString& markup)
    {
        const std::scoped_lock lock(m_mutex);
        m_markup.insert(tex, new QString(markup), tex.size() + markup.size());
    }

private:
    static constexpr qsizetype mostCharacters = 4'000'000;

    std::mutex m_mutex;
    QCache<QString, QString> m_markup{mostCharacters};
};

using Texts = std::vector<QString>;

// A batch closes once its room is used up, so its last formula may overshoot: lengths of 1500, 800
// and 100 give one batch of 2300 and one of 100.
std::vector<Texts> inBatches(const Texts& formulas)
{
    std::vector<Texts> batches;
    qsizetype room = 0;
    for (const QString& tex : formulas) {
        if (room <= 0) {
            batches.emplace_back();
            room = charactersAtOnce;
        }
        batches.back().push_back(tex);
        room -= tex.size();
    }
    return batches;
}

/// None of a formula whose turn didn't come in time.
std::vector<std::optional<QString>> askDecoders(const Texts& formulas)
{
    const std::vector<Texts> batches = inBatches(formulas);
    const QDeadlineTimer deadline(Decoder::timeLimit.load());
    std::vector<std::future<std::optional<Texts>>> replies;
    for (const Texts& batch : batches) {
        replies.push_back(
            withSharedDecoder([deadline, request = pack(Request::ReadFormulas, batch)](Decoder& decoder) {
                // A batch whose turn comes too late gives nothing. One that the decoder fails on
                // gives an empty list, which counts as an answer and is padded with empty strings
                // below.
                return deadline.hasExpired() ? std::nullopt
                                             : std::optional(decoder.ask<Texts>(request).value_or(Texts()));
            }));
    }

    const OutsideWait wait;
    std::vector<std::optional<QString>> markup;
    for (size_t index = 0; index < batches.size(); ++index) {
        std::optional<Texts> reply = replies[index].get();
        if (reply) {
            reply->resize(batches[index].size());
            std::ranges::move(*reply, std::back_inserter(markup));
        } else {
            markup.resize(markup.size() + batches[index].size());
        }
    }
    return markup;
}

} // namespace

std::vector<QString> readFormulas(const std::vector<QString>& formulas)
{
    static Memory memory;
    QHash<QString, QString> markup;
    Texts unknown;
    for (const QString& tex : formulas) {
        if (markup.contains(tex))
            continue;
        const auto known = memory.find(tex);
        if (!known)
            unknown.push_back(tex);
        // An unknown formula gets an empty entry at once, so that a repeat isn't asked for again.
        markup.insert(tex, known.value_or(QString()));
    }

    const auto replies = askDecoders(unknown);
    for (size_t index = 0; index < unknown.size(); ++index) {
        if (!replies[index])
            continue;
        markup[unknown[index]] = *replies[index];
        // Empty markup is remembered too; a formula without a reply isn't, and so is asked for
        // again next time.
        memory.add(unknown[index], *replies[index]);
    }

    Texts inOrder;
    std::ranges::transform(formulas, std::back_inserter(inOrder),
                           [&](const QString& tex) { return markup.value(tex); });
    return inOrder;
}

} // namespace formats
