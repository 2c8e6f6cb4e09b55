// What the page and EpubRenderer say to each other. Lengths are the view's pixels.

/** A CFI taken apart: even steps count elements, odd ones the text between them. */
export interface Place {
    spine: number;
    steps: number[];
    offset: number;
}

export interface Stretch {
    start: Place;
    end: Place;
}

export interface Size {
    width: number;
    height: number;
}

export interface Box extends Size {
    x: number;
    y: number;
}

/** Back or forward in reading order. */
export type Step = -1 | 1;

export interface SpineItem {
    isFixed: boolean;
    isLinear: boolean;
    canFace: boolean;
    side: "auto" | "left" | "right" | "center";
}

export interface Title {
    name: string;
    isFixed: boolean;
    isRightToLeft: boolean;
    spine: SpineItem[];
}

export interface Point {
    x: number;
    y: number;
}

export interface Settings {
    textScale: number;
    /** A CSS family list; empty for the title's own. */
    fontFamily: string;
    /** 0 for the title's own. */
    lineHeight: number;
    pageMargin: number;
    topMargin: number;
    bottomMargin: number;
    mode: "day" | "night" | "tinted";
    background: string;
    surround: string;
    searchMark: string;
    isPaginated: boolean;
    /** 0 for as many as fit. */
    columns: number;
    fit: "none" | "width" | "height";
    scale: number;
    /** What lay there in the view as the scale was set stays there. */
    scaledAround: Point | null;
    facingPages: boolean;
    continuousScroll: boolean;
    overscroll: number;
    hidesVerticalBar: boolean;
    hidesHorizontalBar: boolean;
    showsNoteIcons: boolean;
    isReadByCaret: boolean;
    imageOptionsLabel: string;
}

export interface Highlight extends Stretch {
    id: number;
    lightColor: string;
    darkColor: string;
    hasNote: boolean;
}

/** What is being read aloud. */
export interface Spoken {
    sentence: Stretch;
    word: Stretch;
}

export interface Viewport {
    /** The first spine item of the content. */
    start: number;
    /** The text in view, up to where the next begins. */
    inSight: Stretch;
    x: number;
    y: number;
    content: Size;
    /** Of the fixed page or spread before scaling; empty for flowing text. */
    page: Size;
    atStart: boolean;
    atEnd: boolean;
    canScrollBack: boolean;
    canScrollForward: boolean;
    canScrollLeft: boolean;
    canScrollRight: boolean;
    hasPrevious: boolean;
    hasNext: boolean;
}

/** The element that a set of practice questions follows. */
export interface Anchor {
    id: number;
    place: Place;
}

export interface MarginPoint {
    id: number;
    y: number;
    page: number;
}

export interface Layout {
    height: number;
    pages: { index: number; y: number; height: number; isBottom: boolean }[];
    notes: MarginPoint[];
    /** Where each anchored element ends. */
    anchors: MarginPoint[];
}

export interface Selected extends Stretch {
    text: string;
    box: Box;
    byPointer: boolean;
    isBackward?: boolean;
}

/** What the keyboard shows on the page. */
export interface Caret {
    place?: Place;
    selection?: Stretch;
}

/** A spine item that is ready to be fetched. A broken one has an error, and a page that says so. */
export interface Prepared {
    url: string;
    size?: Size;
    error?: string;
}

export type Command =
    | { type: "open"; title: Title; settings: Settings }
    | { type: "settings"; settings: Settings }
    | { type: "go"; place: Place; ticket: number }
    | { type: "turn"; step: Step; ticket: number }
    | { type: "highlightsChanged" }
    | { type: "anchors"; anchors: Anchor[] }
    | { type: "search"; isActive: boolean }
    | { type: "spoken"; text?: Spoken }
    | { type: "clearSelection" }
    | { type: "caret"; caret: Caret }
    | { type: "reveal"; place: Place }
    | { type: "operate"; place: Place }
    | { type: "describe"; id: number; stretch: Stretch }
    | { type: "stepByLine"; id: number; place: Place; step: Step; toEdge: boolean }
    | { type: "writingAt"; id: number; place: Place }
    | { type: "scrollTo"; y: number }
    | { type: "scrollHeight"; height: number }
    | { type: "snapshot"; id: number; start: Place; end?: Place }
    | { type: "answer"; id: number; value: unknown };

export type Report =
    | { type: "loading"; place: Place; ticket: number }
    | { type: "arrived"; place: Place; ticket: number; error?: string }
    | { type: "scrolled"; place: Place }
    | { type: "spokenOutOfSight" }
    | { type: "viewport"; viewport: Viewport }
    | { type: "layout"; layout: Layout }
    | { type: "folded"; spine: number; stretches: Stretch[] }
    | { type: "selection"; selected?: Selected }
    | { type: "copied"; text: string }
    | { type: "highlightClicked"; id: number; box: Box; onNoteIcon: boolean; place?: Place }
    | { type: "imageClicked"; place: Place; source: string; alt: string; box: Box; isDouble: boolean }
    | { type: "linkClicked"; spine: number; href: string }
    | { type: "tapped"; x: number; y: number; place?: Place }
    | { type: "focusLeft"; step: Step }
    | ({ type: "reply"; id: number } & Reply);

/** Which way a line of text is read. */
export type Writing = "rightward" | "leftward" | "downward";

/** To the command that had the id: "snapshot", "describe", "stepByLine" or "writingAt". */
export type Reply =
    | { markup?: string; size?: Size; isBlank?: boolean }
    | { selected?: Selected }
    | { place?: Place }
    | { writing?: Writing };

/** Reports that the renderer replies to with an "answer". */
export interface Questions {
    prepare: { given: { spine: number }; answer: Prepared };
    highlights: { given: { spine: number }; answer: Highlight[] };
    /** Where a spine item has the search terms. */
    locateTerms: { given: { spine: number }; answer: Stretch[] };
}
