#include "formats/Css.h"

#include <QRegularExpression>

namespace formats {

QByteArray withPresentNames(const QByteArray& css)
{
    if (!css.contains("-epub-"))
        return css;
    static const std::pair<QRegularExpression, QString> changes[] = {
        {QRegularExpression(R"((?<![\w.#-])-epub-text-combine(-horizontal)?(\s*:\s*)(horizontal|all)\b)"),
         R"(text-combine-upright\2all)"},
        {QRegularExpression(R"((?<![\w.#-])-epub-text-combine(-horizontal)?(?=\s*:))"),
         "text-combine-upright"},
        {QRegularExpression(R"((?<![\w.#-])-epub-(?=[a-z-]+\s*:))"), ""},
        // The web engine turns no letters into wide ones, but takes those of the font.
        {QRegularExpression(R"(\btext-transform\s*:\s*-epub-fullwidth\b)"),
         "font-variant-east-asian: full-width; text-orientation: upright"},
    };
    // Whatever the encoding is, its bytes come through this unchanged.
    QString text = QString::fromLatin1(css);
    for (const auto& [former, present] : changes)
        text.replace(former, present);
    return text.toLatin1();
}

} // namespace formats
