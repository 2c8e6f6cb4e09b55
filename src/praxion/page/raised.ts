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
