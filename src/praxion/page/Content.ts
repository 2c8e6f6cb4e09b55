import { placeOf, type Point, pointAt, startOf } from "./cfi";
import { clamp, firstIndex, isElement, isMath, isText, SVG } from "./dom";
import type { Place, Stretch } from "./protocol";

/** A text node, or something that is read whole: a formula or a picture. */
interface Leaf {
    node: Text | Element;
    /** What parts it from the leaf before when text is put together. Tabs stand between the cells of a row. */
    separator: string;
}

/** A part of a leaf, in characters. An element is one character long. */
export interface Piece extends Leaf {
    from: number;
    to: number;
}

const PICTURES = new Set(["img", "video", "audio", "object", "iframe", "canvas"]);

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

    /** Without white space at either end. A formula that is touched counts whole. */
    piecesBetween(start: Point, end: Point): Piece[] {
        const pieces: Piece[] = [];
        const last = this.indexAt(end);
        for (const leaf of this.leaves.slice(this.indexAt(start), last + 1)) {
            const from = leaf.node === start.node && isText(leaf.node) ? start.offset : 0;
            const piece = { ...leaf, from, to: lengthOf(leaf.node) };
            if (leaf === this.leaves[last]) piece.to = this.reach(leaf, end);
            if (piece.from < piece.to) pieces.push(piece);
        }
        return trimmed(pieces);
    }

    stretchOf(pieces: Piece[]): Stretch {
        const [first, last] = [pieces[0], pieces[pieces.length - 1]];
        return { start: placeOf(this.spine, first.node, first.from), end: placeOf(this.spine, last.node, last.to) };
    }

    /** In the frame's coordinates. */
    rectsOf({ node, from, to }: Omit<Piece, "separator">): DOMRect[] {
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

    /** The text as it stands in the nodes, without the readings beside it, and a way back from offsets in it. */
    searchable(): { text: string; piecesAt(from: number, to: number): Piece[] } {
        const leaves = this.leaves.filter(({ node }) => !node.parentElement?.closest("rt"));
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
        const { display } = getComputedStyle(element);
        if (display === "none" || /^(script|style|title|desc|defs|metadata|rp)$/.test(element.localName)) return;
        if (!this.isInCell && isCellOfRow(element)) return this.gatherCell(element);
        // The browser calls a reading beside a word a block.
        const isInline = element.localName === "rt" || /^(inline|ruby|contents)/.test(display);
        const isBlock = element.localName === "br" || !isInline;
        if (isBlock) this.endLine();
        if (isAtom(element)) this.add(element);
        else for (let child = element.firstChild; child; child = child.nextSibling) this.gatherChild(child);
        if (isBlock) this.endLine();
    }

    private gatherCell(cell: Element): void {
        if (cell.previousElementSibling) this.separator = this.separator.replace(/ /g, "") + "\t";
        this.isInCell = true;
        for (let child = cell.firstChild; child; child = child.nextSibling) this.gatherChild(child);
        this.isInCell = false;
    }

    private endLine(): void {
        if (this.isInCell) this.separator ||= " ";
        else this.separator = "\n";
    }

    private gatherChild(child: Node): void {
        if (isElement(child)) this.gather(child);
        else if (!isText(child)) return;
        else if (/[^ \t\r\n]/.test(child.data)) this.add(child);
        else this.separator ||= child.data.includes("\n") && child.parentElement!.closest("pre") ? "\n" : " ";
    }

    private add(node: Text | Element): void {
        this.indexes.set(node, this.leaves.length);
        this.leaves.push({ node, separator: this.separator });
        this.separator = "";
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
