// What stands above or below its line, whether the title says so by an element or by style alone.

import { isRowOfFraction } from "./dom";

export type ScriptSign = "^" | "_";

/** Only the real ones: voices spell out the numbers of the small letters that are made for phonetics. */
const SCRIPTS = {
    "^": pairs("0⁰1¹2²3³4⁴5⁵6⁶7⁷8⁸9⁹+⁺-⁻−⁻–⁻=⁼(⁽)⁾iⁱnⁿ′′″″°°∘°"),
    _: pairs("0₀1₁2₂3₃4₄5₅6₆7₇8₈9₉+₊-₋−₋–₋=₌(₍)₎aₐeₑhₕkₖlₗmₘnₙoₒpₚsₛtₜxₓ"),
};

/** Of the text around it. Less only lines up letters of another font. */
const LEAST_SHIFT = 1 / 8;

/** As in `WordBreaks.cpp`. */
const LETTER = String.raw`[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{M}µ\d]`;
const NUMBER = "[¹²³⁰⁴-⁹]";
const SCRIPT = String.raw`(?:[ⁱ⁺-ₜ]|(?<!\p{L}{3}|\p{L}{3}\))${NUMBER}|${NUMBER}(?=${NUMBER}*[⁺⁻]))`;
const GROUP = String.raw`[(\[](?:${LETTER}|${SCRIPT}|\((?:${LETTER}|${SCRIPT})+\))+[)\]](?=${SCRIPT})`;
const FORMULA = RegExp(
    String.raw`(?<!${LETTER})(?:(?:${LETTER}|(?<=\d)[.,](?=\d)|${GROUP})+${SCRIPT}` +
        String.raw`|(?<![¹²³⁰-ₜ])[¹²³⁰-ₜ]+(?=${LETTER})(?!\p{L}{3}))(?:${LETTER}|${SCRIPT}|${GROUP}|·(?=${LETTER}))*`,
    "gu",
);

/** Kept, since styles are slow to ask for and each piece of a selection asks for those of all around it. */
const signs = new WeakMap<Element, ScriptSign | undefined>();

/** A power or an index. What is not `isWhole` gets brackets, unless Unicode can raise or lower all of it. */
export function scriptText(sign: ScriptSign, text: string, isWhole: boolean): string {
    const letters = [...text.replace(/\s/g, "")].map((letter) => SCRIPTS[sign].get(letter));
    return letters.every(Boolean) ? letters.join("") : sign + (isWhole ? text : `(${text})`);
}

function pairs(text: string): Map<string, string> {
    return new Map([...text.matchAll(/(.)(.)/gu)].map(([, letter, other]) => [letter, other]));
}

/** The letters of a text node, raised or lowered as the page shows them, one for one. */
export function lettersAsSeen(node: Text): string {
    const script = scriptAround(node);
    if (!script) return node.data;
    const letters = SCRIPTS[signOf(script)!];
    const isWord = /[\p{L}\p{N}]/u.test(node.data);
    return node.data.replace(/\S/g, (letter) => letters.get(letter) ?? (isWord ? "ⁿ" : letter));
}

/**
 * With letters in place of each formula, such as "Fe₃(PO₄)₂" and "10⁻³", for the web engine to take it for one word.
 * What is raised behind a longer word, or before it, is the number of a note.
 */
export function withWholeFormulas(text: string): string {
    return text.replace(FORMULA, (formula) => "x".repeat(formula.length));
}

/** The outermost power or index around `node` and inside `holder`. */
export function scriptAround(node: Node, holder?: Element): Element | undefined {
    let script: Element | undefined;
    for (let element = node.parentElement; element && element !== holder; element = element.parentElement)
        if (signOf(element)) script = element;
    return script;
}

export function signOf(element: Element): ScriptSign | undefined {
    if (!signs.has(element)) signs.set(element, signByStyle(element));
    return signs.get(element);
}

function signByStyle(element: Element): ScriptSign | undefined {
    if (isRowOfFraction(element)) return undefined;
    if (element.localName === "sup") return "^";
    if (element.localName === "sub") return "_";
    // A fraction stands low to have its line at the middle of the letters.
    if (element.firstElementChild && isRowOfFraction(element.firstElementChild)) return undefined;
    const style = getComputedStyle(element);
    const { verticalAlign, position } = style;
    const isMoved = position === "relative";
    if ((verticalAlign === "baseline" && !isMoved) || !style.display.startsWith("inline")) return undefined;
    if (verticalAlign === "super") return "^";
    if (verticalAlign === "sub") return "_";

    const size = parseFloat(getComputedStyle(element.parentElement!).fontSize);
    const shift = parseFloat(verticalAlign) || (isMoved ? -parseFloat(style.top) : 0);
    const rise = /top$/.test(verticalAlign) ? size : shift;
    if (parseFloat(style.fontSize) >= size || !(Math.abs(rise) > size * LEAST_SHIFT)) return undefined;
    return rise > 0 ? "^" : "_";
}
