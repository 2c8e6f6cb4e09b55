// The pointer, the selection and the Tab key within a sheet. Wheel and page keys are ReaderInput's.

import { caretInLines, caretUnder, hasReadings, lineMeant, placeUnder } from "./caret";
import { placeOf } from "./cfi";
import type { Piece } from "./Content";
import { clamp, hrefOf, isFolded, isText, overlaps, pictureAround, union, WORD_PICTURE } from "./dom";
import { report } from "./host";
import { textOf } from "./plainText";
import type { Box, Selected, Settings } from "./protocol";
import type { Sheet } from "./Sheet";

/** A selection made by keyboard or screen reader is reported once it has stood still this long, and until then
 *  there is none: nobody is to act on the one before. */
const SELECTION_PAUSE_MS = 250;
const DOUBLE_CLICK = 2;
const TRIPLE_CLICK = 3;
/** A hand that clicks may move the pointer this far. */
const CLICK_SLACK = 5;
const FOCUSABLE = "a[href], summary, audio[controls], video[controls], input, select, textarea, button";

/** How often a selection goes on by itself that is held outside the view. */
const HELD_DRAG_MS = 16;

/** The latest press of the main mouse button. */
let press: MouseEvent | undefined;
/** Where the selection begins that is dragged from there, once the pointer moves: the page may scroll from then on. */
let pressedPlace: Range | null | undefined;
/** Of the fixed page where that was, once the pointer moves. */
let pressedLines: DOMRect[] | undefined;

type Position = Pick<DOMPoint, "x" | "y">;

interface InputOwner {
    readonly settings: Settings;
    readonly sheets: Sheet[];
    dragPoint?: Box;
    /** Where the latest selection or click was, for as long as Shift may go on from there. */
    selectedSpine?: number;
    scrollByDrag(): void;
}

export function watchInput(sheet: Sheet, owner: InputOwner): void {
    const { window } = sheet;
    watchSelection(sheet, owner);
    window.addEventListener("click", (event) => clicked(sheet, event));
    window.addEventListener("mousemove", (event) => hovered(sheet, event, owner.settings));
    window.addEventListener("mouseout", (event) => event.relatedTarget ?? sheet.marks.showBadge(""));
    window.addEventListener("keydown", (event) => stepFocus(event, owner.sheets));
    // Text and pictures leave the page only through the view, which knows the copy limit.
    for (const type of ["auxclick", "copy", "cut", "dragstart", "submit"])
        window.addEventListener(type, (event) => event.preventDefault());
    window.addEventListener("copy", () => report({ type: "copied", text: textOf(selectedPieces(sheet)) }));
}

/** Tab visits the links in sight and then leaves the view, so that a chapter is never a trap. */
export function stepFocus(event: KeyboardEvent, sheets: Sheet[]): void {
    if (event.key !== "Tab" || event.ctrlKey || event.altKey) return;
    event.preventDefault();
    const step = event.shiftKey ? -1 : 1;
    const stops = sheets.flatMap((sheet) =>
        [...sheet.document.querySelectorAll<HTMLElement>(`:is(${FOCUSABLE}):not(:disabled)`)].filter(
            (stop) => !isFolded(stop) && [...stop.getClientRects()].some((rect) => sheet.isInSight(rect)),
        ),
    );
    const current = stops.indexOf(event.target as HTMLElement);
    const next = stops[current + step];
    next?.focus({ preventScroll: true });
    if (next && next.ownerDocument.activeElement === next) return;
    stops[current]?.blur();
    report({ type: "focusLeft", step });
}

export function clearSelection(sheet: Sheet): void {
    sheet.document.getSelection()?.removeAllRanges();
}

