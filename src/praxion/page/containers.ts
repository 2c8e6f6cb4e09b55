// For a screen reader, the web engine takes an element that runs through several columns to lie in the
// first. Once that has been turned past, the element counts as out of sight, and so does all within it.
// In columns, therefore, what merely holds a chapter's blocks is left out of the accessibility tree.

import { styleRulesOf } from "./style";

/** Any of these would keep an element in the tree. */
const SEMANTICS = ["role", "aria-label", "aria-labelledby", "aria-describedby"];

/** Returns the function that undoes it. */
export function dissolveContainers(document: Document): () => void {
    // A title that is styled by them must keep them.
    if (styleRulesOf(document).some(({ selectorText }) => /\[(role|aria-)/.test(selectorText))) return () => {};

    const containers = [...document.querySelectorAll("section, article, main, div")]
        .filter((element) => element.localName !== "div" || element.querySelector("p, div, li"))
        .map((element) => ({ element, own: SEMANTICS.flatMap((name) => element.getAttributeNode(name) ?? []) }));
    for (const { element, own } of containers) {
        own.forEach((attribute) => element.removeAttributeNode(attribute));
        element.setAttribute("role", "none");
    }
    return () => {
        for (const { element, own } of containers) {
            element.removeAttribute("role");
            own.forEach((attribute) => element.setAttributeNode(attribute));
        }
    };
}
