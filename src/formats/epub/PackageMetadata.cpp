#include "formats/epub/PackageMetadata.h"

#include <QRegularExpression>

namespace formats {
namespace {

/// Where `dir` asks for another direction than a text would take by itself, Unicode's own marks
/// carry that to every place where the text is shown.
QString directedText(xml::Node element)
{
    constexpr QChar beginLeftToRight(0x202a);
    constexpr QChar beginRightToLeft(0x202b);
    constexpr QChar end(0x202c);

    QString direction;
    for (xml::Node node = element; node && direction.isEmpty(); node = node.parent())
        direction = xml::attribute(node, "dir");
    const QString text = xml::text(element);
    const auto runsLeft = [](const QChar& letter) { return QStringView(&letter, 1).isRightToLeft(); };
    // The package's direction is only a default, and no reason to turn a text that is all left-to-right.
    const bool isMeant = std::ranges::any_of(text, runsLeft) || (element.attribute("dir") && !text.isEmpty());
    if (direction == u"rtl" && !text.isRightToLeft() && isMeant)
        return beginRightToLeft + text + end;
    return direction == u"ltr" && text.isRightToLeft() ? beginLeftToRight + text + end : text;
}

} // namespace

PackageMetadata::PackageMetadata(xml::Node package)
    : m_package(package), m_metadata(xml::descendant(package, "metadata"))
{
    for (const xml::Node meta : xml::descendants(m_metadata, "meta")) {
        const QString property = xml::attribute(meta, "property");
        const QString refined = xml::attribute(meta, "refines");
        if (property.isEmpty())
            m_properties[xml::attribute(meta, "name")] << xml::attribute(meta, "content").simplified();
        else if (refined.isEmpty() || property.startsWith(u"a11y:"))
            m_properties[property] << xml::text(meta);
        else
            m_refinements.insert({refined, property}, xml::text(meta));
    }
    for (const xml::Node link : xml::descendants(m_metadata, "link"))
        m_properties[xml::attribute(link, "rel")] << xml::attribute(link, "href");
}

Metadata PackageMetadata::read() const
{
    return {.identifier = identifier(),
            .isbn = isbn(),
            .title = title(),
            .authors = authors(),
            .publisher = values("publisher").value(0),
            .language = values("language").value(0),
            .date = values("date").value(0),
            .description = values("description").value(0),
            .accessibility = accessibility()};
}

QString PackageMetadata::property(const QString& name) const
{
    return m_properties.value(name).value(0);
}

QStringList PackageMetadata::values(std::string_view element) const
{
    QStringList values;
    for (const xml::Node node : xml::descendants(m_metadata, element))
        values << xml::text(node);
    values.removeAll(QString());
    return values;
}

QString PackageMetadata::refinement(xml::Node element, const QString& property) const
{
    return m_refinements.value({"#" + xml::attribute(element, "id"), property});
}

QString PackageMetadata::identifier() const
{
    const QString id = xml::attribute(m_package, "unique-identifier");
    for (const xml::Node node : xml::descendants(m_metadata, "identifier")) {
        if (xml::attribute(node, "id") == id)
            return xml::text(node);
    }
    return values("identifier").value(0);
}

QString PackageMetadata::isbn() const
{
    static const QRegularExpression isbn(R"(^(?:urn:)?(?:isbn:?)?(97[89]\d{10}|\d{9}[\dx])$)",
                                         QRegularExpression::CaseInsensitiveOption);
    for (QString value : values("identifier")) {
        if (const auto match = isbn.match(value.remove(u'-').remove(u' ')); match.hasMatch())
            return match.captured(1);
    }
    return {};
}

QString PackageMetadata::title() const
{
    QString first;
    for (const xml::Node node : xml::descendants(m_metadata, "title")) {
        if (refinement(node, "title-type") == u"main")
            return directedText(node);
        if (first.isEmpty())
            first = directedText(node);
    }
    return first;
}

QStringList PackageMetadata::authors() const
{
    QStringList authors;
    for (const xml::Node node : xml::descendants(m_metadata, "creator")) {
        const QString role = xml::attribute(node, "role") + refinement(node, "role");
        if (role.isEmpty() || role.startsWith(u"aut"))
            authors << directedText(node);
    }
    authors.removeAll(QString());
    return authors.isEmpty() ? values("creator") : authors;
}

Accessibility PackageMetadata::accessibility() const
{
    return {.modes = m_properties.value("schema:accessMode"),
            .sufficientModes = m_properties.value("schema:accessModeSufficient"),
            .features = m_properties.value("schema:accessibilityFeature"),
            .hazards = m_properties.value("schema:accessibilityHazard"),
            .conformsTo = m_properties.value("dcterms:conformsTo"),
            .summary = property("schema:accessibilitySummary"),
            .certifiedBy = property("a11y:certifiedBy")};
}

} // namespace formats