function watchSelection(sheet: Sheet, owner: InputOwner): void {
    let isPressed = false;
    let reported = "";
    let reportedRange: Range | undefined;
    let timer = 0;
    const announce = (byPointer: boolean) => {
        if (!sheet.frame.isConnected) return; // what is selected by now is in another chapter
        const selected = selectionIn(sheet, byPointer);
        const key = selected ? JSON.stringify([selected.start, selected.end]) : "";
        if (key !== reported) report({ type: "selection", selected });
        reported = key;
        reportedRange = selected && sheet.document.getSelection()!.getRangeAt(0).cloneRange();
    };
    const withdraw = () => {
        if (!reported || isSameRange(reportedRange!, sheet.document.getSelection()!.getRangeAt(0))) return;
        report({ type: "selection" });
        reported = "";
    };
    let heldDrag = 0;
    // The web engine scrolls on only for some that are held there.
    const dragTo = (event: MouseEvent) => {
        clearTimeout(heldDrag);
        if (!isPressed || !sheet.frame.isConnected) return;
        const { x, y } = sheet.fromView(owner.dragPoint!);
        helpSelecting(sheet, event, sheet.nearestInSight(x, y));
        if (sheet.isInSight(new DOMRect(x, y))) return;
        owner.scrollByDrag();
        heldDrag = setTimeout(() => dragTo(event), HELD_DRAG_MS);
    };
    sheet.window.addEventListener("mousedown", (event) => {
        const { button, detail, shiftKey } = event;
        isPressed = button === 0;
        if (isPressed) [press, pressedPlace, pressedLines] = [event, undefined, undefined];
        // The web engine would start to drag selected words, instead of selecting from there.
        if (isPressed && detail === 1 && !shiftKey) {
            clearSelection(sheet);
            announce(false);
        }
        if (isPressed && shiftKey) beginAtEdge(sheet, owner.selectedSpine);
        owner.sheets.filter((other) => other !== sheet).forEach(clearSelection);
    });
    sheet.window.addEventListener("mousemove", (event) => {
        const { buttons, clientX, clientY } = event;
        owner.dragPoint = buttons & 1 ? sheet.toView(new DOMRect(clientX, clientY)) : undefined;
        if (isPressed && buttons & 1 && press!.detail === 1 && isDrag(event)) dragTo(event);
    });
    sheet.window.addEventListener("mouseup", (event) => {
        const { detail, shiftKey } = event;
        // Outside the view, the web engine follows too late for a quick hand.
        if (isPressed && press!.detail === 1 && isDrag(event))
            helpSelecting(sheet, event, sheet.nearestInSight(event.clientX, event.clientY));
        // What a shaking hand has selected would keep a click from following the link.
        if (isPressed && detail === 1 && !shiftKey && linkAt(event) && !isDrag(event)) clearSelection(sheet);
        isPressed = false;
        owner.dragPoint = undefined;
        if (detail === DOUBLE_CLICK && !shiftKey && !isDrag(event)) selectWord(sheet, event);
        if (detail === TRIPLE_CLICK) endWithParagraph(sheet);
        // A click inside a selection removes it only after this event. The next click may have begun by then.
        setTimeout(() => isPressed || announce(true));
    });
    watchTouch(sheet, (isHeld) => {
        isPressed = isHeld;
        if (isHeld) owner.sheets.filter((other) => other !== sheet).forEach(clearSelection);
        else setTimeout(() => announce(true));
    });
    sheet.document.addEventListener("selectionchange", () => {
        if (sheet.document.getSelection()?.rangeCount) owner.selectedSpine = sheet.spine;
        showSelectedFormulas(sheet);
        clearTimeout(timer);
        if (sheet.document.getSelection()?.isCollapsed) return announce(false);
        if (isPressed) return;
        withdraw();
        timer = setTimeout(() => isPressed || announce(false), SELECTION_PAUSE_MS);
    });
}

/** No selection goes from one chapter into another. What is meant of this one begins at the edge between them. */
function beginAtEdge({ spine, document }: Sheet, selectedSpine = spine): void {
    if (selectedSpine === spine) return;
    const selection = document.getSelection()!;
    selection.selectAllChildren(document.body ?? document.documentElement);
    if (selectedSpine < spine) selection.collapseToStart();
    else selection.collapseToEnd();
}

/** A finger that rests on a word selects from there. The web engine does so only outside frames. */
function watchTouch(sheet: Sheet, hold: (isHeld: boolean) => void): void {
    const { window, document } = sheet;
    let isSelecting = false;
    const setSelecting = (selecting: boolean) => {
        if (selecting === isSelecting) return;
        isSelecting = selecting;
        hold(selecting);
    };
    window.addEventListener("contextmenu", (event) => {
        if ((event as PointerEvent).pointerType !== "touch") return;
        setSelecting(true);
        selectWord(sheet, event);
    });
    const follow = (event: TouchEvent) => {
        if (!isSelecting) return;
        event.preventDefault(); // or the page would scroll as well
        const { clientX, clientY } = event.touches[0]!;
        const end = caretUnder(document, clientX, clientY);
        if (end) document.getSelection()!.extend(end.startContainer, end.startOffset);
    };
    window.addEventListener("touchmove", follow, { passive: false });
    for (const type of ["touchend", "touchcancel"]) window.addEventListener(type, () => setSelecting(false));
}

function linkAt({ target }: MouseEvent): Element | null {
    return (target as Element).closest?.("a, area") ?? null;
}

/** Whether the pointer has moved too far for a click since the button went down. */
function isDrag({ clientX, clientY }: MouseEvent): boolean {
    return press !== undefined && Math.hypot(clientX - press.clientX, clientY - press.clientY) > CLICK_SLACK;
}

/**
 * Does what the web engine gets wrong: drags from a formula, its picture or a link's edge, beside tables, readings and
 * what floats, and on fixed pages. `point` is where the selection is to end.
 */
