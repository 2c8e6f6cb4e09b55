import { placeOf, type Point, pointAt, startOf } from "./cfi";
import { firstIndex, foldersOf, isElement, isFolded, isMath, isRowOfFraction, isText, SVG } from "./dom";
import type { Place, Stretch } from "./protocol";
import { lettersAsSeen, withWholeFormulas } from "./raised";
import { Rows } from "./Rows";
import { elementsMatching, styleRulesOf } from "./style";

/** A text node, or something that is read whole: a formula or a picture. */
interface Leaf {
    node: Text | Element;
    /** What parts it from the leaf before when text is put together. Tabs stand between the cells of a row. */
    separator: string;
    /** The computed one, which tells whether the page shows the text's own spaces and line breaks. */
    whiteSpace: string;
    /** Whether it interrupts a sentence without being part of it, as a word's reading or a page's number does. */
    isAside: boolean;
    /** Of asides, those with a text of their own: notes in the margin. */
    isNote?: boolean;
    /** What stands before the first words of a list's item, or of a block that styles begin with words. */
    marker?: string;
    /** The last leaf of such a block. */
    blockEnd?: Text | Element;
    /** Whether it stands upright in a vertical line, as a date's numbers do, in the room of one letter. */
    isOneLetter?: boolean;
    /** Whether it is a line to write on: blanks that are underlined, or an empty box with a border below. */
    isGap?: boolean;
    /** The signs that styles put before and after it. */
    opening?: string;
    closing?: string;
}

/** A part of a leaf, in characters. An element is one character long. */
export interface Piece extends Leaf {
    from: number;
    to: number;
}

/** What floats is the initial of the word after it, with a quotation mark perhaps, or else stands apart. */
const INITIAL = /^[^\p{L}\p{N}]{0,2}(\p{L}|\p{Lu}\p{Ll})?\p{M}*[^\p{L}\p{N}]?$/u;
/** These are blocks for the browser, too, once they float or are placed somewhere, but belong to their sentence. */
const PHRASES = /^(span|a|abbr|b|big|cite|code|em|font|i|img|q|small|strong|sub|sup|u)$/;
/** What parts words within a line: the items of some lists, and the boxes that answers are ticked or written in. */
const PARTING = /^(li|d[dt]|input)$/;
/** To be written on, if it is underlined. */
const GAP = /^ ?\u00a0[ \u00a0]{2,}$/;
/** How far out of the page text is placed that only a screen reader is to find. */
const OUT_OF_SIGHT_PX = 999;
/** What parts two stanzas. */
const EMPTY_LINE = "\n\n";
const PICTURES = new Set(["img", "video", "audio", "object", "iframe", "canvas"]);

type Spacing = Pick<Leaf, "whiteSpace">;
type Gap = "word" | "line";

export function keepsLines({ whiteSpace }: Spacing): boolean {
    return /^(pre|break)/.test(whiteSpace);
}

export function keepsSpaces(spacing: Spacing): boolean {
    return keepsLines(spacing) && spacing.whiteSpace !== "pre-line";
}

function isAtom(element: Element): boolean {
    if (element.namespaceURI === SVG) return element.localName === "svg" && !element.querySelector("text");
    return (PICTURES.has(element.localName) && !showsItsWords(element)) || isMath(element);
}

/** As the page does for an object that the browser can't show, and for a drawing that a script would make. */
function showsItsWords(element: Element): boolean {
    if (!element.hasChildNodes()) return false;
    const range = element.ownerDocument.createRange();
    range.selectNodeContents(element);
    return range.getClientRects().length > 0;
}

function lengthOf(node: Text | Element): number {
    return isText(node) ? node.length : 1;
}

/** Tells by a box, and the element around what is in it, whether that comes after some line of the view. */
export type IsPast = (rect: DOMRect, holder: Element | null) => boolean;

