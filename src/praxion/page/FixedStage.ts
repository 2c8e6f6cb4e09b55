import { startOf } from "./cfi";
import { clamp, firstIndex, html } from "./dom";
import { DragPace } from "./DragPace";
import { ask } from "./host";
import type { Layout, Place, Point, Size, Step, Stretch, Title } from "./protocol";
import { Sheet } from "./Sheet";
import type { Spread } from "./spreads";
import { sidewaysRoom, type Stage, type StageOwner, type Target } from "./Stage";

/** Around and between the pages; as in shell.html and EpubRenderer. */
const PADDING = 16;
const SCROLL_BAR = 12;
const UNDECLARED_SIZE = { width: 768, height: 1024 };
const FIXED_STYLE = `
    :root { overflow: hidden !important; }
    svg:root { width: 100% !important; height: 100% !important; }`;

/** Flowing text on a page of that width, with lines of about seventy letters. */
function flowingStyle(width: number): string {
    return `
        :root { overflow: hidden !important; font-size: ${width / 38}px !important; padding: 3em !important; }
        :root, :root > body {
            width: auto !important; height: auto !important; min-height: 0 !important; margin: 0 !important; }
        :root > body { overflow: visible !important; }
        :where(:root) { font-family: "Noto Serif", serif; line-height: 1.5; overflow-wrap: anywhere; }
        :where(img, video, svg:not(svg *)) { max-width: 100%; }
        :where(pre) { white-space: pre-wrap; }`;
}

interface Slot {
    spine: number;
    element: HTMLElement;
    size?: Size;
    /** The height of flowing text that outgrows its page. */
    length?: number;
    sheet?: Sheet;
    loading?: Promise<void>;
}

/** A point of the view, and what lies there: fractions of a row. */
interface Held {
    point: Point;
    row: HTMLElement;
    across: number;
    down: number;
    /** Where the view was scrolled to, to show it there. */
    left: number;
}

/** A hand that turns the wheel may move the pointer a little. */
function isSameSpot(a: Point, b: Point): boolean {
    return Math.hypot(a.x - b.x, a.y - b.y) < 20;
}

interface Row {
    element: HTMLElement;
    slots: Slot[];
}

/** Fixed pages, scaled: one spread, or all of them in a column with only those near the view loaded. */
export class FixedStage implements Stage {
    readonly element = html(document.body, "div", "stage fixed pending");
    readonly spines: number[];
    place: Place;
    private readonly rows: Row[];
    /** The row that the view's top edge cuts, and where. */
    private anchor = { row: 0, fraction: 0 };
    /** The row that is fitted to the view, and stands in for those whose size is not yet known. */
    private model?: Row;
    private ownTop = 0;
    private laidOutScale?: number;
    /** Until the reader moves on. While a page that is zoomed still fits the view, it slips from the pointer. */
    private held?: Held;
    private readonly dragPace = new DragPace();

    constructor(private readonly owner: StageOwner, private readonly title: Title, spreads: Spread[]) {
        const column = html(this.element, "div", "rows");
        this.rows = spreads.map((spread) => {
            const element = html(column, "div", "row");
            element.dir = title.isRightToLeft ? "rtl" : "ltr";
            element.classList.toggle("flowing", spread.some((spine) => !title.spine[spine].isFixed));
            return { element, slots: spread.map((spine) => ({ spine, element: html(element, "div", "slot") })) };
        });
        this.spines = spreads.flat();
        this.place = startOf(this.spines[0]);
        this.element.tabIndex = -1;
        this.element.addEventListener("scroll", () => this.scrolled());
    }

    get sheets(): Sheet[] {
        return this.rows.flatMap(({ slots }) => slots.flatMap(({ sheet }) => sheet ?? []));
    }