function helpSelecting(sheet: Sheet, event: MouseEvent, point: Position): void {
    const { document } = sheet;
    const selection = document.getSelection()!;
    const placeAt = ({ x, y }: Position) => caretUnder(document, x, y);
    const pressed = press!.target as Element;
    const formula = pressed.closest?.("math[data-typeset]");
    if (formula?.contains(event.target as Node)) {
        selection.setBaseAndExtent(formula, 0, formula, formula.childNodes.length);
    } else if (formula && selection.focusNode) {
        // From here it takes in the formula whichever way it goes.
        selection.setBaseAndExtent(formula.lastChild!, 0, selection.focusNode, selection.focusOffset);
    } else if (linkAt(press!) || pressed.matches?.(WORD_PICTURE)) {
        const [start, end] = [press!, point].map(placeAt);
        if (selection.rangeCount === 0 && start) selection.addRange(start);
        if (selection.rangeCount > 0 && end) selection.extend(end.startContainer, end.startOffset);
    } else if (hasReadings(document) || !sheet.isFixed) {
        pressedPlace ??= placeExtended(selection) ?? placeAt(press!);
        const end = placeBesideRow(event.target as Element, point) ?? placeAt(point);
        if (!pressedPlace || !end) return;
        selectBetween(selection, pressedPlace.cloneRange(), end);
        event.preventDefault();
    } else {
        pressedLines ??= sheet.content.lines();
        pressedPlace ??=
            placeExtended(selection) ?? caretInLines(document, pressedLines, press!.clientX, press!.clientY);
        const end = caretInLines(document, pressedLines, point.x, point.y, press!.clientX);
        if (!pressedPlace || !end) return;
        selectBetween(selection, pressedPlace.cloneRange(), end);
        event.preventDefault();
    }
}

/** Where the selection began that a press with Shift goes on with. */
function placeExtended({ anchorNode, anchorOffset }: Selection): Range | null {
    if (!press!.shiftKey || !anchorNode) return null;
    const place = anchorNode.ownerDocument!.createRange();
    place.setStart(anchorNode, anchorOffset);
    place.collapse(true);
    return place;
}

/**
 * Where a drag ends that goes into the blank beside a table's row. The web engine would take in the rest of the table,
 * and once it selects by itself, it does so again while the button is held.
 */
function placeBesideRow(target: Element, { x, y }: Position): Range | null {
    const { ownerDocument: document } = target;
    if (!document) return null;
    const columns = parseInt(getComputedStyle(document.documentElement).columnCount) || 1;
    const columnAt = (at: number) => Math.floor((at / document.defaultView!.innerWidth) * columns);
    const rows = [...target.getElementsByTagName("tr")]
        .map((row) => row.getBoundingClientRect())
        .filter(({ left, top, bottom }) => top <= y && y <= bottom && columnAt(left) === columnAt(x));
    const row = lineMeant(rows, x, y, press!.clientX);
    return row ? caretUnder(document, clamp(x, row.left + 0.5, row.right - 0.5), y) : null;
}

/** Who begins on a word's reading and goes on behind the word means that too. */
function selectBetween(selection: Selection, start: Range, end: Range): void {
    const word = start.startContainer.parentElement?.closest("rt")?.closest("ruby");
    if (word && !word.contains(end.startContainer) && start.compareBoundaryPoints(Range.START_TO_START, end) < 0)
        start.setStartBefore(word);
    selection.setBaseAndExtent(start.startContainer, start.startOffset, end.startContainer, end.startOffset);
}

function isSameRange(a: Range, b: Range): boolean {
    return a.compareBoundaryPoints(Range.START_TO_START, b) === 0 && a.compareBoundaryPoints(Range.END_TO_END, b) === 0;
}

function selectedPieces({ document, content }: Sheet): Piece[] {
    const selection = document.getSelection();
    if (!selection || selection.rangeCount === 0 || selection.getRangeAt(0).collapsed) return [];
    const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
    return content.piecesBetween(
        { node: startContainer, offset: startOffset },
        { node: endContainer, offset: endOffset },
    );
}

/**
 * The web engine would take the right half of a word's last letter for what follows it, and an initial that floats for
 * a word of its own.
 */
function selectWord({ document, content }: Sheet, { clientX, clientY }: MouseEvent): void {
    const caret = document.caretRangeFromPoint(clientX, clientY);
    const node = caret?.startContainer;
    if (!node || !isText(node)) return;
    const point = new DOMRect(clientX, clientY);
    const isUnder = (at: number) =>
        content.rectsOf({ node, from: at, to: at + 1 }).some((rect) => overlaps(rect, point));
    const { startOffset } = caret!;
    const offset = [startOffset - 1, startOffset].find((at) => at >= 0 && at < node.length && isUnder(at));
    const word = offset === undefined ? undefined : content.wordAt(node, offset);
    if (!word) return;
    const { start, end } = word;
    document.getSelection()!.setBaseAndExtent(start.node, start.offset, end.node, end.offset);
}