/** What can be read in one document, in order: its text, and where on screen that lies. Owned by a Sheet. */
export class Content {
    readonly formulas: Element[];
    private readonly leaves: Leaf[] = [];
    private readonly indexes = new Map<Node, number>();
    private separator = "";
    private marker = "";
    /** Set within a table's cell, whose row is to stay one line. */
    private isInCell = false;
    private isInAside = false;
    private isInNote = false;
    /** Blocks of several lines without a space between them. */
    private readonly stanzas = new Set<Element>();
    private readonly rows = new Rows();
    private readonly framed: Set<Element>;
    /** Every live range slows the document down, so one serves for all measuring. */
    private readonly range: Range;

    constructor(private readonly document: Document, private readonly spine: number) {
        this.range = document.createRange();
        this.framed = framedIn(document);
        this.gather(document.body ?? document.documentElement);
        this.formulas = this.leaves.map((leaf) => leaf.node).filter(isMath);
    }

    piecesOf(stretch: Stretch): Piece[] {
        const root = this.document.documentElement;
        const { start, end } = stretch;
        if (start.spine > this.spine || end.spine < this.spine) return [];
        return this.piecesBetween(
            pointAt(this.document, start.spine < this.spine ? startOf(this.spine) : start),
            end.spine > this.spine ? { node: root, offset: root.childNodes.length } : pointAt(this.document, end),
        );
    }

    /**
     * Those that are shown, without white space at either end, but for the indent of the first of several lines that
     * have theirs. A formula that is touched counts whole, as does what has the room of one letter.
     */
    piecesBetween(start: Point, end: Point): Piece[] {
        const pieces: Piece[] = [];
        const last = this.indexAt(end);
        for (const leaf of this.leaves.slice(this.indexAt(start), last + 1)) {
            const from = leaf.node === start.node && isText(leaf.node) ? start.offset : 0;
            const piece = { ...leaf, from, to: lengthOf(leaf.node) };
            if (leaf === this.leaves[last]) piece.to = this.reach(leaf, end);
            if (piece.from >= piece.to || isFolded(leaf.node)) continue;
            if (leaf.isOneLetter) [piece.from, piece.to] = [0, lengthOf(leaf.node)];
            pieces.push(piece);
        }
        return this.withIndent(trimmed(pieces));
    }

    /** All of the text that no line's end parts from `piece`. */
    paragraphAround({ node }: Piece): Piece[] {
        const isFirst = (index: number) => this.leaves[index]?.separator.includes("\n") ?? true;
        let first = this.indexes.get(node)!;
        let end = first + 1;
        while (first > 0 && !isFirst(first)) first--;
        while (!isFirst(end)) end++;
        return this.leaves.slice(first, end).map((leaf) => ({ ...leaf, from: 0, to: lengthOf(leaf.node) }));
    }

    /** The word that has the character at `offset`, in however many elements it stands. */
    wordAt(node: Text, offset: number): { start: Point; end: Point } | undefined {
        const index = this.indexes.get(node);
        if (index === undefined || this.leaves[index].isAside) return undefined;
        const lettersOf = (leaf: Leaf) => {
            const { node, isAside } = leaf;
            if (isAside) return "";
            if (!isText(node)) return node.getAttribute("data-letter") ?? " ";
            return this.isMark(leaf) ? " ".repeat(node.length) : lettersAsSeen(node);
        };
        const joins = (leaf?: Leaf) => leaf && !leaf.separator;
        let [first, last] = [index, index];
        const letters = lettersAsSeen(node);
        let [before, after] = [letters.slice(0, offset), letters.slice(offset)];
        while (first > 0 && joins(this.leaves[first]) && !/\s/.test(before))
            before = lettersOf(this.leaves[--first]) + before;
        while (joins(this.leaves[last + 1]) && !/\s/.test(after)) after += lettersOf(this.leaves[++last]);

        const text = withWholeFormulas(before + after);
        const words = new Intl.Segmenter(undefined, { granularity: "word" }).segment(text);
        const word = words.containing(before.length);
        if (!word?.isWordLike) return undefined;
        const pointAfter = (letters: number, mayEnd: boolean): Point => {
            const leaf = this.leaves.slice(first, last + 1).find((each) => {
                const { length } = lettersOf(each);
                if (length > 0 && letters < length + Number(mayEnd)) return true;
                letters -= length;
                return false;
            })!;
            return { node: leaf.node, offset: letters };
        };
        return { start: pointAfter(word.index, false), end: pointAfter(word.index + word.segment.length, true) };
    }

