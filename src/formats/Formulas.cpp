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
        markup.insert(tex, known.value_or(QString()));
    }

    const std::vector<Texts> batches = inBatches(unknown);
    std::vector<std::future<std::optional<Texts>>> replies;
    for (const Texts& batch : batches) {
        replies.push_back(withSharedDecoder([request = pack(Request::ReadFormulas, batch)](Decoder& decoder) {
            return decoder.ask<Texts>(request);
        }));
    }
    for (size_t index = 0; index < batches.size(); ++index) {
        const OutsideWait wait;
        Texts reply = replies[index].get().value_or(Texts());
        reply.resize(batches[index].size());
        for (size_t each = 0; each < reply.size(); ++each) {
            markup[batches[index][each]] = reply[each];
            memory.add(batches[index][each], reply[each]);
        }
    }

    Texts inOrder;
    std::ranges::transform(formulas, std::back_inserter(inOrder),
                           [&](const QString& tex) { return markup.value(tex); });
    return inOrder;
}

} // namespace formats
