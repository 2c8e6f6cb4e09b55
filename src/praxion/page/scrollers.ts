// Boxes that scroll inside a chapter, such as a table that is too wide. No key scrolls them, so they follow
// the reader's place.

import type { Content } from "./Content";
import type { Place } from "./protocol";

/** Kept between what is shown and the edge of its box. */
const CLEARANCE = 8;

/** The innermost first. */
export function scrollersAround(element: Element | null): Element[] {
    const scrollers: Element[] = [];
    for (let box = element; box?.parentElement; box = box.parentElement) {
        const overflows = box.scrollWidth > box.clientWidth + 1 || box.scrollHeight > box.clientHeight + 1;
        if (overflows && /auto|scroll/.test(getComputedStyle(box).overflow)) scrollers.push(box);
    }
    return scrollers;
}

/** Scrolls the boxes around `place` just enough to show it, with its table cell. The document stays where it is. */
export function scrollBoxesTo(content: Content, place: Place): void {
    const holder = content.holderOf(place);
    const scrollers = scrollersAround(holder);
    if (!holder || scrollers.length === 0) return;
    // In columns, what lies below a box's foot is measured as if in a later column; only the web engine can find it.
    const view = holder.ownerDocument.defaultView!;
    const { scrollX, scrollY } = view;
    (holder.closest("td, th") ?? holder).scrollIntoView({ block: "nearest", inline: "nearest" });
    view.scrollTo(scrollX, scrollY);
    for (const scroller of scrollers) {
        const { x, y } = scroller.getBoundingClientRect();
        const rect = content.rectAt(place, 1);
        if (!rect) return;
        scroller.scrollBy(
            shortfall(rect.x - x - scroller.clientLeft, rect.width, scroller.clientWidth),
            shortfall(rect.y - y - scroller.clientTop, rect.height, scroller.clientHeight),
        );
    }
}

/** How far to scroll for a stretch to lie within `room`. Not at all for one that could not. */
export function shortfall(start: number, length: number, room: number): number {
    if (length > room) return 0;
    const clearance = Math.min(CLEARANCE, (room - length) / 2);
    if (start < 0) return start - clearance;
    return start + length > room ? start + length - room + clearance : 0;
}