    /** The number of a note, which is no part of the word beside it. */
    private isMark({ node }: Leaf): boolean {
        if (!isText(node) || !/^\d+$/.test(node.data)) return false;
        return node.parentElement!.closest("a[href]")?.textContent === node.data;
    }

    stretchOf(pieces: Piece[]): Stretch {
        const [first, last] = [pieces[0], pieces[pieces.length - 1]];
        return { start: placeOf(this.spine, first.node, first.from), end: placeOf(this.spine, last.node, last.to) };
    }

    /** In the frame's coordinates. */
    rectsOf({ node, from, to }: Pick<Piece, "node" | "from" | "to">): DOMRect[] {
        if (isFolded(node)) return [];
        // A formula's picture may stand out above and below its line.
        const picture = isMath(node) ? node.querySelector(":scope > [role=img]") : null;
        if (isElement(node)) return [...(picture ?? node).getClientRects()];
        this.range.setStart(node, from);
        this.range.setEnd(node, to);
        return [...this.range.getClientRects()].filter((rect) => rect.width > 0);
    }

    /** Of all words, in the frame's coordinates. */
    lines(): DOMRect[] {
        return this.leaves.flatMap(({ node }) => (isText(node) ? this.rectsOf({ node, from: 0, to: node.length }) : []));
    }

    /** Opens what is folded over `place`. True if anything was. */
    unfold(place: Place): boolean {
        const closed = foldersOf(pointAt(this.document, place).node).filter(({ open }) => !open);
        for (const folder of closed) folder.open = true;
        return closed.length > 0;
    }

    /** What is folded away, each stretch up to the next text that is shown. */
    folded(): Stretch[] {
        const stretches: Leaf[][] = [[]];
        for (const leaf of this.leaves) {
            if (isFolded(leaf.node)) stretches.at(-1)!.push(leaf);
            else if (stretches.at(-1)!.length > 0) stretches.push([]);
        }
        return stretches
            .filter(({ length }) => length > 0)
            .map((leaves) => this.stretchOf(leaves.map((leaf) => ({ ...leaf, from: 0, to: lengthOf(leaf.node) }))));
    }

    /** The element around the first thing to read at or after `place`. */
    holderOf(place: Place): Element | null {
        const leaf = this.leaves[this.indexAt(pointAt(this.document, place))] ?? this.leaves.at(-1);
        return leaf?.node.parentElement ?? null;
    }

    /** The box of the first thing to read at or after `place`, or else of the last thing there is. */
    rectAt(place: Place, mostCharacters = Infinity): DOMRect | undefined {
        const point = pointAt(this.document, place);
        for (let index = this.indexAt(point); index < this.leaves.length; index++) {
            const { node } = this.leaves[index];
            // The first words of a drawing may stand anywhere in it.
            const drawing = node.parentElement!.closest("[data-drawing]");
            if (drawing && !drawing.contains(point.node)) return drawing.getBoundingClientRect();
            const from = node === point.node && isText(node) ? point.offset : 0;
            const [rect] = this.rectsOf({ node, from, to: lengthOf(node) });
            if (rect && from + mostCharacters >= lengthOf(node)) return rect;
            if (rect) return this.rectsOf({ node, from, to: from + mostCharacters })[0] ?? rect;
        }
        return this.lastRectUpTo(this.leaves.length - 1);
    }

    /** The first place whose box `isPast` accepts, given that it accepts all the later ones. */
    firstPlace(isPast: IsPast): Place {
        const accepts = (node: Node, rect?: DOMRect) => rect !== undefined && isPast(rect, node.parentElement);
        const index = firstIndex(this.leaves.length, (i) => accepts(this.leaves[i].node, this.lastRectUpTo(i)));
        const node = this.leaves[Math.min(index, this.leaves.length - 1)]?.node;
        if (!node) return startOf(this.spine);
        const reaches = (offset: number) => accepts(node, this.rectsOf({ node, from: 0, to: offset + 1 }).at(-1));
        return placeOf(this.spine, node, firstIndex(lengthOf(node) - 1, reaches));
    }

