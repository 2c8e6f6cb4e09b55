import { startOf } from "./cfi";
import {
    ALONE_STYLE, fitStyle, fitTables, FloatingPictures, isCramped, releaseTables, WidthRules,
} from "./columns";
import { dissolveContainers } from "./containers";
import type { IsPast } from "./Content";
import { clamp, html } from "./dom";
import { DragPace } from "./DragPace";
import { ask } from "./host";
import { Marginalia, MARGINALIA_STYLE } from "./marginalia";
import type { Layout, Place, Size, Step, Stretch, Title } from "./protocol";
import { scrollBoxesTo, scrollersAround, shortfall } from "./scrollers";
import { Sheet } from "./Sheet";
import { sidewaysRoom, type Stage, type StageOwner, type Target } from "./Stage";
import {
    columnSize, completeFixedWidthFonts, flowStyle, hasRoomBeside, letBoxesGrow, letBoxesShrink, makeTextScalable,
    measurePictures, mostColumns, type OwnStyle, untieHeadings,
} from "./style";

/** In scrolled text, the reader's place is what stands this far into the view. */
const READING_LINE = 48;
/** Formulas are set this many views behind and ahead, once scrolling has paused. */
const TYPESET_REACH = 2;
const TYPESET_PAUSE_MS = 60;

/**
 * One reflowable chapter, scrolled or in columns. Positions are distances along the flow from the
 * chapter's start, whichever way that runs: down, or to either side for columns and vertical writing.
 */
export class FlowStage implements Stage {
    readonly element = html(document.body, "div", "stage pending");
    readonly sheets: Sheet[] = [];
    readonly spines: number[];
    /** The place, and how far into the view it stands. Only the reader's own moves change it. */
    private anchor: { place: Place; distance: number };
    private own!: OwnStyle;
    private widthRules!: WidthRules;
    private floatingPictures!: FloatingPictures;
    private marginalia!: Marginalia;
    /** The settings and the size of the view that the chapter was last styled for. */
    private styledFor = "";
    private column: Size = { width: 0, height: 0 };
    private loading?: Promise<void>;
    private length = 0;
    private leastScrollHeight = 0;
    /** Scroll events come late and unlabelled: one that finds this position is our own. */
    private ownPosition = 0;
    private readonly dragPace = new DragPace();
    private typesetTimer = 0;
    private restoreContainers?: () => void;

    constructor(private readonly owner: StageOwner, private readonly title: Title, private readonly spine: number) {
        this.spines = [spine];
        this.anchor = { place: startOf(spine), distance: READING_LINE };
    }

    get place(): Place {
        return this.anchor.place;
    }

    async reveal(target: Target): Promise<void> {
        await (this.loading ??= this.load());
        this.moveTo(target);
        if (await this.typesetWithin(0.1)) this.moveTo(target);
        this.typesetSoon();
    }

    keepInSight(place: Place): void {
        if (place.spine !== this.spine) return;
        scrollBoxesTo(this.sheet.content, place);
        const rect = this.sheet.content.rectAt(place);
        if (!rect) return;
        const [from, to] = this.span(rect);
        const room = this.viewLength - READING_LINE;
        // What a scroll has come to may be tall and begin higher up. To scroll back to that would undo a Page Down.
        const isAnchor = Math.abs(from - this.anchor.distance) < 1;
        const distance = isAnchor ? from : from < READING_LINE ? READING_LINE : to > room ? this.viewLength / 3 : from;
        this.anchor = { place, distance };
        this.returnToAnchor();
        this.scrollAcrossTo(place);
        this.owner.moved(this, false);
        this.typesetSoon();
    }

    neighbour(step: Step) {
        const position = this.position + step * this.viewLength;
        if (!this.isPaginated || position < -1 || position > this.length - 1) return undefined;
        return async () => {
            this.setPosition(position);
            this.dropAnchor();
            await this.typesetWithin(0);
            this.typesetSoon();
        };
    }

    layOut(): void {
        if (!this.sheet || !this.element.isConnected) return;
        const unheard = this.unheardScroll();
        measurePictures(this.sheet.document);
        this.applyStyle();
        this.suitContainersToColumns();
        this.measure();
        this.returnToAnchor(unheard);
        this.owner.laidOut(this);
        if (unheard === 0) this.typesetSoon();
        else this.followReader();
    }

    focus(): void {
        this.sheet.frame.focus();
    }

    scrollTo(y: number): void {
        if (!this.isPaginated && !this.isSideways) this.scroller.scrollTop = y;
    }