    async reveal(target: Target): Promise<void> {
        const place = target === "end" ? startOf(this.rows[this.rows.length - 1].slots[0].spine) : target;
        const index = this.rowOf(place);
        this.place = place;
        this.anchor = { row: index, fraction: 0 };
        await Promise.all(this.rows[index].slots.map((slot) => this.load(slot)));
        this.model ??= this.rows[index];
        this.layOut();
        if (this.place !== place) return;
        if (target === "end") return this.showEndOf(this.rows[index]);
        this.sheets.find(({ spine }) => spine === place.spine)?.content.unfold(place);
        this.bringIntoSight(place);
    }

    keepInSight(place: Place): void {
        if (!this.spines.includes(place.spine)) return;
        this.place = place;
        this.bringIntoSight(place);
    }

    neighbour(step: Step) {
        const row = this.rows[this.rowOf(this.place) + step];
        return row && (() => this.reveal(startOf(row.slots[0].spine)));
    }

    layOut(): void {
        if (!this.model || !this.element.isConnected) return;
        const { element } = this;
        const across = (element.scrollLeft + element.clientWidth / 2) / element.scrollWidth;
        const scale = this.scale();
        const hold = this.holderFor(scale);
        for (const row of this.rows) this.sizeRow(row, scale);
        const { offsetTop, offsetHeight } = this.rows[this.anchor.row].element;
        const top = offsetTop - PADDING + this.anchor.fraction * offsetHeight;
        if (Math.abs(top - element.scrollTop) >= 1) element.scrollTop = top;
        element.scrollLeft = across * element.scrollWidth - element.clientWidth / 2;
        this.ownTop = element.scrollTop;
        hold?.();
        this.loadNearView();
        this.owner.laidOut(this);
    }

    /** To the page itself, so that "Select All" takes its text. */
    focus(): void {
        const sheet = this.sheets.find(({ spine }) => spine === this.place.spine);
        (sheet?.frame ?? this.element).focus({ preventScroll: true });
    }

    scrollTo(y: number): void {
        this.element.scrollTop = y;
    }

    scrollByDrag(): void {
        const { dragPoint } = this.owner;
        const step = dragPoint ? this.dragPace.stepOutside(dragPoint.y, innerHeight) : 0;
        if (step === 0) return;
        this.element.scrollTop += step;
        this.followReader();
    }

    setScrollHeight(height: number): void {
        const column = this.element.firstElementChild as HTMLElement;
        column.style.marginBottom = `${Math.max(0, height - column.offsetHeight)}px`;
    }

    viewport() {
        const { scrollLeft, scrollTop, scrollHeight, clientHeight } = this.element;
        const column = this.element.firstElementChild as HTMLElement;
        return {
            x: scrollLeft,
            y: scrollTop,
            content: { width: column.offsetWidth, height: column.offsetHeight },
            page: this.modelSize(),
            atStart: scrollTop < 1,
            atEnd: scrollTop + clientHeight > column.offsetHeight - 1,
            canScrollBack: scrollTop >= 1,
            canScrollForward: scrollHeight - clientHeight - scrollTop >= 1,
            ...sidewaysRoom(this.element, false),
        };
    }

    inSight(): Stretch {
        const { slots } = this.rows[this.rowOf(this.place)];
        return { start: startOf(slots[0].spine), end: startOf(slots.at(-1)!.spine + 1) };
    }

    layout(): Layout {
        const height = (this.element.firstElementChild as HTMLElement).offsetHeight;
        const tops = this.rows.map(({ element }, index) => (index === 0 ? 0 : element.offsetTop));
        const slots = this.rows.flatMap((row, index) => row.slots.map((slot) => ({ slot, index })));
        const pages = slots.map(({ index }, page) => ({
            index: page,
            y: tops[index],
            height: (tops[index + 1] ?? height) - tops[index],
            isBottom: index === this.rows.length - 1,
        }));
        const { scrollTop } = this.element;
        const notes = slots.flatMap(({ slot: { sheet } }, page) =>
            sheet ? sheet.marks.notes().map(({ id, rect }) => ({ id, page, y: sheet.toView(rect).y + scrollTop })) : [],
        );
        const anchors = slots.flatMap(({ slot: { sheet } }, page) =>
            (sheet?.anchorEnds() ?? []).map(({ id, rect }) => {
                const box = sheet!.toView(rect);
                return { id, page, y: box.y + box.height + scrollTop };
            }),
        );
        return { height, pages, notes, anchors };
    }

