import { caretRect } from "./caret";
import { pointAt } from "./cfi";
import { Content } from "./Content";
import { clamp, html, isElement, isFolded, MATHML, WORD_PICTURE } from "./dom";
import { ask } from "./host";
import { Marks } from "./Marks";
import { isTypeset, typeset } from "./maths";
import type { Anchor, Box, Caret, Highlight, Prepared, Settings, Stretch } from "./protocol";
import { SpokenMarks } from "./SpokenMarks";
import { selectionStyle } from "./style";

/** How long a page waits for its pictures and fonts before it is shown without them. */
const LOAD_LIMIT_MS = 5000;

const BASE_STYLE = `
    @namespace epub url(http://www.idpf.org/2007/ops);
    epub|case:not([required-namespace="${MATHML}"]),
    epub|case[required-namespace="${MATHML}"] ~ :is(epub|case, epub|default) { display: none; }
    math[display="block"] { display: block; text-align: center; margin: 0.8em 0; }
    math[data-typeset] { text-indent: 0; white-space: nowrap; }
    math[data-typeset][display="block"] { display: flex; justify-content: center; }
    /* Students mark what they like. Programs keep their own rules, which leave out the numbers of lines. */
    body, body :not(pre *) { user-select: text !important; }
    a[href] { user-select: text; }
    a[href], ${WORD_PICTURE} { -webkit-user-drag: none; }
    ${selectionStyle("#b3d7ff")}`;

/** A recording that is a document of its own would play unasked. */
function pauseFrames(page: Window): void {
    for (let index = 0; index < page.length; index++) {
        try {
            page[index].document.querySelectorAll<HTMLMediaElement>("audio, video").forEach((each) => each.pause());
        } catch {
            // What leads out of the title was blocked, and shows an error that is none of ours.
        }
    }
}

/** One spine item in a frame of its own, where no script can run. Owned by a stage. */
export class Sheet {
    readonly document: Document;
    readonly window: Window;
    readonly content: Content;
    readonly marks: Marks;
    readonly spokenMarks: SpokenMarks;
    private readonly styles: CSSStyleSheet;
    private css?: string;
    private highlights: Highlight[] = [];
    private anchored: { id: number; element: Element }[] = [];
    private terms: Stretch[] = [];
    private searches = 0;

    /** A flowing sheet scrolls, so its marks lie inside it; those of a fixed one lie over its frame. */
    static async load(parent: HTMLElement, spine: number, prepared: Prepared, isFixed: boolean): Promise<Sheet> {
        const frame = document.createElement("iframe");
        frame.sandbox.add("allow-same-origin");
        frame.title = document.title;
        frame.src = prepared.url;
        await new Promise<void>((resolve) => {
            frame.addEventListener("load", () => resolve());
            const poll = () => (isParsed(frame) || !frame.isConnected ? resolve() : setTimeout(poll, 100));
            setTimeout(poll, LOAD_LIMIT_MS);
            parent.append(frame);
        });
        if (!frame.contentDocument) throw new Error(`${prepared.url} did not load`);
        pauseFrames(frame.contentWindow!);
        return new Sheet(frame, spine, isFixed);
    }

    private constructor(
        readonly frame: HTMLIFrameElement,
        readonly spine: number,
        readonly isFixed: boolean,
    ) {
        this.document = frame.contentDocument!;
        this.window = frame.contentWindow!;
        this.styles = new (this.window as typeof window).CSSStyleSheet();
        this.document.adoptedStyleSheets = [this.styles];
        this.setStyle("");
        this.content = new Content(this.document, spine);
        const layerParent = isFixed ? html(frame.parentElement!, "div") : this.document.documentElement;
        this.marks = new Marks(layerParent, this.content);
        this.spokenMarks = new SpokenMarks(this.marks, this.content);
    }

    setStyle(css: string): void {
        if (css !== this.css) this.styles.replaceSync(BASE_STYLE + (this.css = css));
    }