    scrollByDrag(): void {
        const { dragPoint } = this.owner;
        if (this.isPaginated || !dragPoint) return;
        const [distance] = this.span(new DOMRect(dragPoint.x, dragPoint.y));
        const step = this.dragPace.stepOutside(distance, this.viewLength);
        if (step === 0) return;
        this.setPosition(this.position + step);
        this.followReader();
    }

    setScrollHeight(height: number): void {
        this.leastScrollHeight = height;
        this.placeSpacer();
    }

    viewport() {
        const { scroller, position, viewLength, length, isPaginated } = this;
        const room = sidewaysRoom(scroller, this.startsRight);
        const range = this.isSideways
            ? scroller.scrollWidth - scroller.clientWidth
            : scroller.scrollHeight - scroller.clientHeight;
        return {
            x: scroller.scrollLeft,
            y: scroller.scrollTop,
            content: this.isSideways ? { width: length, height: innerHeight } : { width: innerWidth, height: length },
            page: { width: 0, height: 0 },
            atStart: position < 1,
            atEnd: position + viewLength > length - 1,
            canScrollBack: !isPaginated && position >= 1,
            canScrollForward: !isPaginated && range - position >= 1,
            canScrollLeft: !isPaginated && room.canScrollLeft,
            canScrollRight: !isPaginated && room.canScrollRight,
        };
    }

    inSight(): Stretch {
        const { content } = this.sheet;
        const { atStart, atEnd } = this.viewport();
        const isPastTop: IsPast = (rect, holder) => this.spanInFlow(rect, holder)[1] > 1;
        const isPastEnd: IsPast = (rect, holder) => this.spanInFlow(rect, holder)[0] > this.viewLength - 1;
        return {
            start: atStart ? startOf(this.spine) : content.edgeBefore(isPastTop),
            end: atEnd ? startOf(this.spine + 1) : content.edgeBefore(isPastEnd),
        };
    }

    layout(): Layout {
        const scrollsDown = !this.isPaginated && !this.isSideways;
        const height = scrollsDown ? this.length : innerHeight;
        const pointsAt = (edge: "top" | "bottom", boxes: { id: number; rect: DOMRect }[]) =>
            boxes
                .filter(({ rect }) => scrollsDown || this.sheet.isInSight(rect))
                .map(({ id, rect }) => ({ id, y: rect[edge] + (scrollsDown ? this.position : 0), page: 0 }));
        const notes = pointsAt("top", this.sheet.marks.notes());
        const anchors = pointsAt("bottom", this.sheet.anchorEnds());
        return { height, pages: [{ index: 0, y: 0, height, isBottom: true }], notes, anchors };
    }

    private get sheet(): Sheet {
        return this.sheets[0];
    }

    private get scroller(): Element {
        return this.sheet.document.scrollingElement ?? this.sheet.document.documentElement;
    }

    private get isPaginated(): boolean {
        return this.owner.settings.isPaginated;
    }

    private get isSideways(): boolean {
        return this.own.writingMode.startsWith("vertical") !== this.isPaginated;
    }

    private get startsRight(): boolean {
        const { writingMode } = this.own;
        return writingMode.startsWith("vertical") ? writingMode.endsWith("rl") : this.direction === "rtl";
    }

    /** Pages turn as the title says, also in a chapter whose text runs the other way. */
    private get direction(): string {
        return this.isPaginated && this.isSideways && this.title.isRightToLeft ? "rtl" : this.own.direction;
    }

    private get viewLength(): number {
        return this.isSideways ? innerWidth : innerHeight;
    }

    private get position(): number {
        return this.isSideways ? Math.abs(this.scroller.scrollLeft) : this.scroller.scrollTop;
    }

    /** How far into the view a box begins and ends. */
    private span(rect: DOMRect): [number, number] {
        if (!this.isSideways) return [rect.top, rect.bottom];
        return this.startsRight ? [innerWidth - rect.right, innerWidth - rect.left] : [rect.left, rect.right];
    }

    /** What a box has scrolled out of sight only seems to lie on another spread than the box. */
    private spanInFlow(rect: DOMRect, holder: Element | null): [number, number] {
        const boxes = this.isPaginated ? scrollersAround(holder).at(-1)?.getClientRects() : undefined;
        return this.span(boxes?.length === 1 ? boxes[0] : rect);
    }

    private setPosition(position: number): void {
        // Even a scroll by nothing would cut short the one that the reader has under way.
        if (Math.abs(position - this.position) >= 1 || this.isPaginated) {
            if (this.isSideways) this.scroller.scrollTo(this.startsRight ? -position : position, 0);
            else this.scroller.scrollTo(0, position);
        }
        this.ownPosition = this.position;
    }

