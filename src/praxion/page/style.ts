// The reader's settings as CSS.

import { FORMULA_PICTURE, SVG } from "./dom";
import type { Overhang } from "./marginalia";
import type { Settings, Size } from "./protocol";

/** A browser's 16 px is small for a book at a desk. */
const BASE_SCALE = 1.125;
/** Room above and below scrolled text, where the window puts its page buttons. */
const SCROLLED_INSET = 56;
const PAGED_INSET = 40;
const NARROWEST_COLUMN = 260;
/** Beside notes in the margin; of text at its usual size. */
const SHORTEST_LINE_BESIDE_NOTES = 200;
/** A box that asks for more has the page in mind, and not its own content. */
const WIDEST_MINIMUM_PX = 240;

/** Height to width. What is taller is made to be scrolled through. */
const TALLEST_SHAPE = 2;
const TALL = "data-praxion-tall";

/** The second has signs that the first lacks, as wide as its letters. Any other face would shift what follows them. */
const FIXED_WIDTH = 'monospace, "DejaVu Sans Mono"';

const TEXT_BOX = "p, div, section, article, aside, blockquote, figure, header, li, h1, h2, h3, h4, h5, h6";
/** What is one pixel high is only for screen readers. */
const STATED_HEIGHT = /^(?![01]px)[\d.]+(px|pt|in|cm|mm|em|rem)$/;

const KEYWORD_SIZES: Record<string, string> = {
    "xx-small": "9px", "x-small": "10px", small: "13px", medium: "16px",
    large: "18px", "x-large": "24px", "xx-large": "32px",
};

/** Makes the sizes that a title states outright follow the text size too. Returns the root's own size. */
export function makeTextScalable(document: Document): number {
    const rootSize = parseFloat(getComputedStyle(document.documentElement).fontSize);
    const rewrite = (style: CSSStyleDeclaration) => {
        for (const property of ["font-size", "line-height", "vertical-align"]) {
            const value = style.getPropertyValue(property);
            const length = KEYWORD_SIZES[value] ?? value;
            if (!/^-?[\d.]+(px|pt|pc|in|cm|mm)$/.test(length)) continue;
            style.setProperty(property, `calc(${length} * var(--praxion-scale))`, style.getPropertyPriority(property));
        }
    };
    stylesIn(document).forEach(rewrite);
    return rootSize;
}

/** What a title made for a wide window, and a column cuts off. */
export function letBoxesShrink(document: Document): void {
    for (const style of stylesIn(document))
        if (/px$/.test(style.minWidth) && parseFloat(style.minWidth) > WIDEST_MINIMUM_PX) style.minWidth = "0";
}

/** A box of a stated height would cut off the end of larger text, or have it lie over what follows. */
export function letBoxesGrow(document: Document): void {
    const heights = new Map<HTMLElement, string>();
    for (const { selectorText, style } of styleRulesOf(document)) {
        if (!STATED_HEIGHT.test(style.height)) continue;
        for (const box of elementsMatching(document, [selectorText])) heights.set(box, style.height);
    }
    for (const box of document.querySelectorAll<HTMLElement>("[style]"))
        if (STATED_HEIGHT.test(box.style.height)) heights.set(box, box.style.height);
    for (const [box, minHeight] of heights) {
        const holdsText = box.matches(TEXT_BOX) && box.textContent!.trim() && !box.querySelector("img, svg, video");
        // The height of vertical text is the length of its lines.
        if (holdsText && getComputedStyle(box).writingMode === "horizontal-tb")
            Object.assign(box.style, { minHeight, height: "auto" });
    }
}

/** Keeps the columns of a program's output straight, such as a matrix whose tall brackets are made of several signs. */
export function completeFixedWidthFonts(document: Document): void {
    for (const style of stylesIn(document)) {
        const families = style.fontFamily.replace(/\bmonospace$/, FIXED_WIDTH);
        if (families !== style.fontFamily)
            style.setProperty("font-family", families, style.getPropertyPriority("font-family"));
    }
}

function stylesIn(document: Document): CSSStyleDeclaration[] {
    const elements = [...document.querySelectorAll<HTMLElement>("[style]")];
    return [...styleRulesOf(document), ...elements].flatMap(({ style }) => style ?? []);
}