    /** Where all that goes with `firstPlace` begins, such as the element of a heading that it is in. */
    edgeBefore(isPast: IsPast): Place {
        const first = this.firstPlace(isPast);
        const { node, offset } = pointAt(this.document, first);
        if (isText(node) && offset > 0) return first;
        const before = this.leaves[this.indexAt({ node, offset }) - 1]?.node;
        return before ? placeOf(this.spine, before, lengthOf(before)) : startOf(this.spine);
    }

    private gather(element: Element, outer?: CSSStyleDeclaration): void {
        const style = getComputedStyle(element);
        const { display } = style;
        if (display === "none" || /^(script|style|title|desc|defs|metadata|rp)$/.test(element.localName)) return;
        if (isOutOfSight(style)) return;
        if (element.getAttribute("data-aside") === "note") return this.gatherNote(element, style);
        const wasInAside = this.isInAside;
        this.isInAside ||= isAside(element, style);
        if (element.localName === "br" && this.separator === "\n" && !this.isInCell) this.separator = EMPTY_LINE;
        const marker = markerOf(element, style);
        const start = this.leaves.length;
        this.marker += marker;
        if (!this.isInCell && isCellOfRow(element, this.rows)) {
            this.gatherCell(element, style, this.rows.columnsUpTo(element as HTMLTableCellElement));
        } else if (!this.isInCell && isBoxInRow(element, style)) {
            this.gatherCell(element, style, element.previousElementSibling ? 1 : 0);
        } else {
            const [before, after] = gapsAround(element, style, outer);
            if (element.hasAttribute("data-runs-on")) this.separator = element.getAttribute("data-runs-on")!;
            else this.part(before);
            if (isAtom(element) || isDrawnGap(element, style)) this.add(element, style);
            else if (this.framed.has(element)) this.gatherFramed(element, style);
            else this.gatherChildren(element, style);
            this.part(after);
            if (element.hasAttribute("data-label")) this.part("word");
        }
        if (marker) this.marker = "";
        if (element.matches("[data-words-before]:not(li)") && this.leaves[start])
            this.leaves[start].blockEnd = this.leaves.at(-1)!.node;
        if (/^(p|div)$/.test(element.localName)) this.partStanzas(element, this.leaves.slice(start));
        this.isInAside = wasInAside;
    }

    /** The page leaves a space between two stanzas, but none between the lines of either. */
    private partStanzas(block: Element, leaves: Leaf[]): void {
        const [first, ...others] = leaves.filter(({ isAside }) => !isAside);
        const hasLines = others.some(({ separator }) => separator === "\n");
        if (!hasLines || [...block.querySelectorAll("p, div")].some(hasMargin)) return;
        this.stanzas.add(block);
        const previous = block.previousElementSibling;
        if (previous && this.stanzas.has(previous) && first.separator === "\n" && [previous, block].some(hasMargin))
            first.separator = EMPTY_LINE;
    }

    private gatherNote(note: Element, style: CSSStyleDeclaration): void {
        const { separator } = this;
        this.separator = this.isInCell ? " " : "\n";
        this.isInAside = this.isInNote = true;
        this.gatherChildren(note, style);
        this.isInAside = this.isInNote = false;
        this.separator = separator || " ";
    }

    private gatherCell(cell: Element, style: CSSStyleDeclaration, columns: number): void {
        const tabs = "\t".repeat(columns);
        if (tabs) this.separator = this.separator.replace(/ /g, "") + tabs;
        this.isInCell = true;
        this.gatherChildren(cell, style);
        this.isInCell = false;
    }

