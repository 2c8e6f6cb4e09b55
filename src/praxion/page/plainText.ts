// A selection without its markup, for copying, for cards and for the workbook.

import { keepsLines, keepsSpaces, type Piece } from "./Content";
import { isElement, standsForWords } from "./dom";
import { textOfFormula } from "./maths";
import { scriptAround, scriptText, signOf } from "./raised";

/** These are raised without being powers: the ending of "1st", the mark beside a name, and letters of "LaTeX". */
const RAISED_ENDING = RegExp(
    String.raw`^([\da-zIVXLC)](st|nd|rd|th)|\d(ST|ND|RD|TH)|[\dIVXLC](er?|[eè]?re|è?me|nde?)s?` +
        String.raw`|[\d.](er|[dmnrtv][ao]|[ao]s|de|ste)|M(me|lle|gr)|D(ra|na|ña)|S(ra|te|ta)|Cie|Vve` +
        String.raw`|[Nn]os?|.(TM|SM)|LA)\.?$`,
    "u",
);
/** With the rest of the name behind it, as "Geo^e Washington" or "M^r Darcy". */
const SHORT_NAME = /^(\p{Lu}\p{Ll}{1,4}\^[d-z]\p{Ll}{0,3}|[DMS]\^rs?|S\^t|W\^m)\.?\s+\p{Lu}\p{Ll}/u;
/** Of a manuscript's leaves, as "fol. 17r–18v". */
const SIDE_OF_LEAF = /(\b[Ff](ols?|f)?\.\s*|^–)\d+\^[rv]$/u;
/** Of "2ª edición". */
const ORDINAL = /^(.*[\d.]|[DM])\^a\s+(\p{L}{3}|ed\b)/u;
/** Of a formula: words, numbers, or an ion's charge. */
const SCRIPT = /[\p{L}\p{N}∞⊤⊥∥]|^[+−–×-]$/u;
/** Of notes, like "[a]" and "＊1", and of references, like "→ p. 14". */
const MARK = /^(\*(?!\p{L}$)|∗\d|[＊†‡※→[［（〔]|(?!ℵ)\p{Lo})/u;
/** Of a single letter, and no mark. */
const CONVOLUTION = /(?<!\p{L})[\p{Script=Latin}\p{Script=Greek}]\^[*∗]\d+$/u;
/** Of a note in the digits of another script, behind a word. */
const OTHER_NUMBER = /[\p{L}\p{M}]{2}\p{Po}?\^(?!\d)\p{Nd}+$/u;
/** Lowered, but typed on the line: "HbA1c", "5-HT2A", "t½". */
const TYPED_FLAT = /\p{L}\p{Lu}\^\d+\p{L}$|\^½$/u;
/** Of notes, like "5–7". Any other dash is a minus. */
const NUMBERS = /^[\d\s,;[\]]+(–[\d\s,;[\]]+)*$/;
/** As office programs export it: as many blanks that can't be broken. */
const TABULATOR = /(?<=\S)(?=[ \u00a0]*\u00a0)[ \u00a0]{4,}(?=\S)/g;
const SHORTEST_GAP = 3;
/** What is longer is only set in small type. */
const LONGEST_SCRIPT = 24;

export function textOf(pieces: Piece[]): string {
    const words = withNotesBehind(pieces);
    // Someone may want just the reading of a word.
    const wanted = words.length > 0 ? words : pieces;
    // Who takes one item wants its words, and who takes several wants a list.
    const isList = wanted.slice(1).some(({ marker }) => marker);
    const isBlock = wanted.some((piece) => piece.node === wanted[0].blockEnd && isToEnd(piece));
    const hasMarkers = isList || isBlock;
    const text = textWithin(undefined, hasMarkers ? wanted : wanted.map((piece) => ({ ...piece, marker: "" })));
    const whole = keepsSpaces(wanted[0]) ? text.trimEnd() : text.trim().replace(TABULATOR, "\t");
    // Programs set with such spaces would not run.
    return whole.replace(/\u00a0/g, " ");
}

/** Of the asides, keeps the notes in the margin, behind their paragraphs. Who takes a part of one wants none. */
function withNotesBehind(pieces: Piece[]): Piece[] {
    const words: Piece[] = [];
    const notes: Piece[] = [];
    let hasParagraphs = false;
    for (const piece of pieces) {
        if (piece.isNote) notes.push(piece);
        if (piece.isAside) continue;
        const beginsParagraph = words.length > 0 && piece.separator.includes("\n");
        if (beginsParagraph) words.push(...notes.splice(0));
        hasParagraphs ||= beginsParagraph;
        words.push(piece);
    }
    return hasParagraphs ? [...words, ...notes] : words;
}

/** `holder` is the power or index around all of `pieces`, if there is one. */
function textWithin(holder: Element | undefined, pieces: Piece[]): string {
    const runs: string[] = [];
    let endsWithScript = false;
    for (let next = 0; next < pieces.length; ) {
        const start = next++;
        const piece = pieces[start];
        // What parts a power from the text before it is no part of the power.
        let separator = start === 0 ? "" : piece.separator;
        const script = scriptAround(piece.node, holder);
        while (script && next < pieces.length && script.contains(pieces[next].node)) next++;
        if (piece.marker && !holder && isFromStart(piece)) {
            append(runs, separator, piece.marker, true);
            separator = "";
        }
        const before = runs.at(-1) ?? "";
        const own = script ? scriptIn(separator || before, script, pieces.slice(start, next)) : ownText(piece);
        // Or else it would seem to be a part of the power.
        const runsOn = endsWithScript && !separator && /[\^_][^()\s]+$/.test(before) && /^[\p{L}\p{N}]/u.test(own);
        append(runs, runsOn ? " " : separator, own, keepsSpaces(piece));
        endsWithScript = script !== undefined;
    }
    return runs.join("");
}

function isFromStart({ node, from }: Piece): boolean {
    return isElement(node) || !/\S/.test(node.data.slice(0, from));
}

function isToEnd({ node, to }: Piece): boolean {
    return isElement(node) || !/\S/.test(node.data.slice(to));
}

function ownText(piece: Piece): string {
    const { opening = "", closing = "" } = piece;
    return (isFromStart(piece) ? opening : "") + lettersOf(piece) + (isToEnd(piece) ? closing : "");
}

function lettersOf(piece: Piece): string {
    const { node, from, to, isGap } = piece;
    if (isGap) return "_".repeat(Math.max(to - from, SHORTEST_GAP));
    if (isElement(node) && node.hasAttribute("data-markup")) return textOfFormula(node);
    // In a program, pictures only number the explanations below it.
    if (isElement(node) && (keepsSpaces(piece) || !standsForWords(node))) return "";
    if (isElement(node)) return node.getAttribute("data-letter") ?? node.getAttribute("alt") ?? "";
    const text = node.data.slice(from, to);
    if (keepsSpaces(piece)) return text;
    return text.replace(keepsLines(piece) ? /[ \t\r]+/g : /[ \t\r\n]+/g, " ").replace(/ ?\n ?/g, "\n");
}

function scriptIn(before: string, script: Element, pieces: Piece[]): string {
    const text = textWithin(script, pieces);
    const own = text.trim();
    const sign = signOf(script)!;
    const isRaised = sign === "^";
    const after = script.nextSibling?.textContent ?? "";
    const lastWord = before.slice(-LONGEST_SCRIPT).match(/[\p{L}\d.]*$/u)![0];
    const context = `${lastWord}^${own}${after.slice(0, LONGEST_SCRIPT)}`;
    const isEnding =
        isRaised &&
        (RAISED_ENDING.test(before.slice(-1) + own) ||
            SHORT_NAME.test(context) ||
            SIDE_OF_LEAF.test(`${before}^${own}`));
    const isPlain = !SCRIPT.test(own) || own.length > LONGEST_SCRIPT;
    if (isPlain || isEnding || before.slice(-1) + own === "TE") return text;
    if (isRaised && NUMBERS.test(own)) return text.replace(/\d+/g, (number) => scriptText(sign, number, true));
    const place = `${before.slice(-3)}^${own}`;
    if ((MARK.test(own) && !CONVOLUTION.test(place)) || (isRaised && OTHER_NUMBER.test(place))) return text;
    // For want of a sign.
    if (isRaised && own === "o") return text.replace(own, "°");
    if (isRaised && ORDINAL.test(context)) return text.replace(own, "ª");
    const written = scriptText(sign, own, /^(.|[\d.]+|\([^()]*\))$/u.test(own));
    return text.replace(own, () => (written.startsWith("_") && TYPED_FLAT.test(place) ? own : written));
}

/** Adds a run, with no space doubled or left beside a tab or a line break but for those that the page shows. */
function append(runs: string[], separator: string, text: string, showsSpaces: boolean): void {
    // Nothing before it is looked at, since a long chapter has tens of thousands.
    const last = runs.at(-1) ?? "";
    if (/^[\t\n]/.test(separator) && last.endsWith(" ")) runs[runs.length - 1] = last.slice(0, -1);
    const isApart = /[ \t\n]$/.test(last);
    const isDouble = (separator === " " && isApart) || (separator.startsWith("\n") && last.endsWith("\n"));
    const gap = isDouble ? separator.slice(1) : separator;
    const run = gap + (!showsSpaces && (separator || isApart) ? text.replace(/^ /, "") : text);
    if (run) runs.push(run);
}
