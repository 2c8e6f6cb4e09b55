import type { Content, Piece } from "./Content";
import { html, isMath, isText, overlaps, standsForWords, svg, union } from "./dom";
import type { Highlight, Settings } from "./protocol";

interface Drawn {
    highlight: Highlight;
    pieces: Piece[];
    rects: DOMRect[];
    icon?: DOMRect;
}

const ICON_SIZE = 14;
const ICON_GAP = 2;
const CARET_WIDTH = 3;
const NOTE_ICON =
    "M2 .5h10a1.5 1.5 0 0 1 1.5 1.5v7a1.5 1.5 0 0 1-1.5 1.5H6l-3 3v-3H2A1.5 1.5 0 0 1 .5 9V2A1.5 1.5 0 0 1 2 .5z" +
    "M3.5 4h7M3.5 7h5";

const STYLE = `
    :host { all: initial !important; position: absolute !important; left: 0 !important; top: 0 !important; }
    svg, div { position: absolute; left: 0; top: 0; width: 1px; height: 1px; overflow: visible; pointer-events: none; }
    svg { z-index: 2147483647; width: var(--dot); height: var(--dot); }
    .badge { z-index: 2147483647; width: max-content; height: auto; padding: 4px 8px; border-radius: 8px;
             font: 12px Inter, sans-serif; color: white; background: #000c; }`;

/**
 * The engine stretches a picture until it fills whole dots of the screen, and with it all that lies beyond its
 * edge. So each picture is one dot large, and a trace more, since the engine rounds lengths down.
 */
const DOT = 1.005;

/**
 * Highlights, note icons, search terms and the caret, painted on a layer over one document, whose own nodes
 * are never touched. Boxes are kept in the layer's coordinates. Owned by a Sheet.
 */
export class Marks {
    readonly host: HTMLElement;
    /** Moved about to make the document scroll further than its content does. */
    readonly spacer: HTMLElement;
    private readonly tints: SVGElement;
    private readonly icons: SVGElement;
    private readonly caret: SVGElement;
    private readonly badge: HTMLElement;
    private drawn: Drawn[] = [];

    /** `parent` is the document's root, or else a box of the shell that covers its frame. */
    constructor(parent: Element, private readonly content: Content) {
        this.host = html(parent, "div");
        this.host.setAttribute("aria-hidden", "true");
        const root = this.host.attachShadow({ mode: "open" });
        html(root, "style").textContent = STYLE;
        this.tints = svg(root, "svg");
        this.icons = svg(root, "svg");
        this.caret = svg(root, "svg");
        this.spacer = html(root, "div");
        this.badge = html(root, "div", "badge");
        this.badge.hidden = true;
    }

    draw(highlights: Highlight[], terms: Piece[][], settings: Settings, isDark: boolean): void {
        this.host.style.setProperty("--dot", `${DOT / devicePixelRatio}px`);
        // All measuring comes before any painting, so that the document is laid out once.
        const origin = this.origin();
        const measure = (pieces: Piece[]) => this.measure(pieces, origin);
        this.drawn = highlights
            .map((highlight) => ({ highlight, pieces: this.content.piecesOf(highlight) }))
            .map((drawn) => ({ ...drawn, rects: measure(drawn.pieces) }))
            .filter(({ rects }) => rects.length > 0);
        const found = terms.flatMap(measure);

        if (settings.showsNoteIcons)
            for (const drawn of this.drawn) drawn.icon = drawn.highlight.hasNote ? this.iconOf(drawn, origin) : undefined;

        this.tints.replaceChildren();
        this.icons.replaceChildren();
        this.tints.style.mixBlendMode = isDark ? "lighten" : "multiply";
        for (const drawn of this.drawn) {
            const fill = isDark ? drawn.highlight.darkColor : drawn.highlight.lightColor;
            svg(this.tints, "path", { d: outline(drawn.rects), fill, "fill-opacity": 0.8 });
            if (drawn.icon) this.drawIcon(drawn.icon, drawn.highlight);
        }
        const termStyle = { fill: settings.searchMark, "fill-opacity": isDark ? 0.3 : 1, stroke: "#c77700" };
        if (found.length > 0) svg(this.tints, "path", { d: outline(found), ...termStyle });
    }

    /** One for each line. */
    boxesOf(pieces: Piece[], origin = this.origin()): DOMRect[] {
        const rects = pieces
            .flatMap((piece) => this.content.rectsOf(piece))
            .map((rect) => new DOMRect(rect.x - origin.x, rect.y - origin.y, rect.width, rect.height));
        return isVertical(pieces) ? rects.map(turned).reduce(joinedInLines, []).map(turned) : rects.reduce(joinedInLines, []);
    }

