// Where the keyboard's caret and selection lie in a sheet. The caret itself is the text layer's.

import { placeOf, pointAt } from "./cfi";
import { clamp, isElement, isFolded, isText } from "./dom";
import type { Place, Step, Writing } from "./protocol";
import type { Sheet } from "./Sheet";

const WIDEST_BLANK_EMS = 2;
/** A caret is no farther from a pointer over the text. */
const NEAREST_EMS = 0.75;
/** Less than half a letter's width, in pixels. */
const PROBE_STEP = 2;

/** A box without width, in the frame's coordinates. */
export function caretRect(sheet: Sheet, place: Place): DOMRect | undefined {
    const { node, offset } = pointAt(sheet.document, place);
    if (isText(node) && !isFolded(node)) {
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
    const range = caretUnder(sheet.document, x, y);
    return range ? placeOfPoint(sheet, range.startContainer, range.startOffset) : undefined;
}

/** The web engine takes the blanks around a word with a wider reading for the paragraph's end. */
export function caretUnder(document: Document, x: number, y: number): Range | null {
    const caret = caretBeside(document, x, y);
    const element = hasReadings(document) ? document.elementFromPoint(x, y) : null;
    if (!caret || !element) return caret;
    const em = parseFloat(getComputedStyle(element).fontSize);
    const isNear = (range: Range | Element, atX = x, atY = y) => distanceTo(range, atX, atY) < NEAREST_EMS * em;
    // Elsewhere, as past the end of a short line, the web engine is right, and the nearest text is that of another line.
    if (isNear(caret) || ![...document.getElementsByTagName("ruby")].some((word) => isNear(word))) return caret;
    for (let reach = 0; reach < WIDEST_BLANK_EMS * em; reach += em / 8) {
        for (const [across, down] of [[-reach, 0], [reach, 0], [0, -reach], [0, reach]]) {
            const near = document.caretRangeFromPoint(x + across, y + down);
            if (near && isNear(near, x + across, y + down)) return near;
        }
    }
    return caret;
}

/** In front of a line's floating initial, number or term, the web engine would take the text behind it. */
function caretBeside(document: Document, x: number, y: number): Range | null {
    const caret = document.caretRangeFromPoint(x, y);
    const left = caret?.getBoundingClientRect().left ?? x;
    for (let at = x + PROBE_STEP; at < left; at += PROBE_STEP) {
        const passed = document.caretRangeFromPoint(at, y);
        if (passed && distanceTo(passed, at, y) <= PROBE_STEP) return passed;
    }
    return caret;
}

/**
 * The place in one of `lines` that is meant by a press, or by a drag from `startX`. On a fixed page each may have a
 * place of its own, and beside them the web engine would take the page's start.
 */
export function caretInLines(document: Document, lines: DOMRect[], x: number, y: number, startX?: number): Range | null {
    const line = lineMeant(lines, x, y, startX);
    if (!line) return null;
    const caret = document.caretRangeFromPoint(
        clamp(x, line.left + 0.5, line.right - 0.5),
        clamp(y, line.top + 1, line.bottom - 1),
    );
    return caret && isText(caret.startContainer) ? caret : null;
}

export function lineMeant(lines: DOMRect[], x: number, y: number, startX?: number): DOMRect | undefined {
    const level = lines.filter(({ top, bottom }) => top <= y && y <= bottom);
    // Past the end of a line may lie another column.
    const isPassed = ({ left, right }: DOMRect) => startX !== undefined && (x < startX ? right >= x : left <= x);
    const passed = level.filter(isPassed);
    const distance = ({ left, right, top, bottom }: DOMRect) =>
        Math.hypot(x - clamp(x, left, right), y - clamp(y, top, bottom));
    const choice = [passed, level, lines].find(({ length }) => length > 0) ?? [];
    const [first, ...others] = choice;
    return first && others.reduce((best, other) => (distance(other) < distance(best) ? other : best), first);
}

export function hasReadings(document: Document): boolean {
    return document.getElementsByTagName("ruby").length > 0;
}

function distanceTo(range: Range | Element, x: number, y: number): number {
    const distances = [...range.getClientRects()].map(({ left, right, top, bottom }) =>
        Math.hypot(x - clamp(x, left, right), y - clamp(y, top, bottom)),
    );
    return Math.min(...distances);
}

function placeOfPoint({ spine }: Sheet, node: Node, offset: number): Place | undefined {
    if (isText(node)) return placeOf(spine, node, offset);
    const next = node.childNodes[offset];
    if (next && (isText(next) || isElement(next))) return placeOf(spine, next, 0);
    return isElement(node) ? placeOf(spine, node, Math.min(offset, 1)) : undefined;
}
