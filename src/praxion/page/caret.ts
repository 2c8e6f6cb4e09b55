// Where the keyboard's caret and selection lie in a sheet. The caret itself is the text layer's.

import { placeOf, pointAt } from "./cfi";
import { isElement, isText } from "./dom";
import type { Place, Step, Writing } from "./protocol";
import type { Sheet } from "./Sheet";

/** A box without width, in the frame's coordinates. */
export function caretRect(sheet: Sheet, place: Place): DOMRect | undefined {
    const { node, offset } = pointAt(sheet.document, place);
    if (isText(node)) {
        const range = sheet.document.createRange();
        range.setStart(node, offset);
        const rect = [...range.getClientRects()].at(-1);
        if (rect) return rect;
    }
    const next = sheet.content.rectAt(place);
    return next && new DOMRect(next.x, next.y, 0, next.height);
}

/** The place on the next line as it is laid out, or at this line's edge. Only a selection can find that. */
export function stepByLine(sheet: Sheet, place: Place, step: Step, toEdge: boolean): Place | undefined {
    const selection = sheet.document.getSelection() as (Selection & { modify(...how: string[]): void }) | null;
    if (!selection) return undefined;
    const from = pointAt(sheet.document, place);
    selection.collapse(from.node, from.offset);
    selection.modify("move", step > 0 ? "forward" : "backward", toEdge ? "lineboundary" : "line");
    const { focusNode, focusOffset } = selection;
    selection.removeAllRanges();
    return focusNode ? placeOfPoint(sheet, focusNode, focusOffset) : undefined;
}

export function writingAt(sheet: Sheet, place: Place): Writing {
    const { node } = pointAt(sheet.document, place);
    const block = isElement(node) ? node : node.parentElement!;
    const { direction, writingMode } = sheet.window.getComputedStyle(block);
    if (writingMode.startsWith("vertical")) return "downward";
    return direction === "rtl" ? "leftward" : "rightward";
}

/** The place in the text that is nearest to a point of the frame. */
export function placeUnder(sheet: Sheet, x: number, y: number): Place | undefined {
    const range = sheet.document.caretRangeFromPoint(x, y);
    return range ? placeOfPoint(sheet, range.startContainer, range.startOffset) : undefined;
}

function placeOfPoint({ spine }: Sheet, node: Node, offset: number): Place | undefined {
    if (isText(node)) return placeOf(spine, node, offset);
    const next = node.childNodes[offset];
    if (next && (isText(next) || isElement(next))) return placeOf(spine, next, 0);
    return isElement(node) ? placeOf(spine, node, Math.min(offset, 1)) : undefined;
}
