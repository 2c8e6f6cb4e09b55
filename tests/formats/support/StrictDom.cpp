/*
 * Parses XML strictly with libxml2 and looks up text in the resulting tree by CFI. The constructor
 * keeps the tree and whether it was well-formed; textAt() walks down from the root one step at a
 * time, and agreesWith() uses it to test the outermost letters of each passage. Without a tree,
 * the lookups yield empty text.
 */
#include "formats/support/StrictDom.h"

#include <libxml/parser.h>

namespace {

// Elements have even steps and what lies between them odd ones: in "a<b/>c" the steps are 1, 2 and
// 3. A null parent gives null, so a path that has gone astray stays null.
xmlNode* childAt(xmlNode* parent, int step)
{
    int elementStep = 0;
    for (xmlNode* node = parent ? parent->children : nullptr; node; node = node->next) {
        if (step == (node->type == XML_ELEMENT_NODE ? elementStep += 2 : elementStep + 1))
            return node;
    }
    return nullptr;
}

} // namespace

StrictDom::StrictDom(const QByteArray& xml)
{
    const std::shared_ptr<xmlParserCtxt> context(xmlNewParserCtxt(), xmlFreeParserCtxt);
    m_document.reset(xmlCtxtReadMemory(context.get(), xml.constData(), int(xml.size()), nullptr, nullptr,
                                       XML_PARSE_NONET | XML_PARSE_HUGE | XML_PARSE_NOWARNING),
                     xmlFreeDoc);
    m_isWellFormed = m_document && context->wellFormed && context->nsWellFormed;
}

QString StrictDom::textAt(const formats::Cfi& cfi) const
{
    xmlNode* node = xmlDocGetRootElement(m_document.get());
    for (const int step : cfi.steps().isEmpty() ? QList{4} : cfi.steps())
        node = childAt(node, step);
    // The space keeps fromUtf8 from dropping a leading U+FEFF as a byte order mark, which would
    // shift the offsets.
    const std::shared_ptr<xmlChar> text(xmlNodeGetContent(node), xmlFree);
    return QString::fromUtf8(QByteArray(" ") + reinterpret_cast<const char*>(text.get()))
        .mid(1 + cfi.offset());
}

bool StrictDom::agreesWith(const std::vector<formats::Passage>& passages) const
{
    const auto isAt = [this](const formats::Cfi& place, const QString& letter) {
        const bool standsForElement = !place.steps().isEmpty() && place.steps().last() % 2 == 0;
        // A power is raised in the passage only.
        return standsForElement || textAt(place).startsWith(letter.normalized(QString::NormalizationForm_KC))
               || textAt(place).startsWith(letter);
    };
    return std::ranges::all_of(passages, [&](const formats::Passage& passage) {
        // Brackets and quotation marks may have been put in.
        const auto isLetter = [](QChar each) { return each.isLetterOrNumber(); };
        const QString& text = passage.text;
        const auto first = int(std::ranges::find_if(text, isLetter) - text.begin());
        // For “Hi!” in curly quotes, first is 1 and last is 2; without letters, last is -1.
        const auto last = int(std::find_if(text.rbegin(), text.rend(), isLetter).base() - text.begin()) - 1;
        return last < 0
               || (isAt(passage.positions.before(first), text[first])
                   && isAt(passage.positions.before(last), text[last]));
    });
}
