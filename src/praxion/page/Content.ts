import { placeOf, type Point, pointAt, startOf } from "./cfi";
import { clamp, firstIndex, isElement, isMath, isOfType, isText, SVG } from "./dom";
import type { Place, Stretch } from "./protocol";
import { isNoteMark } from "./raised";

/** A text node, or something that is read whole: a formula or a picture. */
interface Leaf {
    node: Text | Element;
    /** What parts it from the leaf before when text is put together. Tabs stand between the cells of a row. */
    separator: string;
    /** The computed one, which tells whether the page shows the text's own spaces and line breaks. */
    whiteSpace: string;
    /** What interrupts a sentence without being part of it: a word's reading, or the number of a note or page. */
    aside?: "reading" | "number";
}

/** A part of a leaf, in characters. An element is one character long. */
export interface Piece extends Leaf {
    from: number;
    to: number;
}

/** Longer ones have something to say, as "see note". */
const LONGEST_NOTE_MARK = 6;
const LONGEST_PAGE_NUMBER = 16;
const PICTURES = new Set(["img", "video", "audio", "object", "iframe", "canvas"]);

type Spacing = Pick<Leaf, "whiteSpace">;

export function keepsLines({ whiteSpace }: Spacing): boolean {
    return /^(pre|break)/.test(whiteSpace);
}

export function keepsSpaces(spacing: Spacing): boolean {
    return keepsLines(spacing) && spacing.whiteSpace !== "pre-line";
}

function isAtom(element: Element): boolean {
    if (element.namespaceURI === SVG) return element.localName === "svg" && !element.querySelector("text");
    return PICTURES.has(element.localName) || isMath(element);
}

function lengthOf(node: Text | Element): number {
    return isText(node) ? node.length : 1;
}

/** What can be read in one document, in order: its text, and where on screen that lies. Owned by a Sheet. */
export class Content {
    readonly formulas: Element[];
    private readonly leaves: Leaf[] = [];
    private readonly indexes = new Map<Node, number>();
    private separator = "";
    /** Set within a table's cell, whose row is to stay one line. */
    private isInCell = false;
    private aside: Leaf["aside"];
    /** Every live range slows the document down, so one serves for all measuring. */
    private readonly range: Range;

    constructor(private readonly document: Document, private readonly spine: number) {
        this.range = document.createRange();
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
     * Without white space at either end, but for the indent of the first of several lines that have theirs. A
     * formula that is touched counts whole.
     */
    piecesBetween(start: Point, end: Point): Piece[] {
        const pieces: Piece[] = [];
        const last = this.indexAt(end);
        for (const leaf of this.leaves.slice(this.indexAt(start), last + 1)) {
            const from = leaf.node === start.node && isText(leaf.node) ? start.offset : 0;
            const piece = { ...leaf, from, to: lengthOf(leaf.node) };
            if (leaf === this.leaves[last]) piece.to = this.reach(leaf, end);
            if (piece.from < piece.to) pieces.push(piece);
        }
        return this.withIndent(trimmed(pieces));
    }

    stretchOf(pieces: Piece[]): Stretch {
        const [first, last] = [pieces[0], pieces[pieces.length - 1]];
        return { start: placeOf(this.spine, first.node, first.from), end: placeOf(this.spine, last.node, last.to) };
    }

    /** In the frame's coordinates. */
    rectsOf({ node, from, to }: Pick<Piece, "node" | "from" | "to">): DOMRect[] {
        // A formula's picture may stand out above and below its line.
        const picture = isMath(node) ? node.querySelector(":scope > [role=img]") : null;
        if (isElement(node)) return [...(picture ?? node).getClientRects()];
        this.range.setStart(node, from);
        this.range.setEnd(node, to);
        return [...this.range.getClientRects()].filter((rect) => rect.width > 0);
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
            const from = node === point.node && isText(node) ? point.offset : 0;
            const [rect] = this.rectsOf({ node, from, to: lengthOf(node) });
            if (rect && from + mostCharacters >= lengthOf(node)) return rect;
            if (rect) return this.rectsOf({ node, from, to: from + mostCharacters })[0] ?? rect;
        }
        return this.lastRectUpTo(this.leaves.length - 1);
    }