    /** In colours that show on any page. `caret` is in the frame's coordinates. */
    drawCaret(caret: DOMRect | undefined, selection: Piece[]): void {
        if (!caret && selection.length === 0) return this.caret.replaceChildren();
        const origin = this.origin();
        const selected = this.measure(selection, origin);
        this.caret.replaceChildren();
        svg(this.caret, "path", { d: outline(selected), fill: "#2a84ff", "fill-opacity": 0.35 });
        if (!caret) return;
        const [width, height] = [caret.width, caret.height].map((length) => Math.max(length, CARET_WIDTH));
        const bar = new DOMRect(Math.round(caret.x - origin.x) - 1, caret.y - origin.y, width, height);
        const halo = { stroke: "white", "stroke-width": 2, "paint-order": "stroke" };
        svg(this.caret, "path", { d: outline([bar]), fill: "#0050d0", ...halo });
    }

    /** The highlight at a point of the frame. Of several, the smallest wins, so that each can be reached. */
    hit(x: number, y: number): { id: number; rect: DOMRect; onNoteIcon: boolean } | undefined {
        const origin = this.origin();
        const point = new DOMRect(x - origin.x, y - origin.y);
        const area = ({ rects }: Drawn) => rects.reduce((sum, rect) => sum + rect.width * rect.height, 0);
        const byIcon = this.drawn.find(({ icon }) => icon && overlaps(icon, point));
        const under = this.drawn.filter(({ rects }) => rects.some((rect) => overlaps(rect, point)));
        const drawn = byIcon ?? under.sort((a, b) => area(a) - area(b))[0];
        if (!drawn) return undefined;
        const rect = union(drawn.rects);
        [rect.x, rect.y] = [rect.x + origin.x, rect.y + origin.y];
        return { id: drawn.highlight.id, rect, onNoteIcon: byIcon !== undefined };
    }

    /** Where each highlight that has a note begins, in the frame's coordinates. */
    notes(): { id: number; rect: DOMRect }[] {
        const origin = this.origin();
        return this.drawn
            .filter(({ highlight }) => highlight.hasNote)
            .map(({ highlight, rects: [{ x, y, width, height }] }) => ({
                id: highlight.id,
                rect: new DOMRect(x + origin.x, y + origin.y, width, height),
            }));
    }

    /** Labels the corner of a picture, or with no picture takes the label away. */
    showBadge(label: string, picture?: DOMRect): void {
        this.badge.hidden = !picture || !label;
        if (!picture) return;
        const origin = this.origin();
        this.badge.textContent = label;
        this.badge.style.transform = `translate(${picture.x - origin.x + 8}px, ${picture.y - origin.y + 8}px)`;
    }

    private measure(pieces: Piece[], origin: DOMRect): DOMRect[] {
        return this.boxesOf(pieces.filter(isTintable), origin);
    }

    /** Past the end of the last line, where it covers no letter. */
    private iconOf({ pieces, rects }: Drawn, origin: DOMRect): DOMRect {
        const last = rects.at(-1)!;
        const middle = new DOMRect(last.x + last.width / 2, last.y + last.height / 2);
        const lines = this.boxesOf(this.content.paragraphAround(pieces.at(-1)!), origin);
        const line = lines.find((each) => overlaps(each, middle)) ?? last;
        const [x, y] = isVertical(pieces)
            ? [middle.x - ICON_SIZE / 2, line.bottom + ICON_GAP]
            : [line.right + ICON_GAP, middle.y - ICON_SIZE / 2];
        return new DOMRect(x, y, ICON_SIZE, ICON_SIZE);
    }

    private drawIcon({ x, y }: DOMRect, { lightColor }: Highlight): void {
        const transform = `translate(${x} ${y})`;
        svg(this.icons, "path", { d: NOTE_ICON, transform, fill: lightColor, stroke: "#333" });
    }

    private origin(): DOMRect {
        return this.host.ownerDocument === document ? new DOMRect() : this.host.getBoundingClientRect();
    }
}

function isVertical(pieces: Piece[]): boolean {
    const holder = pieces[0]?.node.parentElement;
    return holder ? getComputedStyle(holder).writingMode.startsWith("vertical") : false;
}

/** A strong tint would spoil a picture. */
export function isTintable({ node, isGap }: Piece): boolean {
    return isText(node) || isGap || isMath(node) || standsForWords(node);
}

/** Closes the seams and spaces between the parts of one line. A formula or an index is seldom as high as the text. */
function joinedInLines(lines: DOMRect[], rect: DOMRect): DOMRect[] {
    const last = lines.at(-1);
    const middle = ({ y, height }: DOMRect) => y + height / 2;
    const isLevel = last && Math.abs(middle(last) - middle(rect)) < Math.min(last.height, rect.height) / 3;
    if (isLevel && Math.max(rect.left - last.right, last.left - rect.right) < rect.height / 2)
        lines[lines.length - 1] = union([last, rect]);
    else lines.push(rect);
    return lines;
}

/** Swaps the axes. */
function turned({ x, y, width, height }: DOMRect): DOMRect {
    return new DOMRect(y, x, height, width);
}

export function outline(rects: DOMRect[]): string {
    return rects.map(({ x, y, width, height }) => `M${x} ${y}h${width}v${height}h${-width}z`).join("");
}
