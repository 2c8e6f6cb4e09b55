// Nodes come from several frames, where `instanceof` does not hold.

export const XHTML = "http://www.w3.org/1999/xhtml";
export const SVG = "http://www.w3.org/2000/svg";
export const MATHML = "http://www.w3.org/1998/Math/MathML";
export const XLINK = "http://www.w3.org/1999/xlink";

const OF_FORMULAS = ":is(.math, .tex, .latex, .equation, .mwe-math-element)";
/** Selects the pictures that the common converters of TeX make of formulas. */
export const FORMULA_PICTURE = `img:is(${OF_FORMULAS}, ${OF_FORMULAS} *, [data-markup])`;

/** And those that show a letter of a word. */
export const WORD_PICTURE = `${FORMULA_PICTURE}, img[data-letter]`;

/** A higher picture is no part of its line. */
const HIGHEST_SIGN_EM = 2;

export function isText(node: Node): node is Text {
    return node.nodeType === Node.TEXT_NODE || node.nodeType === Node.CDATA_SECTION_NODE;
}

export function isElement(node: Node): node is Element {
    return node.nodeType === Node.ELEMENT_NODE;
}

export function isMath(node: Node): node is MathMLElement {
    return isElement(node) && node.localName === "math";
}

/** Of a fraction that only styles stack, or that is raised and lowered. */
export function isRowOfFraction(element: Element): boolean {
    return element.hasAttribute("data-closing");
}

export function isRecording(node: Node): node is HTMLMediaElement {
    return isElement(node) && ["audio", "video"].includes(node.localName);
}

/** True for the picture of a formula, or of a letter or sign within a line. */
export function standsForWords(picture: Element): boolean {
    if (picture.localName !== "img") return false;
    return picture.matches(WORD_PICTURE) || (!isDescribed(picture) && isPartOfLine(picture));
}

/** Whether words tell what it shows, as those of an icon do. A sign has what it says. */
function isDescribed(picture: Element): boolean {
    const words = picture.getAttribute("alt") ?? "";
    const beginsLine = !/\S/.test(picture.previousSibling?.textContent ?? "");
    const isWord = /^[^\p{L}\p{N}]*(\p{L}{3,}|\p{Lo}{2})[^\p{L}\p{N}]*$/u.test(words);
    return /\p{L}{3,}(\s+\p{L}{1,2})?\s+\p{L}{3,}/u.test(words) || (beginsLine && isWord);
}

function isPartOfLine(picture: Element): boolean {
    const mostHeight = HIGHEST_SIGN_EM * parseFloat(getComputedStyle(picture).fontSize);
    return picture.getBoundingClientRect().height < mostHeight;
}

/** The picture that `element` is or belongs to, whether it is a file or drawn in the page itself. */
export function pictureAround(element: Element): Element | null {
    const drawing = element.closest?.("[data-drawing]");
    return drawing && !isPartOfLine(drawing) ? drawing : element.closest?.("img, image") ?? null;
}

export function html<K extends keyof HTMLElementTagNameMap>(parent: Element | ShadowRoot, name: K, className = "") {
    const element = parent.ownerDocument.createElementNS(XHTML, name) as HTMLElementTagNameMap[K];
    if (className) element.className = className;
    return parent.appendChild(element);
}

export function svg<K extends keyof SVGElementTagNameMap>(parent: Element | ShadowRoot, name: K, attributes = {}) {
    const element = parent.ownerDocument.createElementNS(SVG, name);
    for (const [key, value] of Object.entries(attributes)) element.setAttribute(key, String(value));
    return parent.appendChild(element);
}

/** Those around `node` that show it only while they are open, as a question's answer. */
export function foldersOf(node: Node): HTMLDetailsElement[] {
    const folder = node.parentElement?.closest("details");
    if (!folder) return [];
    const isSummary = folder.querySelector(":scope > summary")?.contains(node);
    return [...(isSummary ? [] : [folder]), ...foldersOf(folder)];
}

/** The web engine measures what is folded away as if it were shown. */
export function isFolded(node: Node): boolean {
    return foldersOf(node).some(({ open }) => !open);
}

export function hrefOf(element: Element): string | null {
    return element.getAttribute("href") ?? element.getAttributeNS(XLINK, "href");
}

export function union(rects: DOMRect[]): DOMRect {
    const [left, top] = [Math.min(...rects.map((r) => r.left)), Math.min(...rects.map((r) => r.top))];
    const [right, bottom] = [Math.max(...rects.map((r) => r.right)), Math.max(...rects.map((r) => r.bottom))];
    return new DOMRect(left, top, right - left, bottom - top);
}

export function overlaps(a: DOMRect, b: DOMRect): boolean {
    return a.left <= b.right && b.left <= a.right && a.top <= b.bottom && b.top <= a.bottom;
}

/** The first index below `count` for which `isPast` holds, given that it then holds for the rest; else `count`. */
export function firstIndex(count: number, isPast: (index: number) => boolean): number {
    let [low, high] = [0, count];
    while (low < high) {
        const middle = (low + high) >> 1;
        if (isPast(middle)) high = middle;
        else low = middle + 1;
    }
    return low;
}

export function clamp(value: number, low: number, high: number): number {
    return Math.max(low, Math.min(value, high));
}