    private gatherFramed(element: Element, style: CSSStyleDeclaration): void {
        const start = this.leaves.length;
        this.gatherChildren(element, style);
        const [first, last] = [this.leaves[start], this.leaves.at(-1)!];
        if (!first) return;
        first.opening = signsAt(element, "::before") + (first.opening ?? "");
        last.closing = (last.closing ?? "") + signsAt(element, "::after");
    }

    private part(gap?: Gap): void {
        if (this.separator === EMPTY_LINE) return;
        if (gap === "line" && !this.isInCell) this.separator = "\n";
        else if (gap) this.separator ||= " ";
    }

    private gatherChildren(element: Element, style: CSSStyleDeclaration): void {
        for (let child = element.firstChild; child; child = child.nextSibling) {
            if (isElement(child)) this.gather(child, style);
            else if (!isText(child) || style.visibility !== "visible") continue;
            else if (/[^ \t\r\n]/.test(child.data) || showsBlanks(child, style)) this.add(child, style);
            else if (style.display !== "ruby" && !/^(svg|g)$/.test(element.localName)) this.part("word");
        }
    }

    private add(node: Text | Element, { whiteSpace, writingMode, textCombineUpright }: CSSStyleDeclaration): void {
        this.indexes.set(node, this.leaves.length);
        const { separator, marker, isInAside: isAside, isInNote: isNote } = this;
        const isGap = isText(node) ? GAP.test(node.data) && isUnderlined(node.parentElement) : !isAtom(node);
        const isOneLetter = textCombineUpright === "all" && writingMode.startsWith("vertical");
        const shownMarker = isAside ? "" : marker;
        this.leaves.push({ node, separator, whiteSpace, isAside, isNote, marker: shownMarker, isGap, isOneLetter });
        // What parts an aside from the sentence around it also parts the words on its two sides.
        if (!isAside || isNote) this.separator = "";
        if (!isAside) this.marker = "";
    }

    /** `pieces` from the start of their first line on, if it has nothing before them but an indent. */
    private withIndent(pieces: Piece[]): Piece[] {
        const [first, ...others] = pieces;
        if (!first || !keepsSpaces(first) || !pieces.some(breaksLine)) return pieces;
        const start = this.startOfLine(first);
        return start ? [...start.filter(({ from, to }) => from < to), ...others] : pieces;
    }

    private startOfLine(piece: Piece): Piece[] | undefined {
        const { node, separator } = piece;
        const before = isText(node) ? node.data.slice(0, piece.from).split("\n").at(-1)! : "a picture";
        if (before.trim()) return undefined;
        const whole = { ...piece, from: piece.from - before.length };
        if (whole.from > 0) return [whole];
        const previous = separator.includes("\n") ? undefined : this.leaves[this.indexes.get(node)! - 1];
        if (!previous || previous.isAside) return [whole];
        const end = lengthOf(previous.node);
        const start = this.startOfLine({ ...previous, from: end, to: end });
        return start && [...start, whole];
    }