    private async load(): Promise<void> {
        const sheet = await Sheet.load(this.element, this.spine, await ask("prepare", { spine: this.spine }), false);
        const { document, window } = sheet;
        const { writingMode, direction } = getComputedStyle(document.body ?? document.documentElement);
        this.marginalia = new Marginalia(document);
        const { overhang } = this.marginalia;
        this.own = { writingMode, direction, overhang, rootSize: makeTextScalable(document) };
        letBoxesShrink(document);
        letBoxesGrow(document);
        completeFixedWidthFonts(document);
        untieHeadings(document);
        this.widthRules = new WidthRules(document);
        this.floatingPictures = new FloatingPictures(document);
        await this.owner.adopt(sheet);
        this.sheets.push(sheet);

        window.addEventListener("scroll", () => this.scrolled());
        for (const type of ["load", "toggle"]) document.addEventListener(type, () => this.layOut(), true);
        document.fonts.addEventListener("loadingdone", () => this.layOut());
        if (writingMode.startsWith("vertical")) this.scrollSidewaysOnInput();
        this.layOut();
        await document.fonts.ready;
    }

    /** Vertical writing scrolls sideways, which a wheel and the page keys would not do by themselves. */
    private scrollSidewaysOnInput(): void {
        const advance = (distance: number) => this.scroller.scrollBy(this.startsRight ? -distance : distance, 0);
        this.sheet.window.addEventListener("wheel", ({ deltaY }) => advance(deltaY), { passive: true });
        this.sheet.window.addEventListener("keydown", ({ key, shiftKey }) => {
            const page = 0.9 * innerWidth;
            const space = shiftKey ? -page : page;
            advance({ ArrowDown: 40, ArrowUp: -40, PageDown: page, PageUp: -page, " ": space }[key] ?? 0);
        });
    }

    private applyStyle(): void {
        const { document } = this.sheet;
        const view = { width: innerWidth, height: innerHeight };
        const wanted = JSON.stringify([this.owner.settings, view]);
        if (wanted !== this.styledFor) {
            this.styledFor = wanted;
            releaseTables(document);
            this.floatingPictures.release();
            const columns = mostColumns(this.owner.settings, this.own, view);
            this.styleInColumns(columns);
            if (columns > 1 && isCramped(document)) this.styleInColumns(1);
        }
        const isVertical = this.own.writingMode.startsWith("vertical");
        fitTables(document, this.column, isVertical);
        if (!isVertical) this.floatingPictures.fit(this.column.width);
    }

    private styleInColumns(columns: number): void {
        const { own, direction } = this;
        const { settings } = this.owner;
        const view = { width: innerWidth, height: innerHeight };
        this.column = columnSize(settings, own, view, columns);
        const secondSide = direction === "rtl" ? "left" : "right";
        const skipsFirstColumn = columns > 1 && this.title.spine[this.spine].side === secondSide;
        this.widthRules.narrowTo(columns > 1 ? this.column.width / view.width : 1);
        const style = flowStyle(settings, own, view, { columns, direction, skipsFirstColumn });
        this.marginalia.takeIn(!hasRoomBeside(settings, own, view, columns));
        this.sheet.setStyle(style + ALONE_STYLE + MARGINALIA_STYLE + fitStyle(this.isPaginated, this.column.height));
    }

    private suitContainersToColumns(): void {
        if (this.isPaginated) {
            this.restoreContainers ??= dissolveContainers(this.sheet.document);
        } else {
            this.restoreContainers?.();
            this.restoreContainers = undefined;
        }
    }

    private measure(): void {
        const { scroller, viewLength } = this;
        this.sheet.marks.spacer.hidden = this.isPaginated;
        if (this.isPaginated) {
            const extent = this.isSideways ? scroller.scrollWidth : scroller.scrollHeight;
            this.length = Math.max(1, Math.ceil((extent - 1) / viewLength)) * viewLength;
        } else {
            const [from, to] = this.span(this.sheet.document.documentElement.getBoundingClientRect());
            this.length = Math.ceil(to - from);
        }
        this.placeSpacer();
    }

    /** Lets the last spread, or the end of scrolled text, come fully into view. */
    private placeSpacer(): void {
        const { viewLength, length } = this;
        const overscroll = !this.isPaginated && length > viewLength ? this.owner.settings.overscroll * viewLength : 0;
        const end = Math.max(length + overscroll, this.isPaginated || this.isSideways ? 0 : this.leastScrollHeight);
        const { spacer } = this.sheet.marks;
        spacer.hidden = false;
        spacer.style.top = `${this.isSideways ? 0 : end - 1}px`;
        spacer.style.left = `${!this.isSideways ? 0 : this.startsRight ? innerWidth - end : end - 1}px`;
    }

