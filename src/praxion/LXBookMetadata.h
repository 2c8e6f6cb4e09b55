#pragma once

#include <QDateTime>
#include <QStringList>

#include <memory>
#include <optional>

/// What is known of a title and its licence, as it stood when it was handed out. A text that is not
/// known is empty. A mock is made from `Fields`, or overrides the getters.
class LXBookMetadata
{
public:
    struct Fields
    {
        QString id = {};
        QString title = {};
        QStringList authors = {};
        QString publisher = {};
        QString publicationDate = {};
        QString isbn = {};
        int editionNumber = 0;
        QString kind = {};
        QString codeType = {};

        /// None for a perpetual licence.
        std::optional<QDateTime> expiration = {};
        int copyLimit = 0;
        int printLimit = 0;

        bool operator==(const Fields&) const = default;
    };

    LXBookMetadata() = default;
    explicit LXBookMetadata(Fields fields) : m_fields(std::move(fields)) {}
    virtual ~LXBookMetadata() = default;

    virtual QString getId() const { return m_fields.id; }
    virtual QString getTitle() const { return m_fields.title; }

    /// The title without a closing remark such as ", 3rd Edition".
    virtual QString getTitleNoEdition() const;

    virtual QStringList getAuthors() const { return m_fields.authors; }
    virtual QString getAuthor() const { return getAuthors().join("; "); }
    virtual QString getPublisher() const { return m_fields.publisher; }
    virtual QString getPublicationDate() const { return m_fields.publicationDate; }
    virtual QString getIsbn() const { return m_fields.isbn; }

    /// It may be told by the title alone. 0 for one without editions.
    virtual int getEditionNumber() const;

    /// "Online Resource" and "Access Code" have nothing to read, "Online Resource Bundle" is a book
    /// with a code, and anything else is a book.
    virtual QString getKind() const { return m_fields.kind; }
    virtual QString getCodeType() const { return m_fields.codeType; }

    /// Far in the future for a perpetual licence.
    virtual QDateTime getExpiration() const;
    virtual bool hasExpired() const;
    virtual bool shouldShowExpirationBadging() const { return m_fields.expiration.has_value(); }

    /// Of both limits, 0 forbids and -1 is no limit.
    virtual int getCopyLimit() const { return m_fields.copyLimit; }

    virtual int getPrintLimit() const { return m_fields.printLimit; }

private:
    Fields m_fields;
};

using MetadataPtr = std::shared_ptr<const LXBookMetadata>;
