import type { Content } from "./Content";
import { svg } from "./dom";
import { isTintable, type Marks, outline } from "./Marks";
import type { Spoken } from "./protocol";
import type { Stage } from "./Stage";

/** The light ones are as in PdfPageView. The word is underlined too, so that colour alone need not tell it. */
const LIGHT = { sentence: "#e8e4ff", word: "#bdb3ff", underline: "#4a38c2" };
const DARK = { sentence: "#3c3668", word: "#5849b8", underline: "#bdb3ff" };
const UNDERLINE_WIDTH = 2;

/** Text that can scroll on does so before the voice reaches this strip at the foot of the view. */
const FOOT = 40;

/**
 * The sentence and the word that are being read aloud. They change several times a second, so they have a
 * picture of their own on the layer of the other marks. Owned by a Sheet.
 */
export class SpokenMarks {
    private picture?: SVGElement;

    constructor(private readonly marks: Marks, private readonly content: Content) {}

    draw(spoken: Spoken | undefined, isDark: boolean): void {
        if (!spoken) {
            this.picture?.remove();
            this.picture = undefined;
            return;
        }
        const sentence = this.marks.boxesOf(this.content.piecesOf(spoken.sentence));
        const word = this.marks.boxesOf(this.content.piecesOf(spoken.word).filter(isTintable));
        const underline = word.map(({ x, bottom, width }) => new DOMRect(x, bottom - 1, width, UNDERLINE_WIDTH));

        const picture = (this.picture ??= svg(this.marks.host.shadowRoot!, "svg"));
        const colors = isDark ? DARK : LIGHT;
        picture.style.mixBlendMode = isDark ? "lighten" : "multiply";
        paint(picture, 0, { d: outline(sentence), fill: colors.sentence });
        paint(picture, 1, { d: outline(word), fill: colors.word });
        paint(picture, 2, { d: outline(underline), fill: colors.underline });
    }
}

/** Leaves alone what has not changed, so that a new word does not repaint its whole sentence. */
function paint(picture: SVGElement, index: number, attributes: Record<string, string>): void {
    const path = picture.children[index] ?? svg(picture, "path");
    for (const [name, value] of Object.entries(attributes))
        if (path.getAttribute(name) !== value) path.setAttribute(name, value);
}

/** A word that takes no room counts as seen, since no move would show it. */
export function showsSpoken(stage: Stage, { word: { start } }: Spoken): boolean {
    const sheet = stage.sheets.find(({ spine }) => spine === start.spine);
    if (!sheet) return false;
    const rect = sheet.content.rectAt(start);
    if (!rect) return true;
    const foot = stage.viewport().canScrollForward ? FOOT : 0;
    const { y, height } = sheet.toView(rect);
    return sheet.isInSight(rect) && (foot === 0 || y + Math.min(height, FOOT) <= innerHeight - foot);
}