/** The web engine would take in a formula that stands on a line of its own behind the paragraph. */
function endWithParagraph(sheet: Sheet): void {
    const pieces = selectedPieces(sheet);
    const next = pieces.findIndex(({ separator }, index) => index > 0 && separator.includes("\n"));
    const last = pieces[next - 1];
    if (!last) return;
    const { node, to } = last;
    const parent = node.parentNode!;
    const [end, offset] = isText(node) ? [node, to] : [parent, [...parent.childNodes].indexOf(node) + 1];
    sheet.document.getSelection()!.extend(end, offset);
}

/** For `selectionStyle`. */
function showSelectedFormulas(sheet: Sheet): void {
    const { formulas } = sheet.content;
    const selected = new Set<Node>(formulas.length > 0 ? selectedPieces(sheet).map(({ node }) => node) : []);
    for (const formula of formulas) formula.toggleAttribute("data-selected", selected.has(formula));
}

function selectionIn(sheet: Sheet, byPointer: boolean) {
    const selection = sheet.document.getSelection();
    if (!selection || selection.isCollapsed) return undefined;
    const { content } = sheet;
    const pieces = selectedPieces(sheet);
    const isInSight = (piece: Piece) => content.rectsOf(piece).some((rect) => sheet.isInSight(rect));
    // A double click under a page's last line takes in a word of the next page.
    if (byPointer && !pieces.some(isInSight)) {
        clearSelection(sheet);
        return undefined;
    }
    const selected = describe(sheet, pieces, byPointer);
    if (!selected?.text) return undefined;
    const { startContainer, startOffset } = selection.getRangeAt(0);
    const isBackward = selection.focusNode === startContainer && selection.focusOffset === startOffset;
    return { ...selected, isBackward };
}

export function describe(sheet: Sheet, pieces: Piece[], byPointer: boolean): Selected | undefined {
    if (pieces.length === 0) return undefined;
    const { content } = sheet;
    const text = textOf(pieces);
    const rects = pieces.flatMap((piece) => content.rectsOf(piece));
    const inSight = rects.filter((rect) => sheet.isInSight(rect));
    const box = sheet.toView(union(inSight.length > 0 ? inSight : rects.slice(0, 1)));
    return { ...content.stretchOf(pieces), text, box, byPointer };
}

function pictureAt(event: MouseEvent): Element | null {
    return pictureAround(event.target as Element);
}

function clicked(sheet: Sheet, event: MouseEvent): void {
    const link = linkAt(event);
    const href = link && hrefOf(link);
    if (typeof href === "string") event.preventDefault();
    const isByKeyboard = event.detail === 0;
    const picture = pictureAt(event);
    // A click on a picture leaves what was selected before, while a drag may have selected words in it.
    const endsSelecting =
        !isByKeyboard && (!picture || isDrag(event)) && !sheet.document.getSelection()?.isCollapsed;
    const dragsLink = !isByKeyboard && link && isDrag(event);
    if (endsSelecting || dragsLink) return;

    const { clientX, clientY } = event;
    const hit = isByKeyboard ? undefined : sheet.marks.hit(clientX, clientY);
    if (typeof href === "string" && !hit?.onNoteIcon) {
        report({ type: "linkClicked", spine: sheet.spine, href });
    } else if (hit) {
        const { id, rect, onNoteIcon } = hit;
        const place = placeUnder(sheet, clientX, clientY);
        report({ type: "highlightClicked", id, box: sheet.toView(rect), onNoteIcon, place });
    } else if (picture) {
        const clickPoint = new DOMRect(clientX, clientY, 1, 1);
        report({
            type: "imageClicked",
            place: placeOf(sheet.spine, picture, 0),
            source: picture.getAttribute("src") ?? hrefOf(picture) ?? "",
            alt: picture.getAttribute("alt") ?? picture.getAttribute("data-drawing") ?? "",
            box: sheet.toView(isByKeyboard ? picture.getBoundingClientRect() : clickPoint),
            isDouble: event.detail === 2,
        });
    } else {
        const { x, y } = sheet.toView(new DOMRect(clientX, clientY));
        report({ type: "tapped", x, y, place: placeUnder(sheet, clientX, clientY) });
    }
}

function hovered(sheet: Sheet, event: MouseEvent, settings: Settings): void {
    const picture = pictureAt(event);
    const rect = picture?.closest("a") ? undefined : picture?.getBoundingClientRect();
    sheet.marks.showBadge(settings.imageOptionsLabel, rect);
}
