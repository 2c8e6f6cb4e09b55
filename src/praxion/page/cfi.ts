// Between places and the nodes of a document. Whatever this script adds to a document is a last
// child or lies in a shadow tree, so the steps stay those of the title's own markup. Only formulas have lost
// theirs, and a place in one means all of it.

import { isElement, isMath, isText } from "./dom";
import type { Place } from "./protocol";

/** A boundary point, as in a DOM range. */
export interface Point {
    node: Node;
    offset: number;
}

export function startOf(spine: number): Place {
    return { spine, steps: [], offset: 0 };
}

function before(node: Node): Point {
    const parent = node.parentNode!;
    return { node: parent, offset: Array.prototype.indexOf.call(parent.childNodes, node) };
}

function elementsBefore(node: Node): number {
    let count = 0;
    for (let sibling = node.previousSibling; sibling; sibling = sibling.previousSibling)
        if (isElement(sibling)) count++;
    return count;
}

function stepsTo(element: Element): number[] {
    const parent = element.parentElement;
    return parent ? [...stepsTo(parent), 2 * elementsBefore(element) + 2] : [];
}

/** The place `offset` characters into a text. An element has two: 0 before it and 1 after it. */
export function placeOf(spine: number, node: Text | Element, offset: number): Place {
    if (isElement(node)) {
        const steps = stepsTo(node);
        if (offset > 0 && steps.length > 0) steps[steps.length - 1]++;
        return { spine, steps, offset: 0 };
    }
    for (let sibling = node.previousSibling; sibling && !isElement(sibling); sibling = sibling.previousSibling)
        if (isText(sibling)) offset += sibling.length;
    return { spine, steps: [...stepsTo(node.parentElement!), 2 * elementsBefore(node) + 1], offset };
}

function pointInText(parent: Element, step: number, offset: number): Point {
    const previous = step > 1 ? parent.children[(step - 3) / 2] : null;
    let node = previous === null ? parent.firstChild : previous?.nextSibling;
    // It was the text of a formula that could not be read then.
    if (offset > 0 && node && isMath(node)) return { node, offset: node.childNodes.length };
    for (; node && !isElement(node); node = node.nextSibling) {
        if (!isText(node)) continue;
        if (offset <= node.length) return { node, offset };
        offset -= node.length;
    }
    return node ? before(node) : { node: parent, offset: parent.childNodes.length };
}

/** A place that the document lacks, as after an update of the title, gives the nearest that it has. */
export function pointAt(document: Document, place: Place): Point {
    let element: Element = document.documentElement;
    for (const step of place.steps) {
        if (isMath(element)) return { node: element, offset: element.childNodes.length };
        if (step % 2 === 1) return pointInText(element, step, place.offset);
        const child: Element | undefined = element.children[step / 2 - 1];
        if (!child) return { node: element, offset: step === 0 ? 0 : element.childNodes.length };
        element = child;
    }
    return { node: element, offset: 0 };
}