    private sizeOf(slot: Slot): Size {
        return slot.size ?? this.model?.slots[0].size ?? UNDECLARED_SIZE;
    }

    /** A page that stands alone on one side of a spread leaves the other side empty. */
    private emptySide({ slots }: Row): "marginLeft" | "marginRight" | undefined {
        const { side, canFace } = this.title.spine[slots[0].spine];
        if (slots.length > 1 || !canFace || !this.owner.settings.facingPages) return undefined;
        return side === "left" ? "marginRight" : side === "right" ? "marginLeft" : undefined;
    }

    private modelSize(): Size {
        const sizes = this.model!.slots.map((slot) => this.sizeOf(slot));
        const width = sizes.reduce((sum, size) => sum + size.width, 0);
        const height = Math.max(...sizes.map((size) => size.height));
        return { width: this.emptySide(this.model!) ? 2 * width : width, height };
    }

    private scale(): number {
        const { fit, scale } = this.title.isFixed ? this.owner.settings : { fit: "height", scale: 1 };
        if (fit === "none") return scale;
        const { width, height } = this.modelSize();
        const toWidth = (innerWidth - 2 * PADDING - SCROLL_BAR) / width;
        return Math.max(0.01, fit === "width" ? toWidth : Math.min(toWidth, (innerHeight - 2 * PADDING) / height));
    }

    /** To be called once the pages have that scale, if what is at some point of the view is to stay there. */
    private holderFor(scale: number): (() => void) | undefined {
        const { fit, scaledAround: point } = this.owner.settings;
        const before = this.laidOutScale;
        this.laidOutScale = scale;
        if (!point || fit !== "none" || before === undefined || before === scale) return undefined;
        const isHeld = this.held && isSameSpot(this.held.point, point) && this.held.left === this.element.scrollLeft;
        const held = isHeld ? this.held! : this.hold(point);
        return () => {
            const { x, y, width, height } = held.row.getBoundingClientRect();
            this.element.scrollBy(x + held.across * width - point.x, y + held.down * height - point.y);
            this.scrolled(); // as by the reader, before its event comes
            this.held = { ...held, left: this.element.scrollLeft };
        };
    }

    private hold(point: Point): Held {
        const row = this.rows[this.rowAt(this.element.scrollTop + point.y)].element;
        const { x, y, width, height } = row.getBoundingClientRect();
        return { point, row, across: (point.x - x) / width, down: (point.y - y) / height, left: 0 };
    }

    private sizeRow(row: Row, scale: number): void {
        for (const slot of row.slots) {
            // Whole pixels, so that no seam shows between facing pages.
            const { width, height } = this.sizeOf(slot);
            slot.element.style.width = `${Math.floor(width * scale)}px`;
            slot.element.style.height = `${Math.floor((slot.length ?? height) * scale)}px`;
            if (slot.sheet) slot.sheet.frame.parentElement!.style.transform = `scale(${scale})`;
        }
        const side = this.emptySide(row);
        if (side) row.element.style[side] = row.slots[0].element.style.width;
    }

    /** A page that fails is tried again when it is next wanted. */
    private load(slot: Slot): Promise<void> {
        return (slot.loading ??= this.fill(slot).catch((error) => {
            this.unload(slot);
            throw error;
        }));
    }

