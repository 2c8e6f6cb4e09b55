// A selection without its markup, for copying, for cards and for the workbook.

import type { Piece } from "./Content";
import { isElement, isMath } from "./dom";
import { type ScriptSign, scriptText } from "./formulas";
import { textOfFormula } from "./maths";

/** These are raised without being powers: the ending of "1st", and the mark beside a name. */
const RAISED_ENDING = /^(\d(st|nd|rd|th)|[\dIVXLC](e|er|re|è?me|nde?)|M(me|lle)|[Nn]os?|.(TM|SM))$/u;
/** What is longer is only set in small type. */
const LONGEST_SCRIPT = 24;

export function textOf(pieces: Piece[]): string {
    return textWithin(undefined, pieces).trim();
}

/** `holder` is the power or index around all of `pieces`, if there is one. */
function textWithin(holder: Element | undefined, pieces: Piece[]): string {
    let text = "";
    let endsWithScript = false;
    for (let next = 0; next < pieces.length; ) {
        const start = next++;
        const { node } = pieces[start];
        // What parts a power from the text before it is no part of the power.
        const separator = holder && start === 0 ? "" : pieces[start].separator;
        const script = scriptAround(node, holder);
        while (script && next < pieces.length && script.contains(pieces[next].node)) next++;
        const own = script ? scriptIn(text + separator, script, pieces.slice(start, next)) : ownText(pieces[start]);
        // Or else it would seem to be a part of the power.
        const runsOn = endsWithScript && !separator && /[\^_][^()\s]+$/.test(text) && /^[\p{L}\p{N}]/u.test(own);
        text = joined(text, (runsOn ? " " : separator) + own);
        endsWithScript = script !== undefined;
    }
    return text;
}

function ownText({ node, from, to }: Piece): string {
    if (isElement(node)) return isMath(node) ? textOfFormula(node) : "";
    const text = node.data.slice(from, to);
    return node.parentElement!.closest("pre") ? text : text.replace(/[ \t\r\n]+/g, " ");
}

/** The outermost power or index around `node` and inside `holder`. */
function scriptAround(node: Node, holder?: Element): Element | undefined {
    let script: Element | undefined;
    for (let element = node.parentElement; element && element !== holder; element = element.parentElement)
        if (signOf(element)) script = element;
    return script;
}

function signOf(element: Element): ScriptSign | undefined {
    if (element.localName === "sup") return "^";
    if (element.localName === "sub") return "_";
    if (element.localName !== "span") return undefined;
    const { verticalAlign, fontSize } = getComputedStyle(element);
    const rise = { super: 1, sub: -1 }[verticalAlign] ?? parseFloat(verticalAlign);
    const isSmall = () => parseFloat(fontSize) < parseFloat(getComputedStyle(element.parentElement!).fontSize);
    return rise && isSmall() ? (rise > 0 ? "^" : "_") : undefined;
}

function scriptIn(before: string, script: Element, pieces: Piece[]): string {
    const text = textWithin(script, pieces);
    const own = text.trim();
    const isPlain = !/[\p{L}\p{N}]/u.test(own) || own.length > LONGEST_SCRIPT;
    if (isPlain || RAISED_ENDING.test(before.slice(-1) + own)) return text;
    const sign = signOf(script)!;
    // The numbers of notes.
    if (/^[\d\s,;–[\]]+$/.test(own)) return text.replace(/\d+/g, (number) => scriptText(sign, number, true));
    return text.replace(own, () => scriptText(sign, own.replace(/\s/g, ""), /^(.|[\d.]+)$/u.test(own)));
}

/** Joins two runs of text, with no space doubled or left beside a tab or a line break. */
function joined(text: string, part: string): string {
    if (/^[\t\n]/.test(part)) return text.replace(/ $/, "") + part.replace(/^([\t\n]+) (?! )/, "$1");
    const isDoubled = text.endsWith(" ") || part.startsWith("  ");
    return text + (isDoubled ? part.replace(/^ /, "") : part);
}