    /** The first place whose box `isPast` accepts, given that it accepts all the later ones. */
    firstPlace(isPast: (rect: DOMRect, holder: Element | null) => boolean): Place {
        const accepts = (node: Node, rect?: DOMRect) => rect !== undefined && isPast(rect, node.parentElement);
        const index = firstIndex(this.leaves.length, (i) => accepts(this.leaves[i].node, this.lastRectUpTo(i)));
        const node = this.leaves[Math.min(index, this.leaves.length - 1)]?.node;
        if (!node) return startOf(this.spine);
        const reaches = (offset: number) => accepts(node, this.rectsOf({ node, from: 0, to: offset + 1 }).at(-1));
        return placeOf(this.spine, node, firstIndex(lengthOf(node) - 1, reaches));
    }

    /** The text as it stands in the nodes, without what interrupts it, and a way back from offsets in it. */
    searchable(): { text: string; piecesAt(from: number, to: number): Piece[] } {
        const leaves = this.leaves.filter(({ aside }) => !aside);
        const starts: number[] = [];
        let text = "";
        for (const { node, separator } of leaves) {
            starts.push((text += separator).length);
            text += isText(node) ? node.data : " ";
        }
        const piecesAt = (from: number, to: number) => {
            const pieces: Piece[] = [];
            for (let i = Math.max(0, firstIndex(starts.length, (k) => starts[k] > from) - 1); starts[i] < to; i++) {
                const leaf = leaves[i];
                const within = (offset: number) => clamp(offset - starts[i], 0, lengthOf(leaf.node));
                pieces.push({ ...leaf, from: within(from), to: within(to) });
            }
            return pieces;
        };
        return { text, piecesAt };
    }

    private gather(element: Element): void {
        const style = getComputedStyle(element);
        const { display } = style;
        if (display === "none" || /^(script|style|title|desc|defs|metadata|rp)$/.test(element.localName)) return;
        const outerAside = this.aside;
        this.aside ??= asideOf(element);
        if (!this.isInCell && isCellOfRow(element)) {
            this.gatherCell(element, style);
        } else {
            // The browser calls a reading beside a word a block.
            const isInline = element.localName === "rt" || /^(inline|ruby|contents)/.test(display);
            const isBlock = element.localName === "br" || !isInline;
            if (isBlock) this.endLine();
            if (isAtom(element)) this.add(element, style);
            else this.gatherChildren(element, style);
            if (isBlock) this.endLine();
        }
        this.aside = outerAside;
    }

    private gatherCell(cell: Element, style: CSSStyleDeclaration): void {
        if (cell.previousElementSibling) this.separator = this.separator.replace(/ /g, "") + "\t";
        this.isInCell = true;
        this.gatherChildren(cell, style);
        this.isInCell = false;
    }

    private endLine(): void {
        if (this.isInCell) this.separator ||= " ";
        else this.separator = "\n";
    }

    private gatherChildren(element: Element, style: CSSStyleDeclaration): void {
        for (let child = element.firstChild; child; child = child.nextSibling) {
            if (isElement(child)) this.gather(child);
            else if (!isText(child)) continue;
            else if (/[^ \t\r\n]/.test(child.data) || showsBlanks(child, style)) this.add(child, style);
            else if (style.display !== "ruby") this.separator ||= " ";
        }
    }

    private add(node: Text | Element, { whiteSpace }: CSSStyleDeclaration): void {
        this.indexes.set(node, this.leaves.length);
        this.leaves.push({ node, separator: this.separator, whiteSpace, aside: this.aside });
        this.separator = "";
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
        if (!previous) return [whole];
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
function isCellOfRow(element: Element): boolean {
    if (!/^t[dh]$/.test(element.localName) || element.parentElement!.childElementCount < 2) return false;
    return !element.querySelector("table") && !element.closest("table")?.matches("[role=presentation], [role=none]");
}

function asideOf(element: Element): Leaf["aside"] {
    if (/^(rt|rtc)$/.test(element.localName)) return "reading";
    const isUpTo = (length: number) => element.textContent!.trim().length <= length;
    const isPageNumber = isOfType(element, "pagebreak") && isUpTo(LONGEST_PAGE_NUMBER);
    return isPageNumber || (isNoteMark(element) && isUpTo(LONGEST_NOTE_MARK)) ? "number" : undefined;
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

function trimmed(pieces: Piece[]): Piece[] {
    const isBlank = ({ node }: Piece, index: number) => isText(node) && /\s/.test(node.data[index]);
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