    private async fill(slot: Slot): Promise<void> {
        const prepared = await ask("prepare", { spine: slot.spine });
        const holder = html(slot.element, "div", "scaled");
        const resize = (size: Size) => {
            slot.size = size;
            holder.style.cssText = `width: ${size.width}px; height: ${size.height}px; transform: scale(0)`;
        };
        const { isFixed } = this.title.spine[slot.spine];
        resize((isFixed ? prepared.size : await this.sizeOfFacingPage(slot)) ?? this.sizeOf(slot));
        const sheet = await Sheet.load(holder, slot.spine, prepared, true);
        const [picture, another] = sheet.document.images ?? [];
        if (isFixed && !prepared.size && picture?.naturalWidth && !another)
            resize({ width: picture.naturalWidth, height: picture.naturalHeight });
        sheet.setStyle(isFixed ? FIXED_STYLE : flowingStyle(slot.size!.width));
        await Promise.all([sheet.typeset(), sheet.document.fonts.ready, this.owner.adopt(sheet)]);
        if (!isFixed) {
            slot.length = Math.max(slot.size!.height, sheet.document.documentElement.offsetHeight);
            holder.style.height = `${slot.length}px`;
        }
        slot.sheet = sheet;
    }

    private async sizeOfFacingPage(slot: Slot): Promise<Size | undefined> {
        const facing = this.rows.find(({ slots }) => slots.includes(slot))!.slots.find((other) => other !== slot);
        return facing && (await ask("prepare", { spine: facing.spine })).size;
    }

    private unload(slot: Slot): void {
        slot.element.replaceChildren();
        slot.sheet = slot.loading = undefined;
    }

    private loadNearView(): void {
        const { scrollTop, clientHeight } = this.element;
        const [first, last] = [this.rowAt(scrollTop - clientHeight), this.rowAt(scrollTop + 2 * clientHeight)];
        this.rows.forEach(({ slots }, index) => {
            for (const slot of slots) {
                if (index >= first && index <= last) {
                    if (!slot.loading) this.load(slot).then(() => this.takeInPage(), console.error);
                } else if (slot.sheet) {
                    this.unload(slot);
                }
            }
        });
    }

    private takeInPage(): void {
        if (!this.element.isConnected) return;
        this.scrolled(); // its event may still be on the way
        this.layOut();
    }

    private rowOf(place: Place): number {
        return this.rows.findIndex(({ slots }) => slots.some(({ spine }) => spine === place.spine));
    }

    private rowAt(y: number): number {
        const next = firstIndex(this.rows.length, (index) => this.rows[index].element.offsetTop > y + PADDING);
        return clamp(next - 1, 0, this.rows.length - 1);
    }

    private bringIntoSight(place: Place): void {
        const sheet = this.sheets.find(({ spine }) => spine === place.spine);
        const rect = place.steps.length > 0 ? sheet?.content.rectAt(place) : undefined;
        if (!sheet || !rect || sheet.isInSight(rect)) return;
        const { x, y } = sheet.toView(rect);
        this.element.scrollBy(x - innerWidth / 3, y - innerHeight / 3);
        this.dropAnchor();
    }

    private showEndOf({ element: { offsetTop, offsetHeight } }: Row): void {
        const end = offsetTop + offsetHeight + PADDING;
        this.element.scrollTop = Math.max(offsetTop - PADDING, end - this.element.clientHeight);
        this.dropAnchor();
    }

    private dropAnchor(): void {
        this.held = undefined;
        this.ownTop = this.element.scrollTop;
        const row = this.rowAt(this.ownTop);
        const { offsetTop, offsetHeight } = this.rows[row].element;
        this.anchor = { row, fraction: (this.ownTop + PADDING - offsetTop) / offsetHeight };
    }

    private scrolled(): void {
        if (!this.model) return;
        const { element, ownTop, owner } = this;
        const byReader = Math.abs(element.scrollTop - ownTop) >= 1;
        if (byReader) {
            if (owner.dragPoint)
                element.scrollTop = this.dragPace.limit(ownTop, element.scrollTop, owner.dragPoint.y, innerHeight);
            this.followReader();
        } else {
            owner.moved(this, false);
        }
    }

    private followReader(): void {
        this.dropAnchor();
        const row = this.rowAt(this.ownTop + innerHeight / 3);
        if (row !== this.rowOf(this.place)) this.place = startOf(this.rows[row].slots[0].spine);
        this.loadNearView();
        this.owner.moved(this, true);
    }
}
