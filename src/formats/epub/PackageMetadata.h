#pragma once

#include "formats/Metadata.h"
#include "formats/markup/Xml.h"

namespace formats {

/// Answers questions about a package's metadata in the same way for EPUB 2 and 3. It refers to the
/// package's tree, and must not outlive it.
class PackageMetadata
{
public:
    explicit PackageMetadata(xml::Node package);

    Metadata read() const;
    /// The first value of a property of the whole title.
    QString property(const QString& name) const;

private:
    QStringList values(std::string_view element) const;
    /// Of an element, as EPUB 2 and 3 have it.
    QString refinement(xml::Node element, const QString& property) const;
    QString identifier() const;
    QString isbn() const;
    QString title() const;
    QString subtitle() const;
    /// Without a role, or with one that begins like that.
    QStringList creators(const QString& role) const;
    QStringList sortNames() const;
    QString date() const;
    Accessibility accessibility() const;

    xml::Node m_package;
    xml::Node m_metadata;
    QHash<QString, QStringList> m_properties;
    QHash<std::pair<QString, QString>, QString> m_refinements; ///< by "#id" and property
};

} // namespace formats
