// What stands above or below its line, whether the title says so by an element or by style alone.

import type { ScriptSign } from "./formulas";

/** Of the text around it. Less only lines up letters of another font. */
const LEAST_SHIFT = 1 / 8;

/** Kept, since styles are slow to ask for and each piece of a selection asks for those of all around it. */
const signs = new WeakMap<Element, ScriptSign | undefined>();

export function signOf(element: Element): ScriptSign | undefined {
    if (!signs.has(element)) signs.set(element, signByStyle(element));
    return signs.get(element);
}

function signByStyle(element: Element): ScriptSign | undefined {
    if (element.localName === "sup") return "^";
    if (element.localName === "sub") return "_";
    const style = getComputedStyle(element);
    const { verticalAlign, position } = style;
    const isMoved = position === "relative";
    if ((verticalAlign === "baseline" && !isMoved) || !style.display.startsWith("inline")) return undefined;
    if (verticalAlign === "super") return "^";
    if (verticalAlign === "sub") return "_";

    const size = parseFloat(getComputedStyle(element.parentElement!).fontSize);
    const shift = parseFloat(verticalAlign) || (isMoved ? -parseFloat(style.top) : 0);
    const rise = /top$/.test(verticalAlign) ? size : shift;
    if (parseFloat(style.fontSize) >= size || !(Math.abs(rise) > size * LEAST_SHIFT)) return undefined;
    return rise > 0 ? "^" : "_";
}