/** Converters tie a heading's number to its words, so that a narrow column would break it in the middle of a word. */
export function untieHeadings(document: Document): void {
    for (const heading of document.querySelectorAll("h1, h2, h3, h4, h5, h6")) {
        const texts = document.createTreeWalker(heading, NodeFilter.SHOW_TEXT);
        for (let text; (text = texts.nextNode() as Text | null); )
            text.data = text.data.replace(/(?<=\.)\u00a0(?=\p{L})/gu, " ");
    }
}

/** Finds the pictures of which the height of a view would leave only a strip, and gives each a paper of its shape. */
export function measurePictures(document: Document): void {
    for (const picture of document.querySelectorAll<HTMLImageElement | SVGSVGElement>("img, svg:not(svg *)")) {
        const { width, height } = "viewBox" in picture
            ? picture.viewBox.baseVal
            : { width: picture.naturalWidth, height: picture.naturalHeight };
        if (!width || !height) continue;
        picture.toggleAttribute(TALL, height > TALLEST_SHAPE * width);
        const paper = `<svg xmlns='${SVG}' viewBox='0 0 ${width} ${height}' style='background: white'/>`;
        picture.style.setProperty("--praxion-paper", `url("data:image/svg+xml,${encodeURIComponent(paper)}")`);
        if (picture.matches(FORMULA_PICTURE)) tieToText(picture as HTMLImageElement);
    }
}

/** Makes a formula as large as the text around it, unless the title does. */
function tieToText(picture: HTMLImageElement): void {
    const ownWidth = Number(picture.getAttribute("width")) || picture.naturalWidth;
    if (picture.width !== ownWidth) return;
    picture.style.width = `calc(${ownWidth}px * var(--praxion-scale))`;
    picture.style.height = "auto";
}

/** The title's own, with those that are imported or conditional. */
export function styleRulesOf(document: Document): CSSStyleRule[] {
    const within = (sheet: CSSStyleSheet | CSSGroupingRule | null): CSSStyleRule[] =>
        [...rulesOf(sheet)].flatMap((rule) => {
            if (rule.type === CSSRule.STYLE_RULE) return rule as CSSStyleRule;
            if (rule.type === CSSRule.IMPORT_RULE) return within((rule as CSSImportRule).styleSheet);
            return "conditionText" in rule ? within(rule as CSSConditionRule) : [];
        });
    return [...document.styleSheets].flatMap(within);
}

export function elementsMatching(document: Document, selectors: string[]): HTMLElement[] {
    return selectors.flatMap((selector) => {
        try {
            return [...document.querySelectorAll<HTMLElement>(selector)];
        } catch {
            return []; // one with a namespace
        }
    });
}

export function rulesOf(sheet: CSSStyleSheet | CSSGroupingRule | null): Iterable<CSSRule> {
    try {
        return sheet?.cssRules ?? [];
    } catch {
        return []; // a sheet from outside the title, which was never loaded
    }
}

export function scrollBarStyle(scroller: string, settings: Settings): string {
    const thickness = (isHidden: boolean) => (isHidden ? 0 : 12);
    return `
        ${scroller}::-webkit-scrollbar {
            width: ${thickness(settings.hidesVerticalBar)}px; height: ${thickness(settings.hidesHorizontalBar)}px; }
        ${scroller}::-webkit-scrollbar-corner { background: transparent; }
        ${scroller}::-webkit-scrollbar-thumb {
            min-height: 40px; border: 3px solid transparent; border-radius: 6px; background: #8a8a8a padding-box; }`;
}

/** What a title's own CSS said before ours was added. */
export interface OwnStyle {
    rootSize: number;
    writingMode: string;
    direction: string;
    overhang: Overhang;
}

/** How a chapter is cut into pages. */
export interface Paging {
    columns: number;
    /** That in which the columns follow each other, which need not be the text's. */
    direction: string;
    /** The chapter asks to begin on the second page of a spread. */
    skipsFirstColumn: boolean;
}

