#include "formats/support/StrictDom.h"

#include <libxml/parser.h>

namespace {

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
    const std::shared_ptr<xmlChar> text(xmlNodeGetContent(node), xmlFree);
    return QString::fromUtf8(QByteArray(" ") + reinterpret_cast<const char*>(text.get()))
        .mid(1 + cfi.offset());
}

bool StrictDom::agreesWith(const std::vector<formats::Passage>& passages) const
{
    const auto isAt = [this](const formats::Cfi& place, QChar letter) {
        const bool standsForElement = !place.steps().isEmpty() && place.steps().last() % 2 == 0;
        return standsForElement || textAt(place).startsWith(letter);
    };
    return std::ranges::all_of(passages, [&](const formats::Passage& passage) {
        const int last = int(passage.text.size()) - 1;
        return isAt(passage.positions.before(0), passage.text.front())
               && isAt(passage.positions.before(last), passage.text.back());
    });
}
