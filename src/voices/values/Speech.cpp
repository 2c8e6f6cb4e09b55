/*
 * Turns requests and sounds into CBOR and back, and trims a new sound. A request is an array of
 * voice and text, while a sound is a map of its rate, its samples as little-endian bytes, and its
 * marks as pairs. Decoded marks pass through addMark like new ones, so the same rules on order and
 * range hold for both.
 */
#include "voices/values/Speech.h"

#include <QCborArray>
#include <QCborMap>
#include <QtEndian>

using namespace Qt::StringLiterals;

namespace voices {
namespace {

constexpr int lowestRate = 8'000;
constexpr int highestRate = 48'000;
/// Kept at either end, for the sounds that start or fade softly.
constexpr int marginMilliseconds = 30;

} // namespace

QByteArray Request::encoded() const
{
    return QCborValue(QCborArray{voice, text}).toCbor();
}

Request Request::decode(const QByteArray& bytes)
{
    const QCborArray parts = QCborValue::fromCbor(bytes).toArray();
    // A part that is absent or not a string reads as empty.
    return {parts[0].toString(), parts[1].toString().left(longestText)};
}

void Speech::addMark(Mark mark)
{
    // The -1 lets the first mark stand at character 0.
    const Mark last = marks.isEmpty() ? Mark{-1, 0} : marks.last();
    if (mark.character > last.character && mark.character < Request::longestText && mark.sample >= last.sample
        && mark.sample <= samples.size())
        marks.append(mark);
}

void Speech::trim()
{
    const qsizetype margin = sampleRate * marginMilliseconds / 1000;
    const qsizetype before = std::find_if(samples.cbegin(), samples.cend(), isSound) - samples.cbegin();
    const qsizetype after = std::find_if(samples.crbegin(), samples.crend(), isSound) - samples.crbegin();
    const qsizetype start = std::max<qsizetype>(0, before - margin);
    // At 16,000 Hz the margin is 480 samples. If 10,000 samples have sound from 2,000 to 8,999,
    // start is 1,520 and 7,960 are kept. When all 10,000 are silent, the length would be negative,
    // so none stay.
    samples = samples.mid(start, std::max<qsizetype>(0, samples.size() - after + margin - start));
    // A mark in the silence cut from the front moves to 0.
    for (Mark& mark : marks)
        mark.sample = int(std::clamp<qsizetype>(mark.sample - start, 0, samples.size()));
}

QByteArray Speech::encoded() const
{
    QByteArray bytes(samples.size() * qsizetype(sizeof(qint16)), Qt::Uninitialized);
    if (!samples.isEmpty()) // an empty list has no address to copy from or to
        qToLittleEndian<qint16>(samples.constData(), samples.size(), bytes.data());
    QCborArray pairs;
    for (const Mark& mark : marks)
        pairs.append(QCborArray{mark.character, mark.sample});
    return QCborValue(QCborMap{{"sampleRate", sampleRate}, {"samples", bytes}, {"marks", pairs}}).toCbor();
}

std::optional<Speech> Speech::decode(const QByteArray& encoded)
{
    const QCborMap fields = QCborValue::fromCbor(encoded).toMap();
    // A missing rate reads as 0, which the range check refuses.
    const qint64 rate = fields["sampleRate"_L1].toInteger();
    if (rate < lowestRate || rate > highestRate || !fields["samples"_L1].isByteArray())
        return std::nullopt;

    const QByteArray bytes = fields["samples"_L1].toByteArray();
    // The division drops an odd last byte.
    Speech speech{int(rate), QList<qint16>(bytes.size() / qsizetype(sizeof(qint16)))};
    if (!speech.samples.isEmpty())
        qFromLittleEndian<qint16>(bytes.constData(), speech.samples.size(), speech.samples.data());
    // The samples must be in place by now, since addMark compares with their count. It refuses the
    // -1 of an absent number.
    for (const QCborValue pair : fields["marks"_L1].toArray())
        speech.addMark({int(pair[0].toInteger(-1)), int(pair[1].toInteger(-1))});
    return speech;
}

} // namespace voices