/** As many as are wanted and the view has room for. */
export function mostColumns(settings: Settings, own: OwnStyle, view: Size): number {
    if (!settings.isPaginated || own.writingMode.startsWith("vertical")) return 1;
    const hasRoom = view.width >= 2 * (settings.columns === 0 ? 2 : 1) * NARROWEST_COLUMN;
    const fitting = hasRoom && hasRoomBeside(settings, own, view, 2) ? 2 : 1;
    return Math.min(settings.columns || 2, fitting);
}

/** Of the text on one page: along its lines, and across them. */
export function columnSize(settings: Settings, own: OwnStyle, view: Size, columns: number): Size {
    const [inline, block] = extents(own, view);
    const [start, end] = sideMargins(settings, own, inline / columns);
    return {
        width: inline / columns - start - end,
        height: block - 2 * PAGED_INSET - settings.topMargin - settings.bottomMargin,
    };
}

function extents({ writingMode }: OwnStyle, { width, height }: Size): [number, number] {
    return writingMode.startsWith("vertical") ? [height, width] : [width, height];
}

export function flowStyle(settings: Settings, own: OwnStyle, view: Size, paging: Paging): string {
    const scale = settings.textScale * BASE_SCALE;
    const [inline, block] = extents(own, view);
    const inset = settings.isPaginated ? PAGED_INSET : SCROLLED_INSET;
    const [top, bottom] = [inset + settings.topMargin, inset + settings.bottomMargin];
    const [start, end] = sideMargins(settings, own, inline / paging.columns);
    // Gaps are both margins in one, so that one spread is exactly one view long.
    const layout = !settings.isPaginated
        ? "block-size: auto !important;"
        : `block-size: ${block}px !important; columns: ${paging.columns} 1px !important;
            column-gap: ${start + end}px !important; column-fill: auto !important;`;
    return `
        :root {
            --praxion-scale: ${scale}; --praxion-column: ${columnSize(settings, own, view, paging.columns).width}px;
            font-size: ${own.rootSize * scale}px !important;
            writing-mode: ${own.writingMode} !important; direction: ${paging.direction} !important;
            box-sizing: border-box !important; position: static !important; margin: 0 !important;
            inline-size: auto !important; max-inline-size: none !important; min-block-size: 0 !important;
            padding-block: ${top}px ${bottom}px !important; padding-inline: ${start}px ${end}px !important;
            overflow-anchor: none !important; scroll-behavior: auto !important; ${layout} }
        :root > body {
            margin: 0 auto !important; max-inline-size: 100% !important; box-sizing: border-box !important;
            block-size: auto !important; min-block-size: 0 !important; overflow: visible !important; }
        :where(:root) { font-family: "Noto Serif", serif; line-height: 1.5; overflow-wrap: break-word; }
        /* Such as the number of a paragraph, for which some titles leave no room. */
        :where([data-aside=""]) { overflow-wrap: normal; }
        :where(h1, h2, h3, h4, h5, h6) { line-height: 1.25; }
        :where(h1, h2, h3, h4, h5, h6, header) { break-inside: avoid; break-after: avoid; }
        /* Below a picture, its line has room for the tails of letters. */
        :where(img, video, svg:not(svg *)) {
            max-inline-size: 100%; max-block-size: calc(${block - top - bottom}px - 0.5em);
            object-fit: contain; break-inside: avoid; }
        ${settings.isPaginated ? "" : scrolledStyle(own)}
        :where(figure, math) { break-inside: avoid; }
        :where(pre) { white-space: pre-wrap; text-align: start; }
        :where(pre, code, kbd, samp, tt) { font-family: ${FIXED_WIDTH}; }
        ${overflowStyle(settings, paging)} ${orderStyle(own, paging)}
        ${typeStyle(settings)} ${colorStyle(settings)} ${scrollBarStyle("", settings)}`;
}

/** Only a program with a long line scrolls sideways, and not all the text. */
function scrolledStyle({ writingMode }: OwnStyle): string {
    return `
        :where([${TALL}]) { max-block-size: none; }
        :where(pre) { overflow: ${writingMode.startsWith("vertical") ? "hidden auto" : "auto hidden"}; }`;
}

/** Whether the words that a title puts beside its text can stand there. */
export function hasRoomBeside(settings: Settings, own: OwnStyle, view: Size, columns: number): boolean {
    return marginsForWords(settings, own, extents(own, view)[0] / columns) !== undefined;
}

