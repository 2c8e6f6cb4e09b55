/*
 * Boils a style sheet down to a few simple rules, then finds the elements that they touch.
 * readDisplayRules cuts the text at its braces, judges the at-rules around each block and writes
 * rules for each selector, with markers such as "contents" and "phrase". applyDisplayRules expects
 * such rules, not raw CSS, and walks the tree with apply, which reads the markers back. Both
 * halves must therefore agree on each property and value, and the rules must keep the order of the
 * sheet, since a later one can undo an earlier.
 */
#include "formats/markup/Display.h"

#include "formats/markup/ChapterWalker.h"
#include "formats/markup/Counters.h"
#include "formats/markup/Fractions.h"
#include "formats/markup/SignFonts.h"
#include "formats/markup/Styles.h"

#include <QRegularExpression>

namespace formats {
namespace {

/// What Qt is told of an element that has a display only in some state, as under the pointer.
constexpr QLatin1String onDemand("contents");
/// The properties in which it is told of a `PhraseStyle`, of a font of signs, and of a `FractionPart`.
constexpr QLatin1String phraseProperty("phrase"), signsProperty("signs"), fractionProperty("fraction");

// Under Holds a block may do anything. Under MayHold it can't hide, give an element its own lines
// or style a phrase, and under IsForOthers it is dropped whole.
enum class Condition { Holds, MayHold, IsForOthers };

Condition conditionOf(const QString& blocks)
{
    static const QRegularExpression screen(R"(^\s*(@media\s+(only\s+)?(screen|all)\s*)?$)");
    // No comma may follow: "@media print" is for others, but "@media print, screen" may hold. So
    // may "@media screen and (max-width: 30em)", which fails the anchored pattern above.
    static const QRegularExpression others(R"(@media\s+(only\s+)?(print|speech|amzn-\w+)\b[^,]*$)");
    return blocks.contains(screen)   ? Condition::Holds
           : blocks.contains(others) ? Condition::IsForOthers
                                     : Condition::MayHold;
}

/// States, as that under the pointer, are unknown to Qt.
QString withoutStates(QString selector)
{
    // Turns "a:hover .note" into "a .note". Of "p::after" it leaves "p:", so that a caller can
    // still tell by the colon that a part of an element is meant.
    static const QRegularExpression state(R"(:[\w-]+(\([^()]*\))?)");
    return selector.remove(state).trimmed();
}

/// One for each of `selectors`, so that Qt can pass over those that it doesn't know.
void addRules(QStringList& rules, const QString& selectors, const QRegularExpressionMatch& display,
              Condition condition)
{
    static const QRegularExpression partOfElement("::|:(before|after|first-l)");
    static const QRegularExpression block("^(block|list-item|flex|grid|table.*)$");
    const bool hides = display.captured(1) == u"none";
    const bool makesBlock = display.captured(1).contains(block);
    for (const QString& selector : selectors.split(u',')) {
        // Any colon counts, so "li:first-child" is as doubtful as "a:hover".
        const bool hasState = selector.contains(u':');
        const bool isSure = condition == Condition::Holds && !hasState;
        if ((hides && !isSure) || selector.contains(partOfElement))
            continue;
        // A sheet's own "display: contents" comes out as "inline" here, which leaves the marker to
        // selectors with a state. A block that only may hold becomes "inline" too: enough to undo
        // an earlier "none", but no claim to lines of its own.
        const QString value = hides                  ? "none"
                              : hasState             ? QString(onDemand)
                              : makesBlock && isSure ? "block"
                                                     : "inline";
        rules << QString("%1 { display: %2 %3 }").arg(withoutStates(selector), value, display.captured(2));
    }
}

void addCountingRules(QStringList& rules, const QString& selectors, const QString& declarations,
                      Condition condition)
{
    static const QRegularExpression before("::?before\\s*$");
    if (!declarations.contains(u"counter-") && !declarations.contains(u"content"))
        return;
    for (QString selector : selectors.split(u',')) {
        // Must be asked before the next line, which cuts "::before" off the selector. Only a colon
        // that remains then makes the rule doubtful: "h2::before" can be sure,
        // "li:first-child::before" can't.
        const bool isBefore = selector.contains(before);
        const bool isSure = !selector.remove(before).contains(u':') && condition == Condition::Holds;
        rules += Counters::rulesFrom(withoutStates(selector), isBefore, declarations, isSure);
    }
}

/// Of phrases that it finds by their names and what is around them. `addPhraseClasses` finds the others.
void addPhraseRules(QStringList& rules, const QString& selectors, const QString& declarations)
{
    // The selector must end in a bare name: "p > em" passes, "em.note" doesn't.
    static const QRegularExpression phrase(
        R"((^|[\s>+~])(a|abbr|b|big|cite|code|dfn|em|font|i|kbd|label|small|span|strong|tt|u|var)$)");
    static const QRegularExpression setting(R"(\b(float|margin|padding|position|vertical-align|width)\b)");
    if (!declarations.contains(setting))
        return;
    const auto style = phraseStyle(declarations);
    for (const QString& selector : selectors.split(u',')) {
        const QString phrases = withoutStates(selector);
        const bool isSure = !selector.contains(u':') || style == PhraseStyle::Spaced;
        // A rule that gives no style is written as well, with -1, so that phraseStyleIn lets it
        // take back the style of an earlier one.
        if (isSure && phrases.contains(phrase))
            rules << QString("%1 { %2: %3 }").arg(phrases, phraseProperty).arg(style ? int(*style) : -1);
    }
}

void addRulesFor(QStringList& rules, const QString& selectors, QLatin1String property, const QString& value)
{
    for (const QString& selector : selectors.split(u',')) {
        if (!selector.contains(u':'))
            rules << QString("%1 { %2: %3 }").arg(selector.trimmed(), property, value);
    }
}

std::optional<PhraseStyle> phraseStyleIn(const std::vector<QCss::Declaration>& declarations)
{
    int style = -1;
    for (const QCss::Declaration& declaration : declarations) {
        if (declaration.d->property == phraseProperty)
            style = declaration.d->values.constFirst().variant.toInt();
    }
    return style < 0 ? std::nullopt : std::optional(PhraseStyle(style));
}

/// Empty if no rule tells.
QString displayIn(const std::vector<QCss::Declaration>& declarations)
{
    QString display;
    for (const QCss::Declaration& declaration : declarations) {
        const QString value =
            declaration.d->property == u"display" ? declaration.d->values.constFirst().toString() : QString();
        // The last value wins, but the marker counts only against "none": "none" then "contents"
        // gives "contents", while "block" then "contents" stays "block".
        if (!value.isEmpty() && (value != onDemand || display == u"none"))
            display = value;
    }
    return display;
}

// Hidden, opened and signed elements are noted before what is inside them, blocks and phrases
// after it, so that in those two lists the inner ones come first.
void apply(Styles& styles, Counters& counters, xml::Node parent, DisplayedElements& found)
{
    for (const xml::Node element : xml::elements(parent)) {
        const std::vector<QCss::Declaration> declarations = styles.declarationsFor(element);
        const QString display = displayIn(declarations);
        if (display == u"none") {
            // Neither counted nor entered, so counters inside don't move and nothing in it reaches
            // another list.
            found.hidden.push_back(element);
            continue;
        }
        // The order matters: the words may show the element's own number, so it is counted first,
        // and its content must be walked before `leave` is called for it.
        counters.count(element, declarations);
        const QString words = counters.wordsBefore(declarations);
        if (!words.isEmpty() && ChapterWalker::isBlock(element.name()))
            found.opened.emplace_back(element, words);
        for (const QCss::Declaration& declaration : declarations) {
            const QCss::Value& value = declaration.d->values.constFirst();
            if (declaration.d->property == signsProperty)
                found.signs.emplace_back(element, value.toString());
            else if (declaration.d->property == fractionProperty)
                found.partsOfFractions.emplace_back(element, value.variant.toInt());
        }
        if (display == onDemand)
            found.shownOnDemand.push_back(element);
        else
            apply(styles, counters, element, found);
        counters.leave(element);
        if (display == u"block")
            found.blocks.push_back(element);
        else if (const auto style = phraseStyleIn(declarations))
            found.phrases.emplace_back(element, *style);
    }
}

} // namespace

DisplayRules readDisplayRules(const QByteArray& css)
{
    static const QRegularExpression comment(R"(/\*.*?\*/)", QRegularExpression::DotMatchesEverythingOption);
    // An import with a condition, as "@import url(x.css) print;", doesn't match, since only
    // quotes, brackets and blanks may stand between address and semicolon.
    static const QRegularExpression import(R"(@import\s+(?:url\(\s*)?["']?([^"')\s;]+)["')\s]*;)");
    // The look-behind keeps "font-display" from being taken for "display".
    static const QRegularExpression display(R"((?<![\w-])display\s*:\s*([a-z-]+)\s*(!\s*important)?)");
    // Makes "epub|type" and "epub\:type" plain "type". The colon of the latter would otherwise
    // pass for a state.
    static const QRegularExpression typePrefix(R"(\bepub(\||\\:))");
    DisplayRules found;
    const QString text = QString::fromUtf8(css).remove(comment);
    for (const auto& match : import.globalMatch(text.section(u'{', 0, 0)))
        found.imports << match.captured(1);

    QString blocks;
    // Each part ends where a brace closes. "@media print { p { … } q { … } }" gives first "@media
    // print", "p" and its declarations, then "q" and its own while `blocks` still holds the
    // at-rule, and last a part with no opening brace, which closes the at-rule and clears
    // `blocks`.
    for (const QString& part : text.split(u'}')) {
        QStringList levels = part.split(u'{');
        const QString declarations = levels.takeLast();
        if (levels.isEmpty()) {
            blocks.clear();
            continue;
        }
        // Statements such as "@charset" may stand before the selector, so only what follows the
        // last semicolon is kept.
        const QString selectors = levels.takeLast().section(u';', -1).remove(typePrefix);
        blocks += levels.join(u' ');
        const Condition condition = conditionOf(blocks);
        if (condition == Condition::IsForOthers)
            continue;
        if (const auto match = display.match(declarations); match.hasMatch())
            addRules(found.rules, selectors, match, condition);
        addCountingRules(found.rules, selectors, declarations, condition);
        if (const QString font = signFontIn(declarations); !font.isEmpty())
            addRulesFor(found.rules, selectors, signsProperty, font);
        // States are dropped here rather than passed over, unlike for fonts of signs above: a
        // fraction in "li:first-child span" still counts.
        if (const int parts = fractionPartsIn(declarations))
            addRulesFor(found.rules, withoutStates(selectors), fractionProperty, QString::number(parts));
        if (condition == Condition::Holds)
            addPhraseRules(found.rules, selectors, declarations);
    }
    return found;
}

DisplayedElements applyDisplayRules(xml::Node root, const QStringList& rules)
{
    DisplayedElements found;
    if (rules.isEmpty())
        return found;
    Styles styles(rules);
    Counters counters;
    // The walk counts only what is inside its parent, so the root's own counters have to be
    // started here. The root itself gets into none of the lists.
    counters.count(root, styles.declarationsFor(root));
    apply(styles, counters, root, found);
    return found;
}

} // namespace formats
