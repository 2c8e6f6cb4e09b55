#pragma once

// The values of page/protocol.ts, to and from JSON.

#include "praxion/view/Renderer.h"

#include <QJsonObject>

namespace formats {
struct Package;
struct SpineItem;
} // namespace formats

/// Whether an item is a page of a set size, as a drawing always is.
bool isFixedPage(const formats::SpineItem& item);

QJsonObject toJson(const formats::Cfi& place);
QJsonObject toJson(const formats::CfiRange& range);
QJsonObject toJson(const Caret& caret);
QJsonObject toJson(const QSize& size);
QJsonObject toJson(const ReaderSettings& settings);
QJsonObject toJson(const DrawnHighlight& highlight);
QJsonObject toJson(const QList<QuestionAnchor>& anchors);
QJsonObject toJson(const SpokenText& text);
QJsonObject toJson(const formats::Package& package, const QString& name, const Renderer::Traits& traits);

formats::Cfi placeFrom(const QJsonValue& value);
QList<formats::CfiRange> rangesFrom(const QJsonValue& value);
Writing writingFrom(const QJsonValue& value);
QSizeF sizeFrom(const QJsonValue& value);
QRect rectFrom(const QJsonValue& value);
Viewport viewportFrom(const QJsonValue& value);
ContentLayout layoutFrom(const QJsonValue& value);
std::optional<TextSelection> selectionFrom(const QJsonValue& value);