    /** The leaf that holds `point`, or else the first after it. */
    private indexAt(point: Point): number {
        const { node, offset } = point;
        if (this.indexes.has(node)) return this.indexes.get(node)!;
        const next = isElement(node) ? node.childNodes[offset] : undefined;
        return firstIndex(this.leaves.length, (index) => {
            const leaf = this.leaves[index].node;
            if (leaf.contains(node) || leaf === next) return true;
            if (!next && node.contains(leaf)) return false;
            return ((next ?? node).compareDocumentPosition(leaf) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0;
        });
    }

    /** How much of `leaf` lies before `end`, which is in it or before it. */
    private reach({ node }: Leaf, end: Point): number {
        if (isText(node)) return node === end.node ? end.offset : 0;
        return node.contains(end.node) && (node !== end.node || end.offset > 0) ? 1 : 0;
    }

    private lastRectUpTo(index: number): DOMRect | undefined {
        for (; index >= 0; index--) {
            const { node } = this.leaves[index];
            const rect = this.rectsOf({ node, from: 0, to: lengthOf(node) }).at(-1);
            if (rect) return rect;
        }
        return undefined;
    }
}

/** What has one column only, or holds another table, arranges its content, which keeps its own lines. */
function isCellOfRow(element: Element, rows: Rows): boolean {
    if (!/^t[dh]$/.test(element.localName)) return false;
    const row = element.parentElement as HTMLTableRowElement;
    if (row.childElementCount < 2 && !rows.isReached(row)) return false;
    return !element.querySelector("table") && !element.closest("table")?.matches("[role=presentation], [role=none]");
}

/** A cell of a table that only styles make. What has several paragraphs is a column of the page. */
function isBoxInRow({ localName, parentElement }: Element, { display }: CSSStyleDeclaration): boolean {
    if (display !== "table-cell" || /^t[dh]$/.test(localName) || PHRASES.test(localName)) return false;
    const boxes = [...parentElement!.children];
    return boxes.length > 1 && boxes.every((box) => box.querySelectorAll("p, div, li, pre, table").length < 2);
}

/** What parts it from the text before and after it. */
function gapsAround(element: Element, style: CSSStyleDeclaration, outer?: CSSStyleDeclaration) {
    const isInSentence = () => element.hasAttribute("data-aside") || isInText(element);
    const isPlacedPhrase = PHRASES.test(element.localName) && isPlaced(style) && !isInSentence();
    if (isPlacedPhrase || (element.localName === "text" && element.namespaceURI === SVG))
        return (["previousElementSibling", "nextElementSibling"] as const).map((side) => gapBeside(element, side));
    const gap = gapAround(element, style, outer);
    return [gap, gap];
}

/** For words that are each placed by themselves, as layout programs do it with all of a page. */
function gapBeside(phrase: Element, side: "previousElementSibling" | "nextElementSibling"): Gap | undefined {
    let other = phrase[side];
    while (other && !other.textContent!.trim()) other = other[side];
    if (!other) return "line";
    const [left, right] = [phrase, other].map((each) => each.getBoundingClientRect()).sort((a, b) => a.left - b.left);
    const height = Math.max(left.height, right.height);
    const distance = right.left - left.right;
    const isInLine = Math.abs(left.top + left.bottom - right.top - right.bottom) < height && distance < 2 * height;
    if (isInLine && distance < height / 10) return undefined;
    return isInLine || /^(p|h\d)$/.test(phrase.parentElement!.localName) ? "word" : "line";
}

function gapAround(element: Element, style: CSSStyleDeclaration, outer?: CSSStyleDeclaration): Gap | undefined {
    const { localName } = element;
    if (localName === "br") return "line";
    if (isRowOfFraction(element)) return undefined;
    // The browser calls a reading beside a word a block.
    if (localName === "rt") return undefined;
    if (/^(inline|ruby|contents)/.test(style.display))
        return PARTING.test(localName) || element.hasAttribute("data-spaced") ? "word" : undefined;
    if (!PHRASES.test(localName)) return "line";
    if (outer?.display.endsWith("flex") && outer.flexDirection.startsWith("row")) return "word";
    const floats = style.float !== "none";
    if (!floats && !isPlaced(style)) return "line";
    const isBeforeWord = /^\p{Lu}\p{Ll}/u.test(element.nextSibling?.textContent ?? "");
    const isInitial = floats && !isBeforeWord && INITIAL.test(element.textContent!.trim());
    return isInitial || element.hasAttribute("data-aside") ? undefined : "word";
}

/** On some pages, all the text is placed, word by word or line by line. */
function isInText({ parentNode }: Element): boolean {
    return [...parentNode!.childNodes].some((node) => isText(node) && /\S/.test(node.data));
}

function isPlaced({ position }: CSSStyleDeclaration): boolean {
    return position === "absolute" || position === "fixed";
}

function isOutOfSight(style: CSSStyleDeclaration): boolean {
    return isPlaced(style) && (parseFloat(style.left) < -OUT_OF_SIGHT_PX || /^rect\((0|1)px/.test(style.clip));
}

function isAside(element: Element, style: CSSStyleDeclaration): boolean {
    if (/^(rt|rtc)$/.test(element.localName) || element.hasAttribute("data-aside")) return true;
    // The number of a line.
    return isPlaced(style) && /^\s*\d+\s*$/.test(element.textContent!) && isInText(element);
}

/** What the page shows before a block: the number of a list's item, or words that styles put there. */
function markerOf(block: Element, { display, listStyleType }: CSSStyleDeclaration): string {
    const words = block.getAttribute("data-words-before");
    if (words && getComputedStyle(block, "::before").content !== "none") return words;
    const numbers = display === "list-item" && block.getAttribute("data-numbers");
    if (!numbers || /^(none|disc|circle|square|".*")$/.test(listStyleType)) return "";
    const [digits, letters, numerals] = numbers.split(" ");
    const number = /alpha|latin/.test(listStyleType) ? letters : /roman/.test(listStyleType) ? numerals : digits;
    return (listStyleType.startsWith("upper") ? number.toUpperCase() : number) + ". ";
}

/** Finds the phrases that styles put something before or after. */
function framedIn(document: Document): Set<Element> {
    const selectors = styleRulesOf(document)
        .filter(({ selectorText, style }) => /:(before|after)/.test(selectorText) && style.content.includes('"'))
        .map(({ selectorText }) => selectorText.replace(/::?(before|after)/g, ""));
    const framed = elementsMatching(document, ["q", "[data-closing]", ...selectors]);
    return new Set(framed.filter((element) => PHRASES.test(element.localName) || isRowOfFraction(element)));
}

/** Quotation marks, or the brackets of a note's number. Words would not be found again in the title's text. */
function signsAt(element: Element, side: "::before" | "::after"): string {
    if (isRowOfFraction(element)) return element.getAttribute(side === "::before" ? "data-opening" : "data-closing") ?? "";
    const { content } = getComputedStyle(element, side);
    const marks = element.getAttribute("data-marks") ?? "";
    const half = marks.length / 2;
    if (/^(open|close)-quote$/.test(content)) return side === "::before" ? marks.slice(0, half) : marks.slice(half);
    return content.match(/^"([^\p{L}\p{N}\p{Co}]*)"$/u)?.[1] ?? "";
}

/** Whether the page shows a text that has nothing but white space. Between the parts of a table it never does. */
function showsBlanks({ data }: Text, style: CSSStyleDeclaration): boolean {
    if (/^(ruby|flex|grid|table(?!-c))/.test(style.display)) return false;
    return keepsSpaces(style) || (keepsLines(style) && data.includes("\n"));
}

function breaksLine(piece: Piece, index: number): boolean {
    const { node, from, to, separator } = piece;
    if (index > 0 && separator.includes("\n")) return true;
    return isText(node) && keepsLines(piece) && node.data.slice(from, to).includes("\n");
}

function hasMargin(element: Element): boolean {
    const { marginBlockStart, marginBlockEnd } = getComputedStyle(element);
    return parseFloat(marginBlockStart) > 0 || parseFloat(marginBlockEnd) > 0;
}

function isDrawnGap(element: Element, { display, borderTopStyle, borderBottomStyle }: CSSStyleDeclaration): boolean {
    const hasLine = display === "inline-block" && borderBottomStyle !== "none" && borderTopStyle === "none";
    return hasLine && !element.textContent!.trim() && !element.querySelector("*");
}

function isUnderlined(element: Element | null): boolean {
    if (!element) return false;
    const { display, textDecorationLine } = getComputedStyle(element);
    return textDecorationLine.includes("underline") || (display === "inline" && isUnderlined(element.parentElement));
}

function trimmed(pieces: Piece[]): Piece[] {
    const isBlank = ({ node, isGap }: Piece, index: number) => !isGap && isText(node) && /\s/.test(node.data[index]);
    for (let first; (first = pieces[0]); pieces.shift()) {
        while (first.from < first.to && isBlank(first, first.from)) first.from++;
        if (first.from < first.to) break;
    }
    for (let last; (last = pieces.at(-1)); pieces.pop()) {
        while (last.from < last.to && isBlank(last, last.to - 1)) last.to--;
        if (last.from < last.to) break;
    }
    return pieces;
}
