// The words that a title puts beside its text: notes in the margin, numbers of paragraphs, headings that hang out.

import { elementsMatching, styleRulesOf } from "./style";

/** How far they stand out of the text, where a line begins and where it ends. */
export interface Overhang {
    start: number;
    end: number;
}

/** Only such lengths lead out of the text. To measure them all would lay out most chapters once more. */
const OUTWARD = /-[\d.]|\b1\d\d%/;
/** What is farther away is only for screen readers. */
const WIDEST_MARGIN = 400;

/** Has to come before the title's own margins, where these words have their room, are taken from it. */
export function measureOverhang(document: Document): Overhang {
    const leadsOut = ({ left, right, marginLeft, marginRight }: CSSStyleDeclaration) =>
        OUTWARD.test([left, right, marginLeft, marginRight].join());
    const selectors = styleRulesOf(document).filter(({ style }) => leadsOut(style)).map((rule) => rule.selectorText);
    const styled = [...document.querySelectorAll<HTMLElement>("[style]")].filter(({ style }) => leadsOut(style));
    const overhang = { start: 0, end: 0 };
    const { body } = document;
    if (!body || getComputedStyle(body).writingMode.startsWith("vertical")) return overhang;
    for (const element of [...elementsMatching(document, selectors), ...styled]) {
        if (!element.textContent!.trim()) continue;
        const [text, own] = [body, element].map((each) => each.getBoundingClientRect());
        const sides = [text.left - own.left, own.right - text.right];
        const [start, end] = getComputedStyle(body).direction === "rtl" ? sides.reverse() : sides;
        // What is merely too wide for the view runs on behind the line.
        const isBeside = own.width < text.width / 2;
        if (start < WIDEST_MARGIN) overhang.start = Math.max(overhang.start, start);
        if (isBeside && end < WIDEST_MARGIN) overhang.end = Math.max(overhang.end, end);
    }
    return overhang;
}
