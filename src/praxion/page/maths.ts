// Sends MathML to the typesetter, a frame of another origin where MathJax runs, and shows the SVG
// that comes back. Only text crosses between them, and the title's frames stay without scripts.

import { html, isElement, isText } from "./dom";

const TYPESETTER_ORIGIN = `${location.protocol}//typesetter`;
/** After this long a formula is left as its bare symbols. */
const TYPESET_LIMIT_MS = 20_000;
const KEPT_PICTURES = 2000;
const WIDE_FORMULA_EX = 20;
const SMALLEST_FORMULA_SCALE = 0.7;
/** Of its column's width, for a wide formula in a table, whose cell would else let it shrink to nothing. */
const LEAST_SHARE_IN_CELL = 0.75;
const DROPPED_ELEMENTS = /^(annotation|annotation-xml|mglyph)$/;
/** An operator that says its form would be set without the spaces that TeX puts beside it. */
const DROPPED_ATTRIBUTES = /^(id|class|style|href|src|xmlns|form|on.*)$/;

/**
 * Takes no room, and keeps a comma or a bracket on the line of the formula that it touches, from which the web
 * engine would part it as from a picture.
 */
export const JOINER = "\u034f";

const pictures = new Map<string, string>();
const attempted = new WeakSet<Element>();
const waiting = new Map<number, (pictures: string[]) => void>();
let typesetter: Promise<Window> | undefined;
let lastRequest = 0;

export function textOfFormula(formula: Element): string {
    return formula.getAttribute("data-text")!;
}

export function isTypeset(formula: Element): boolean {
    return attempted.has(formula);
}

export async function typeset(formulas: Element[]): Promise<void> {
    const sources = formulas.map((formula) => sourceOf(originalOf(formula)));
    // Taken now, since another call may empty the store while this one waits.
    const found = new Map(sources.map((source) => [source, pictures.get(source)]));
    const fresh = [...found.keys()].filter((source) => found.get(source) === undefined);
    const made = fresh.length > 0 ? await request(fresh) : [];
    if (pictures.size > KEPT_PICTURES) pictures.clear();
    made.forEach((picture, i) => [found, pictures].forEach((map) => map.set(fresh[i], picture)));
    formulas.forEach((formula, i) => show(formula, found.get(sources[i])));
}

/** The document has only a formula's letters or picture, and its markup in an attribute. */
function originalOf(formula: Element): Element {
    const holder = formula.ownerDocument.documentElement.cloneNode(false) as Element; // declares the prefixes
    holder.innerHTML = formula.getAttribute("data-markup")!;
    return holder.firstElementChild!;
}

function escaped(text: string): string {
    return text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
}

/** Plain MathML, with nothing that links, styles or embeds. */
function sourceOf(node: Node): string {
    if (isText(node)) return escaped(node.data.replace(/[ \t\r\n]+/g, " "));
    if (!isElement(node) || DROPPED_ELEMENTS.test(node.localName)) return "";
    const inside = [...node.childNodes].map(sourceOf).join("");
    if (node.namespaceURI !== (node.closest("math") as Element).namespaceURI) return inside;
    const attributes = [...node.attributes]
        .filter(({ namespaceURI, name }) => !namespaceURI && !DROPPED_ATTRIBUTES.test(name))
        .map(({ name, value }) => ` ${name}="${escaped(value)}"`);
    return `<${node.localName}${attributes.join("")}>${inside}</${node.localName}>`;
}

function show(formula: Element, picture?: string): void {
    if (attempted.has(formula)) return;
    attempted.add(formula);
    if (!picture) return;
    const altText = formula.getAttribute("alttext");
    const former = [...formula.childNodes];
    // The text on both sides lets a drag begin and end here: no selection leaves the drawing's own tree. It comes
    // first, so that a selection that ends in the former text keeps the formula.
    formula.prepend(JOINER);
    for (const node of former) node.remove();
    const host = html(formula, "span");
    formula.append(JOINER);
    host.setAttribute("role", "img");
    host.setAttribute("aria-label", altText && !/not available/i.test(altText) ? altText : textOfFormula(formula));
    // Nothing in a line may act as a block, or a triple click would take the paragraph to end here.
    host.style.cssText = "display: inline-block; max-width: 100%; font-style: normal; line-height: 0";
    const drawing = new DOMParser().parseFromString(picture, "image/svg+xml").documentElement;
    // A formula that is too wide shrinks a little, and beyond that scrolls.
    const width = parseFloat(drawing.getAttribute("width") ?? "");
    if (width > WIDE_FORMULA_EX) {
        drawing.style.cssText += `max-width: max(100%, ${SMALLEST_FORMULA_SCALE * width}ex); height: auto`;
        host.style.overflow = "auto hidden";
        // Room for the comma behind it, which would else stand alone in the next line.
        if (/^\S/.test(formula.nextSibling?.textContent ?? "")) host.style.maxWidth = "calc(100% - 0.5em)";
        if (formula.closest("td, th"))
            host.style.minWidth = `min(${width}ex, ${LEAST_SHARE_IN_CELL} * var(--praxion-column, 100vw))`;
        host.style.verticalAlign = drawing.style.verticalAlign; // a box that scrolls stands on its lower edge
    }
    host.attachShadow({ mode: "open" }).append(drawing);
    formula.setAttribute("data-typeset", "");
}

function startTypesetter(): Promise<Window> {
    const frame = html(document.body, "iframe", "typesetter");
    frame.sandbox.add("allow-scripts", "allow-same-origin");
    frame.setAttribute("aria-hidden", "true");
    frame.tabIndex = -1;
    frame.src = `${TYPESETTER_ORIGIN}/typesetter.html`;
    addEventListener("message", ({ origin, data }) => {
        if (origin === TYPESETTER_ORIGIN) waiting.get(data.id)?.(data.pictures);
    });
    return new Promise((resolve) => frame.addEventListener("load", () => resolve(frame.contentWindow!)));
}

/** A page in a hidden tab hardly runs, so that time is not held against the typesetter. */
function giveUpAfter(milliseconds: number, id: number): void {
    const step = 1000;
    if (milliseconds <= 0) waiting.get(id)?.([]);
    else if (waiting.has(id)) setTimeout(() => giveUpAfter(milliseconds - (document.hidden ? 0 : step), id), step);
}

async function request(sources: string[]): Promise<string[]> {
    const id = ++lastRequest;
    const answer = await new Promise<string[]>((resolve) => {
        waiting.set(id, resolve);
        giveUpAfter(TYPESET_LIMIT_MS, id);
        (typesetter ??= startTypesetter()).then((frame) => frame.postMessage({ id, sources }, TYPESETTER_ORIGIN));
    });
    waiting.delete(id);
    return answer;
}
