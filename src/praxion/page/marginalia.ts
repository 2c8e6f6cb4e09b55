// The words that a title puts beside its text: notes in the margin, numbers of paragraphs, headings that hang out.

import { elementsMatching, styleRulesOf } from "./style";

/** How far they stand out of the text, where a line begins and where it ends. */
export interface Overhang {
    start: number;
    end: number;
}

/** Only such lengths lead out of the text. To measure everything would lay out most chapters once more. */
const OUTWARD = /-[\d.]|\b1\d\d%/;
/** What is farther away is only for screen readers. */
const WIDEST_MARGIN = 400;
const TAKEN_IN = "data-praxion-taken-in";

export const MARGINALIA_STYLE = `
    [${TAKEN_IN}] {
        position: static !important; margin-inline: 0 !important; inline-size: auto !important; }
    [${TAKEN_IN}="left"] { float: left !important; margin-right: 0.5em !important; }
    [${TAKEN_IN}="right"] { float: right !important; clear: right; margin-left: 0.5em !important; max-width: 45%; }`;

export class Marginalia {
    readonly overhang: Overhang = { start: 0, end: 0 };
    private readonly sides = new Map<Element, "left" | "right" | "">();

    /** Has to come before the title's own margins, where these words have their room, are taken from it. */
    constructor(document: Document) {
        const { body } = document;
        if (!body || getComputedStyle(body).writingMode.startsWith("vertical")) return;
        const isRightToLeft = getComputedStyle(body).direction === "rtl";
        for (const element of outwardIn(document)) {
            const [text, own] = [body, element].map((each) => each.getBoundingClientRect());
            const [left, right] = [text.left - own.left, own.right - text.right];
            const [start, end] = isRightToLeft ? [right, left] : [left, right];
            // What is merely too wide for the view runs on behind the line.
            const isBeside = own.width < document.documentElement.clientWidth / 2;
            if (Math.max(left, right) >= WIDEST_MARGIN || (start <= 0 && !(isBeside && end > 0))) continue;
            this.overhang.start = Math.max(this.overhang.start, start);
            if (isBeside) this.overhang.end = Math.max(this.overhang.end, end);
            const { float, position } = getComputedStyle(element);
            const isInText = float === "none" && !/absolute|fixed/.test(position);
            this.sides.set(element, isInText ? "" : left > 0 ? "left" : "right");
        }
    }

    /** Where there is no room beside the text, these words have to stand in it. */
    takeIn(isWanted: boolean): void {
        for (const [element, side] of this.sides) {
            if (isWanted) element.setAttribute(TAKEN_IN, side);
            else element.removeAttribute(TAKEN_IN);
        }
    }
}

function outwardIn(document: Document): HTMLElement[] {
    const leadsOut = ({ left, right, marginLeft, marginRight }: CSSStyleDeclaration) =>
        OUTWARD.test([left, right, marginLeft, marginRight].join());
    const selectors = styleRulesOf(document).filter(({ style }) => leadsOut(style)).map((rule) => rule.selectorText);
    const styled = [...document.querySelectorAll<HTMLElement>("[style]")].filter(({ style }) => leadsOut(style));
    return [...elementsMatching(document, selectors), ...styled].filter((element) => element.textContent!.trim());
}
