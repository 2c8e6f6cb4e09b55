// A part of a spine item as a document of its own, with its formulas set, for printing.

import { pointAt } from "./cfi";
import { html } from "./dom";
import { ask } from "./host";
import { JOINER } from "./maths";
import type { Place } from "./protocol";
import { Sheet } from "./Sheet";

const FLOWING_STYLE = `
    :where(:root) { line-height: 1.4; } :where(pre) { white-space: pre-wrap; }
    :where(img, svg:not(svg *)) {
        max-width: 100% !important; max-height: 95vh; object-fit: contain; break-inside: avoid; }
    :root, body { height: auto !important; overflow: visible !important; }
    [data-block] { display: block; margin-block: 0.8em; text-align: center; }
    [data-leads] { break-inside: avoid; }
    [data-leads]::after { content: ""; display: block; height: 5rem; margin-bottom: -5rem; }`;

/** A fixed page is taken whole; flowing text from `start` up to `end`, or to the item's end. */
export async function snapshot(start: Place, end: Place | undefined, isFixed: boolean) {
    const holder = html(document.body, "div", "stage pending");
    try {
        const prepared = await ask("prepare", { spine: start.spine });
        if (prepared.error) return {};
        const sheet = await Sheet.load(holder, start.spine, prepared, true);
        if (!isFixed) cutDown(sheet.document, start, end);
        await sheet.typeset((formula) => formula.isConnected);
        for (const formula of sheet.content.formulas) inlinePicture(formula);
        if (!isFixed && sheet.document.head) {
            for (const heading of sheet.document.querySelectorAll("h1, h2, h3, h4, h5, h6"))
                heading.toggleAttribute("data-leads", canHoldRoomBelow(heading));
            html(sheet.document.head, "style").textContent = FLOWING_STYLE;
        }
        const root = sheet.document.body ?? sheet.document.documentElement;
        return {
            markup: new XMLSerializer().serializeToString(sheet.document),
            size: isFixed ? prepared.size : undefined,
            isBlank: !isFixed && isBlank(root),
        };
    } finally {
        holder.remove();
    }
}

/**
 * On paper, this web engine breaks after a heading even where it is told not to, but never within one. So a heading
 * reaches over the next few lines, unless that would show.
 */
function canHoldRoomBelow(heading: Element): boolean {
    const view = heading.ownerDocument.defaultView!;
    const { display, paddingBottom, borderBottomWidth, backgroundColor, backgroundImage } =
        view.getComputedStyle(heading);
    return (
        display === "block" &&
        parseFloat(paddingBottom) + parseFloat(borderBottomWidth) === 0 &&
        backgroundColor === "rgba(0, 0, 0, 0)" &&
        backgroundImage === "none" &&
        view.getComputedStyle(heading, "::after").content === "none"
    );
}

function cutDown(document: Document, start: Place, end?: Place): void {
    const [from, to] = [pointAt(document, start), end && pointAt(document, end)];
    const range = document.createRange();
    if (to) {
        range.selectNodeContents(document.body);
        if (document.body.contains(to.node)) range.setStart(to.node, to.offset);
        range.deleteContents();
        removeIfBlank(to.node);
    }
    if (!document.body.contains(from.node)) return;
    range.setStart(document.body, 0);
    range.setEnd(from.node, from.offset);
    range.deleteContents();
}

/** A box that began just before the end would be printed without anything in it. */
function removeIfBlank(node: Node): void {
    const { body } = node.ownerDocument!;
    while (node !== body && body.contains(node) && isBlank(node)) {
        const parent = node.parentNode!;
        parent.removeChild(node);
        node = parent;
    }
}

function isBlank(node: Node): boolean {
    return !node.textContent!.trim() && !(node instanceof Element && node.querySelector("img, svg"));
}

/** Shadow trees are not serialised. */
function inlinePicture(formula: Element): void {
    const picture = formula.lastElementChild?.shadowRoot?.firstElementChild;
    if (!picture) return;
    const holder = html(formula.parentElement!, "span");
    holder.style.whiteSpace = "nowrap";
    holder.toggleAttribute("data-block", formula.getAttribute("display") === "block");
    holder.append(JOINER, picture, JOINER);
    formula.replaceWith(holder);
}