    /** Sets the formulas that `isWanted` picks; false when there were none left to set. */
    async typeset(isWanted: (formula: Element) => boolean = () => true): Promise<boolean> {
        const formulas = this.content.formulas.filter((formula) => !isTypeset(formula) && isWanted(formula));
        if (formulas.length > 0) await typeset(formulas);
        return formulas.length > 0;
    }

    async fetchHighlights(): Promise<void> {
        this.highlights = await ask("highlights", { spine: this.spine });
    }

    setAnchors(anchors: Anchor[]): void {
        this.anchored = anchors
            .filter(({ place }) => place.spine === this.spine)
            .flatMap(({ id, place }) => {
                const node = place.steps.length > 0 ? pointAt(this.document, place).node : this.whole;
                return isElement(node) ? [{ id, element: node }] : [];
            });
    }

    /** The last box of each anchored element that is displayed, in the frame's coordinates. */
    anchorEnds(): { id: number; rect: DOMRect }[] {
        return this.anchored.flatMap(({ id, element }) => {
            // What a fixed page shows is often out of its flow, which then has no height.
            const isPage = this.isFixed && element === this.whole;
            const { offsetWidth, offsetHeight } = this.frame;
            if (isFolded(element)) return [];
            const rects = isPage ? [new DOMRect(0, 0, offsetWidth, offsetHeight)] : element.getClientRects();
            return rects.length > 0 ? [{ id, rect: rects[rects.length - 1] }] : [];
        });
    }

    private get whole(): Element {
        return this.document.body ?? this.document.documentElement;
    }

    async findTerms(isActive: boolean): Promise<void> {
        const search = ++this.searches;
        this.terms = [];
        if (!isActive) return;
        const found = await ask("locateTerms", { spine: this.spine });
        if (search === this.searches) this.terms = found;
    }

    drawMarks(settings: Settings, isDark: boolean): void {
        const terms = this.terms.map((term) => this.content.piecesOf(term));
        this.marks.draw(this.highlights, terms, settings, isDark);
    }

    drawCaret({ place, selection }: Caret): void {
        const rect = place?.spine === this.spine ? caretRect(this, place) : undefined;
        this.marks.drawCaret(rect, selection ? this.content.piecesOf(selection) : []);
    }

    /** From the frame's coordinates to the view's. */
    toView(rect: DOMRect): Box {
        const frame = this.frame.getBoundingClientRect();
        const scale = frame.width / this.frame.offsetWidth;
        const [x, y, width, height] = [rect.x, rect.y, rect.width, rect.height].map((length) => length * scale);
        return { x: frame.x + x, y: frame.y + y, width, height };
    }

    fromView({ x, y }: Box): DOMPoint {
        const { x: left, y: top, width: scale } = this.toView(new DOMRect(0, 0, 1, 1));
        return new DOMPoint((x - left) / scale, (y - top) / scale);
    }

    /** The point in sight that is nearest to one of the frame's coordinates. */
    nearestInSight(x: number, y: number): DOMPoint {
        const { clientWidth, clientHeight } = this.document.documentElement;
        const { x: left, y: top, width: scale } = this.toView(new DOMRect(0, 0, 1, 1));
        const nearest = (at: number, start: number, view: number, length: number) =>
            clamp(at, Math.max(0, -start / scale), Math.min(length, (view - start) / scale) - 1);
        return new DOMPoint(nearest(x, left, innerWidth, clientWidth), nearest(y, top, innerHeight, clientHeight));
    }

    isInSight(rect: DOMRect): boolean {
        const { x, y, width, height } = this.toView(rect);
        return x + width > 0 && x < innerWidth && y + height > 0 && y < innerHeight;
    }
}

function isParsed(frame: HTMLIFrameElement): boolean {
    const loaded = frame.contentDocument;
    return loaded?.URL !== "about:blank" && loaded?.readyState !== "loading";
}