    private moveTo(target: Target): void {
        if (target === "end") {
            this.setPosition(this.length - this.viewLength);
            this.dropAnchor();
        } else {
            if (this.sheet.content.unfold(target)) this.measure();
            scrollBoxesTo(this.sheet.content, target);
            this.anchor = { place: target, distance: READING_LINE };
            this.returnToAnchor();
            if (target.steps.length > 0) this.scrollAcrossTo(target);
        }
    }

    /** Scrolled text may hold something that is wider than the view. */
    private scrollAcrossTo(place: Place): void {
        const { scroller } = this;
        const rect = this.isPaginated ? undefined : this.sheet.content.rectAt(place);
        if (rect && this.isSideways) scroller.scrollTop += shortfall(rect.y, rect.height, scroller.clientHeight);
        else if (rect) scroller.scrollLeft += shortfall(rect.x, rect.width, scroller.clientWidth);
    }

    private returnToAnchor(scrolledSince = 0): void {
        const { place, distance } = this.anchor;
        const { content } = this.sheet;
        const rect = place.steps.length > 0 ? content.rectAt(place) : undefined;
        if (!rect) return this.setPosition(scrolledSince);
        const start = this.position + this.spanInFlow(rect, content.holderOf(place))[0];
        if (this.isPaginated) this.setPosition(this.spreadAt(start + 1));
        else this.setPosition(start - Math.min(distance, this.viewLength - READING_LINE) + scrolledSince);
    }

    /** How far the reader has just scrolled, while the event is still on its way. */
    private unheardScroll(): number {
        const wasPaginated = this.restoreContainers !== undefined;
        if (this.isPaginated || wasPaginated) return 0;
        const change = this.position - this.ownPosition;
        // At the end of the text, a view that grows scrolls back by itself.
        const isOurs = change < 0 && !this.viewport().canScrollForward;
        return Math.abs(change) < 1 || isOurs ? 0 : change;
    }

    private spreadAt(position: number): number {
        return clamp(Math.floor(position / this.viewLength) * this.viewLength, 0, this.length - this.viewLength);
    }

    private dropAnchor(): void {
        const { content } = this.sheet;
        const line = this.isPaginated ? 0 : READING_LINE;
        const isPastLine = (rect: DOMRect, holder: Element | null) => this.spanInFlow(rect, holder)[1] > line + 1;
        const place = this.position < 1 ? startOf(this.spine) : content.firstPlace(isPastLine);
        const rect = content.rectAt(place);
        this.anchor = { place, distance: rect && !this.isPaginated ? this.span(rect)[0] : READING_LINE };
    }

    private scrolled(): void {
        const change = this.position - this.ownPosition;
        if (Math.abs(change) < 1) return this.owner.moved(this, false);
        if (this.isPaginated) {
            // Focus or a screen reader has pulled something into view; a dragged selection stays on its spread.
            const isDragging = this.sheet.document.documentElement.matches(":active");
            const onward = change > 0 ? this.viewLength - 1 : 0;
            this.setPosition(isDragging ? this.ownPosition : this.spreadAt(this.position + onward));
            if (isDragging) return;
        } else if (this.owner.dragPoint) {
            const { x, y } = this.owner.dragPoint;
            const [distance] = this.span(new DOMRect(x, y));
            this.setPosition(this.dragPace.limit(this.ownPosition, this.position, distance, this.viewLength));
        }
        this.followReader();
    }

    private followReader(): void {
        this.ownPosition = this.position;
        this.dropAnchor();
        this.owner.moved(this, true);
        this.typesetSoon();
    }

    private async typesetWithin(views: number): Promise<boolean> {
        const reach = views * this.viewLength;
        const isNear = (formula: Element) => {
            const [from, to] = this.span(formula.getBoundingClientRect());
            return to >= -reach && from <= this.viewLength + reach;
        };
        if (!(await this.sheet.typeset(isNear))) return false;
        this.layOut();
        return true;
    }

    private typesetSoon(): void {
        clearTimeout(this.typesetTimer);
        this.typesetTimer = setTimeout(async () => {
            if (this.element.isConnected && !(await this.typesetWithin(0))) await this.typesetWithin(TYPESET_REACH);
        }, TYPESET_PAUSE_MS);
    }
}
