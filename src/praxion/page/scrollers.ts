// Boxes that scroll inside a chapter, such as a table that is too wide. No key scrolls them, so they follow
// the reader's place.

import type { Content } from "./Content";
import type { Place } from "./protocol";

/** Kept between what is shown and the edge of its box. */
const CLEARANCE = 8;

/** Those that hold `place`, the innermost first. */
export function scrollersAround(content: Content, place: Place): Element[] {
    const scrollers: Element[] = [];
    for (let box = content.holderOf(place); box?.parentElement; box = box.parentElement) {
        const overflows = box.scrollWidth > box.clientWidth + 1 || box.scrollHeight > box.clientHeight + 1;
        if (overflows && /auto|scroll/.test(getComputedStyle(box).overflow)) scrollers.push(box);
    }
    return scrollers;
}

/** Scrolls `scroller` just enough to show `place`, and all of its table cell where there is room for that. */
export function scrollWithin(scroller: Element, content: Content, place: Place, axis?: "x" | "y"): void {
    const isRoot = scroller === scroller.ownerDocument.scrollingElement;
    const { x, y } = isRoot ? new DOMRect() : scroller.getBoundingClientRect();
    const [left, top] = [x + scroller.clientLeft, y + scroller.clientTop];
    const show = (rect?: DOMRect) => {
        if (!rect) return;
        if (axis !== "y") scroller.scrollLeft += shortfall(rect.left - left, rect.width, scroller.clientWidth);
        if (axis !== "x") scroller.scrollTop += shortfall(rect.top - top, rect.height, scroller.clientHeight);
    };
    const cell = content.holderOf(place)?.closest("td, th");
    if (cell && cell !== scroller && scroller.contains(cell)) show(cell.getBoundingClientRect());
    show(content.rectAt(place, 1));
}

/** How far to scroll for a stretch to lie within `room`. Not at all for one that could not. */
function shortfall(start: number, length: number, room: number): number {
    if (length > room) return 0;
    const clearance = Math.min(CLEARANCE, (room - length) / 2);
    if (start < 0) return start - clearance;
    return start + length > room ? start + length - room + clearance : 0;
}
