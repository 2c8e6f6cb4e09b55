// What it takes to read in columns a title that was designed for one wide page.

import type { Size } from "./protocol";
import { elementsMatching, rulesOf, styleRulesOf } from "./style";

/** About four words. */
const SHORTEST_LINE_EMS = 10;
const SAMPLED_PARAGRAPHS = 40;
const LONG_PARAGRAPH = 120;
const FIT = "data-praxion-fit";
/** Beside a picture, less than this breaks words. */
const SHORTEST_LINE_BESIDE_EMS = 8;
const ALONE = "data-praxion-alone";
const PICTURE = "img, svg";

/** The web engine cuts any table at a column's foot, unless it stands in a line. */
const ONE_ROW = "data-praxion-one-row";

/** For what is wider than its column, in the order in which they are tried. */
const FITS = ["tight", "broken", "scrolled"];

/** Some titles forbid sections to break, which would leave columns with nothing but a heading. */
const COLUMN_STYLE = `
    :where(div, p, section, aside, figure, blockquote, iframe, object) { max-inline-size: 100%; }
    :where(tr) { break-inside: avoid; }
    :is(section, article, main) { break-inside: auto !important; }
    pre { white-space: pre-wrap !important; }
    table[${ONE_ROW}]:only-child { display: inline-table; vertical-align: top; }`;

/** In scrolled text nothing is cut off, and a box that scrolls down in it would only catch the wheel. */
export function fitStyle(isPaginated: boolean, columnHeight: number): string {
    return `${isPaginated ? COLUMN_STYLE : ""}
        table[${FIT}] { font-size: 80% !important; inline-size: auto !important; margin-inline: 0 !important; }
        table[${FIT}] :is(td, th, col) {
            inline-size: auto !important; min-inline-size: 0 !important; padding-inline: 0.25em !important;
            white-space: normal !important; }
        table[${FIT}="broken"] :is(td, th) { overflow-wrap: anywhere !important; }
        table[${FIT}="scrolled"] {
            display: block !important; overflow: auto !important;
            max-block-size: ${isPaginated ? `${columnHeight}px` : "none"} !important; }`;
}

/** Lets every table have its own size again. */
export function releaseTables(document: Document): void {
    for (const table of document.querySelectorAll(`[${FIT}]`)) table.removeAttribute(FIT);
}

/** A table that is too wide would lie over the next column, be cut off, or have scrolled text run off to the side. */
export function fitTables(document: Document, column: Size, isVertical: boolean): void {
    const widthOf = (element: HTMLElement) => (isVertical ? element.offsetHeight : element.offsetWidth);
    const roomFor = (table: HTMLElement) => Math.min(widthOf(table.parentElement!) || Infinity, column.width);
    // Words that are broken to a few letters are harder to read than a table that scrolls.
    const suits = (fit: string, table: HTMLTableElement) => {
        const cells = [...table.rows].reduce((most, row) => Math.max(most, row.cells.length), 1);
        return fit !== "broken" || roomFor(table) / cells >= 4 * parseFloat(getComputedStyle(table).fontSize);
    };
    let tables = [...document.querySelectorAll("table")];
    const hasOneRow = ({ rows, offsetHeight }: HTMLTableElement) => rows.length === 1 && offsetHeight < column.height;
    tables.map(hasOneRow).forEach((isWhole, index) => tables[index].toggleAttribute(ONE_ROW, isWhole));
    for (const fit of FITS) {
        tables = tables.filter((table) => widthOf(table) > roomFor(table) + 1);
        tables.filter((table) => suits(fit, table)).forEach((table) => table.setAttribute(FIT, fit));
    }
}

export const ALONE_STYLE = `[${ALONE}] { float: none !important; display: block; margin-inline: auto !important; }`;

/** The pictures, alone or in a box, that text runs beside. */
export class FloatingPictures {
    private readonly elements: HTMLElement[];

    constructor(document: Document) {
        const selectors = styleRulesOf(document).filter(({ style }) => style.cssFloat).map((rule) => rule.selectorText);
        const all = elementsMatching(document, ["[style*=float]", "img[align]", ...selectors]);
        const holdsPicture = (element: HTMLElement) => element.matches(PICTURE) || element.querySelector(PICTURE);
        this.elements = [...new Set(all)].filter(holdsPicture);
    }

    /** Lets each stand beside the text again. */
    release(): void {
        for (const element of this.elements) element.removeAttribute(ALONE);
    }

    /** Gives those a place of their own that leave too little room for words. */
    fit(columnWidth: number): void {
        const cramping = this.elements.filter((element) => {
            const { float, fontSize, marginLeft, marginRight } = getComputedStyle(element);
            if (!/left|right/.test(float)) return false;
            const width = element.offsetWidth + parseFloat(marginLeft) + parseFloat(marginRight);
            const room = Math.min(element.parentElement!.clientWidth || Infinity, columnWidth) - width;
            return room > 0 && room < SHORTEST_LINE_BESIDE_EMS * parseFloat(fontSize);
        });
        for (const element of cramping) element.setAttribute(ALONE, "");
    }
}

/** Whether the running text, inside all the title's own padding, is too narrow to read. */
export function isCramped(document: Document): boolean {
    const widths: number[] = [];
    for (const paragraph of document.querySelectorAll("p")) {
        if (paragraph.textContent!.length < LONG_PARAGRAPH || !paragraph.clientWidth || paragraph.closest("table"))
            continue;
        const ems = paragraph.clientWidth / parseFloat(getComputedStyle(paragraph).fontSize);
        if (widths.push(ems) === SAMPLED_PARAGRAPHS) break;
    }
    return widths.sort((a, b) => a - b)[widths.length >> 1] < SHORTEST_LINE_EMS;
}

/** A title's rules for narrow and wide screens. */
export class WidthRules {
    private readonly lists: { media: MediaList; own: string }[] = [];

    constructor(document: Document) {
        for (const sheet of document.styleSheets) this.collect(sheet);
    }

    /** Has them take the screen for `share` of the view's width. */
    narrowTo(share: number): void {
        for (const { media, own } of this.lists) {
            const text = own.replace(/((?<!device-)width: )([\d.]+)/g, (_, name, length) => name + length / share);
            if (text !== media.mediaText) media.mediaText = text;
        }
    }

    private collect(holder: CSSStyleSheet | CSSGroupingRule | null): void {
        const { media } = (holder ?? {}) as Partial<CSSMediaRule>;
        if (media?.mediaText.includes("width")) this.lists.push({ media, own: media.mediaText });
        for (const rule of rulesOf(holder)) {
            if (rule.type === CSSRule.IMPORT_RULE) this.collect((rule as CSSImportRule).styleSheet);
            else if ("conditionText" in rule) this.collect(rule as CSSConditionRule);
        }
    }
}