/** Before and behind the lines. */
function sideMargins(settings: Settings, own: OwnStyle, width: number): [number, number] {
    const usual = sideMargin(settings, width);
    return marginsForWords(settings, own, width) ?? [usual, usual];
}

/** With room for what the title puts there, unless that would leave too little for the text. */
function marginsForWords(settings: Settings, { overhang }: OwnStyle, width: number): [number, number] | undefined {
    const usual = sideMargin(settings, width);
    const scale = settings.textScale * BASE_SCALE;
    const marginFor = (words: number) => (words > 0 ? Math.max(usual, Math.ceil(words * scale) + 8) : usual);
    const [start, end] = [overhang.start, overhang.end].map(marginFor);
    const isReadable = width - start - end >= SHORTEST_LINE_BESIDE_NOTES * settings.textScale;
    return isReadable || start + end === 2 * usual ? [start, end] : undefined;
}

/** Wide windows get wider margins, so that lines stay short enough to read; narrow columns keep room for words. */
function sideMargin({ pageMargin, textScale }: Settings, width: number): number {
    const longestLine = (860 - 64 * pageMargin) * Math.sqrt(textScale);
    const shortestLine = 340 * textScale;
    const wanted = Math.max(24 + (width * pageMargin) / 40, (width - longestLine) / 2);
    return Math.round(Math.max(24, Math.min(wanted, (width - shortestLine) / 2)));
}

/** The web engine takes the order of the columns from the body, so the text gets its direction back below that. */
function orderStyle(own: OwnStyle, { direction, skipsFirstColumn }: Paging): string {
    const turned = `:root > body { direction: ${direction} !important; }
        :where(body > :not([dir])) { direction: ${own.direction}; }`;
    const skipped = `:root::before { content: ""; display: block; block-size: 1px; break-after: column; }`;
    return (direction === own.direction ? "" : turned) + (skipsFirstColumn ? skipped : "");
}

function overflowStyle({ isPaginated }: Settings, { direction }: Paging): string {
    if (!isPaginated) return ":root { overflow: auto !important; }";
    if (direction !== "rtl") return ":root { overflow: hidden !important; }";
    // With hidden overflow, the web engine paints none of the columns that run leftwards out of the first view.
    return `:root { overflow: scroll hidden !important; }
            :is(:root, :root > body)::-webkit-scrollbar { display: none !important; }`;
}

function typeStyle({ fontFamily, lineHeight }: Settings): string {
    const family = `:root body, body :not(pre, code, kbd, samp, tt, :is(pre, code, svg, math) *) {
        font-family: ${fontFamily} !important; }`;
    const leading = `:root body, body :is(p, li, dd, dt, div, blockquote, td, figcaption) {
        line-height: ${lineHeight} !important; }`;
    return (fontFamily ? family : "") + (lineHeight ? leading : "");
}

function colorStyle({ mode, background }: Settings): string {
    if (mode === "day") return `:where(:root) { color: #1c1c1e; }`;
    const page = `:root { background: ${background} !important; } :root > body { background: none !important; }`;
    if (mode === "tinted") return `${page} :root, :root > body { color: #1c1c1e !important; }`;
    // Pictures keep a light ground: most are dark strokes on nothing. It leaves out what a box has at their sides.
    return `${page}
        :root body, :root body :not(img, svg, svg *) {
            color: #e8e8ed !important; background-color: transparent !important; border-color: #77778a !important; }
        /* Its frame may be as wide as a margin. */
        :root > body { border-color: #3d3d48 !important; }
        :root body a[href], :root body a[href] :not(img, svg, svg *) { color: #9cc7ff !important; }
        :where(img, svg:not(svg *)) {
            color: black; background: var(--praxion-paper, white) center / contain no-repeat; }
        /* These are cut so closely that they can't be read on a ground of their own. */
        :where(${FORMULA_PICTURE}) { background: none; filter: invert(1) hue-rotate(180deg); }
        ${selectionStyle("#375891")}
        ${FORMULA_PICTURE}::selection { background: #8cade6 !important; /* the same once it is inverted */ }`;
}

/** The web engine itself tints only text and bitmaps. */
export function selectionStyle(color: string): string {
    return `::selection, :root math[data-selected] > * { background: ${color} !important; }`;
}
