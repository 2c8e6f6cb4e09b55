import type { Box, Layout, Place, Settings, Step, Stretch, Viewport } from "./protocol";
import type { Sheet } from "./Sheet";

/** A place, or the end of what a stage holds. */
export type Target = Place | "end";

/** What a stage needs of the Reader. */
export interface StageOwner {
    readonly settings: Settings;
    /** Where the pointer is in the view, while it drags a selection. */
    readonly dragPoint?: Box;
    /** A sheet has loaded, and is about to be shown. */
    adopt(sheet: Sheet): Promise<void>;
    /** Things lie elsewhere now. */
    laidOut(stage: Stage): void;
    /** `byReader` is false when the stage only kept its place or went where it was sent. */
    moved(stage: Stage, byReader: boolean): void;
}

/** What fills the view: one flowing chapter, or fixed pages. It keeps its place through every change of layout. */
export interface Stage {
    readonly element: HTMLElement;
    /** The spine items that it can show, in order. */
    readonly spines: number[];
    /** Those that are loaded. */
    readonly sheets: Sheet[];
    readonly place: Place;

    /** Loads what it takes to show `target`, and goes there. */
    reveal(target: Target): Promise<void>;
    /** Makes a place of a loaded sheet its own, and scrolls only if that is out of sight. */
    keepInSight(place: Place): void;
    /** Where turning the page leads within this stage, if anywhere. */
    neighbour(step: Step): (() => Promise<void>) | undefined;
    layOut(): void;
    focus(): void;
    scrollTo(y: number): void;
    /** Scrolls on while a selection is held outside the view. */
    scrollByDrag(): void;
    setScrollHeight(height: number): void;
    viewport(): Omit<Viewport, "start" | "inSight" | "hasPrevious" | "hasNext">;
    /** The text in view, up to where the next begins. */
    inSight(): Stretch;
    layout(): Layout;
}

/** Whether an element can scroll to either side, whichever side it starts from. */
export function sidewaysRoom(scroller: Element, startsRight: boolean) {
    const range = scroller.scrollWidth - scroller.clientWidth;
    const fromLeft = scroller.scrollLeft + (startsRight ? range : 0);
    return { canScrollLeft: fromLeft >= 1, canScrollRight: range - fromLeft >= 1 };
}
