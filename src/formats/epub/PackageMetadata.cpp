/*
 * Collects a package's metadata from the differing forms of EPUB 2 and 3 into one Metadata. The
 * constructor sorts `meta` and `link` elements once into properties of the whole title and
 * refinements of single elements. read() then asks one method per field, and these go back to the
 * tree for elements such as titles and creators, looking up their details through refinement().
 * Values that isStandIn() recognizes are dropped in most places, so that a fallback can step in.
 */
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
    // The nearest `dir` wins, going from the element itself up to the package.
    for (xml::Node node = element; node && direction.isEmpty(); node = node.parent())
        direction = xml::attribute(node, "dir");
    const QString text = xml::text(element);
    const auto runsLeft = [](const QChar& letter) { return QStringView(&letter, 1).isRightToLeft(); };
    // The package's direction is only a default, and no reason to turn a text that is all left-to-right.
    const bool isMeant = std::ranges::any_of(text, runsLeft) || (element.attribute("dir") && !text.isEmpty());
    // isRightToLeft() goes by the first letter with a direction. A Latin title under a package
    // with "rtl" stays as it is, but gets the marks if it has a Hebrew word further on, or a `dir`
    // of its own. An empty text stays empty, which the callers' isEmpty() tests rely on.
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
    // Links are stored under their `rel` beside the `meta` values, so "dcterms:conformsTo" is
    // found in either form.
    for (const xml::Node link : xml::descendants(m_metadata, "link"))
        m_properties[xml::attribute(link, "rel")] << xml::attribute(link, "href");
}

Metadata PackageMetadata::read() const
{
    Metadata metadata{.identifier = identifier(),
                      .isbn = isbn(),
                      .title = title(),
                      .subtitle = subtitle(),
                      .authors = creators("aut"),
                      .sortNames = sortNames(),
                      .publisher = values("publisher").value(0),
                      .language = values("language").value(0),
                      .date = date(),
                      .description = values("description").value(0),
                      .accessibility = accessibility()};
    // creators() takes those without a role for any role. If it finds no authors, there are none
    // without a role either, so what it finds for "edt" really are editors. If these are missing
    // too, every creator counts, whatever the role.
    if (metadata.authors.isEmpty()) {
        metadata.authors = creators("edt");
        metadata.isEdited = !metadata.authors.isEmpty();
    }
    if (metadata.authors.isEmpty())
        metadata.authors = values("creator");
    return metadata;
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
    values.removeIf(isStandIn);
    return values;
}

QString PackageMetadata::refinement(xml::Node element, const QString& property) const
{
    // EPUB 2 writes the detail as an attribute of the element itself, which wins. EPUB 3 has it in
    // a `meta` whose `refines` is "#" and the element's id, the key that the constructor has
    // stored.
    const QString own = xml::attribute(element, property.toStdString());
    return own.isEmpty() ? m_refinements.value({"#" + xml::attribute(element, "id"), property}) : own;
}

QString PackageMetadata::identifier() const
{
    // The package names the id of its main identifier. Where no element has that id, the first
    // usable identifier serves.
    const QString id = xml::attribute(m_package, "unique-identifier");
    for (const xml::Node node : xml::descendants(m_metadata, "identifier")) {
        if (xml::attribute(node, "id") == id)
            return xml::text(node);
    }
    return values("identifier").value(0);
}

QString PackageMetadata::isbn() const
{
    // Hyphens and spaces are gone before this is matched, so "urn:isbn:978-1-2345-6789-7" gives
    // "9781234567897". The older form has nine digits and a last digit or x. Only the shape is
    // tested, not the check digit.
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
    return isStandIn(first) ? QString() : first;
}

QString PackageMetadata::subtitle() const
{
    for (const xml::Node node : xml::descendants(m_metadata, "title")) {
        if (refinement(node, "title-type") == u"subtitle")
            return directedText(node);
    }
    return {};
}

QStringList PackageMetadata::creators(const QString& role) const
{
    QStringList names;
    for (const xml::Node node : xml::descendants(m_metadata, "creator")) {
        const QString own = refinement(node, "role");
        if (own.isEmpty() || own.startsWith(role))
            names << directedText(node);
    }
    names.removeAll(QString());
    names.removeIf(isStandIn);
    return names;
}

QStringList PackageMetadata::sortNames() const
{
    // Takes creators of every role and leaves out those without a sort name, so the entries don't
    // line up with the authors by index.
    QStringList names;
    for (const xml::Node node : xml::descendants(m_metadata, "creator"))
        names << refinement(node, "file-as").simplified();
    names.removeAll(QString());
    return names;
}

/// Of the publication, and not of its file.
QString PackageMetadata::date() const
{
    constexpr QLatin1StringView none("0101-01-01"); // some programs must write one
    for (const xml::Node node : xml::descendants(m_metadata, "date")) {
        const QString event = xml::attribute(node, "event");
        const QString date = xml::text(node);
        // EPUB 2 may give several dates with an `event`: "modification" is passed over,
        // "original-publication" is taken. Comparing the beginning also catches the placeholder
        // when a time follows it.
        if ((event.isEmpty() || event.contains(u"publication")) && !date.isEmpty() && !date.startsWith(none))
            return date;
    }
    return {};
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
