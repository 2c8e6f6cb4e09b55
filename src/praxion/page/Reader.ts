import { stepByLine, writingAt } from "./caret";
import { pointAt, startOf } from "./cfi";
import { clamp, isRecording } from "./dom";
import { FixedStage } from "./FixedStage";
import { FlowStage } from "./FlowStage";
import { report } from "./host";
import { clearSelection, describe, stepFocus, watchInput } from "./input";
import type { Anchor, Box, Caret, Place, Settings, Spoken, Step, Stretch, Title } from "./protocol";
import type { Sheet } from "./Sheet";
import { snapshot } from "./snapshot";
import { showsSpoken } from "./SpokenMarks";
import { isPage, type Spread, spreadsOf } from "./spreads";
import type { Stage, StageOwner, Target } from "./Stage";
import { scrollBarStyle } from "./style";

/** The ticket of a move that nobody asked for, such as that into a new arrangement of the pages. */
const UNASKED = 0;

/** Shows one title: picks the stage for each place, and reports where the reader is and what is in view. */
export class Reader implements StageOwner {
    dragPoint?: Box;
    selectedSpine?: number;
    private stage?: Stage;
    /** Loads out of sight, and replaces the stage once it is at its place. */
    private nextStage?: Stage;
    /** Every sheet that has loaded, in sight or not. */
    private adopted: Sheet[] = [];
    private spreads: Spread[] = [];
    /** Those that have not been drawn yet. */
    private highlightChanges = 0;
    private isSearching = false;
    private anchors: Anchor[] = [];
    private spoken?: Spoken;
    private caret: Caret = {};
    /** The move under way. A jump overtakes it, while a page turn waits for it. */
    private move?: { target: Target; spine: number; ticket: number };
    private moves: Promise<void> = Promise.resolve();
    private lastJump = UNASKED;
    private reportedLayout = "";

    constructor(private readonly title: Title, public settings: Settings) {
        document.title = title.name;
        this.applySettings();
        addEventListener("resize", () => this.layOut());
        addEventListener("keydown", (event) => stepFocus(event, this.sheets));
        // At once, or a key that is on its way already would be lost on the shell, which doesn't scroll.
        addEventListener("focus", () => document.activeElement === document.body && this.stage?.focus());
    }

    get sheets(): Sheet[] {
        return this.stage?.sheets ?? [];
    }

    setSettings(settings: Settings): void {
        const before = this.arrangement();
        this.settings = settings;
        this.applySettings();
        const { move, stage } = this;
        const spine = move?.spine ?? stage?.place.spine;
        const isRearranged = before !== this.arrangement();
        if (spine === undefined || !isRearranged || !isPage(this.title, this.title.spine[spine], true)) return this.layOut();
        this.moves = this.travel(move?.target ?? stage!.place, spine, move?.ticket ?? UNASKED, true);
    }

    go(place: Place, ticket: number): void {
        this.lastJump = ticket;
        this.selectedSpine = undefined;
        const spine = clamp(place.spine, 0, this.title.spine.length - 1);
        this.moves = this.travel(spine === place.spine ? place : startOf(spine), spine, ticket);
    }

    turn(step: Step, ticket: number): void {
        this.moves = this.moves.then(() => this.turnNow(step, ticket)).catch(console.error);
    }

    /** A burst of changes, as when highlights arrive from the service, is drawn twice at most. */
    async fetchHighlights(): Promise<void> {
        if (this.highlightChanges++ > 0) return;
        while (this.highlightChanges > 0) {
            const fetched = this.highlightChanges;
            await this.remark((sheet) => sheet.fetchHighlights());
            this.highlightChanges -= fetched;
        }
    }

    setAnchors(anchors: Anchor[]): void {
        this.anchors = anchors;
        for (const sheet of this.adopted) sheet.setAnchors(anchors);
        if (this.stage) this.reportView();
    }

    search(isActive: boolean): Promise<void> {
        this.isSearching = isActive;
        return this.remark((sheet) => sheet.findTerms(isActive));
    }

    markSpoken(spoken?: Spoken): void {
        this.spoken = spoken;
        for (const sheet of this.sheets) sheet.spokenMarks.draw(spoken, this.isDark(sheet));
        if (spoken && this.stage && !this.move && !showsSpoken(this.stage, spoken))
            report({ type: "spokenOutOfSight" });
    }

    clearSelection(): void {
        this.sheets.forEach(clearSelection);
        this.selectedSpine = undefined;
    }

    setCaret(caret: Caret): void {
        this.caret = caret;
        for (const sheet of this.sheets) sheet.drawCaret(caret);
    }

    reveal(place: Place): void {
        if (!this.move) this.stage?.keepInSight(place);
    }

    operate(place: Place): void {
        const sheet = this.sheetOf(place);
        const control = sheet && pointAt(sheet.document, place).node;
        if (!control) return;
        const folder = control.parentElement?.closest("summary")?.closest("details");
        if (folder) folder.open = !folder.open;
        else if (!isRecording(control)) return;
        else if (control.paused) control.play().catch(console.error);
        else control.pause();
    }

    describe(id: number, stretch: Stretch): void {
        const sheet = this.sheetOf(stretch.start);
        report({ type: "reply", id, selected: sheet && describe(sheet, sheet.content.piecesOf(stretch), false) });
    }

    stepByLine(id: number, place: Place, step: Step, toEdge: boolean): void {
        const sheet = this.sheetOf(place);
        report({ type: "reply", id, place: sheet && stepByLine(sheet, place, step, toEdge) });
    }

    tellWriting(id: number, place: Place): void {
        const sheet = this.sheetOf(place);
        report({ type: "reply", id, writing: sheet && writingAt(sheet, place) });
    }

    scrollTo(y: number): void {
        this.stage?.scrollTo(y);
    }

    scrollByDrag(): void {
        this.stage?.scrollByDrag();
    }

    setScrollHeight(height: number): void {
        this.stage?.setScrollHeight(height);
        if (this.stage) this.moved(this.stage, false);
    }

    async snapshot(id: number, start: Place, end?: Place): Promise<void> {
        const taken = await snapshot(start, end, this.title.spine[start.spine].isFixed).catch(() => ({}));
        report({ type: "reply", id, ...taken });
    }

    async adopt(sheet: Sheet): Promise<void> {
        this.forgetRemoved();
        this.adopted.push(sheet);
        watchInput(sheet, this);
        sheet.window.addEventListener("keydown", (event) => this.selectShownPage(event, sheet));
        sheet.setAnchors(this.anchors);
        // Marks lie over the document, so they must follow what scrolls or opens inside it, such as a wide table.
        const follow = ({ target }: Event) => target !== sheet.document && this.drawMarks(sheet);
        for (const type of ["scroll", "toggle"]) sheet.document.addEventListener(type, follow, true);
        sheet.document.addEventListener("toggle", () => this.reportFolded(sheet), true);
        await Promise.all([sheet.fetchHighlights(), sheet.findTerms(this.isSearching)]);
    }

    laidOut(stage: Stage): void {
        if (stage !== this.stage) return;
        for (const sheet of stage.sheets) this.drawMarks(sheet);
        this.reportView();
    }

    moved(stage: Stage, byReader: boolean): void {
        if (stage !== this.stage) return;
        if (byReader && !this.move) report({ type: "scrolled", place: stage.place });
        this.reportView();
    }

    /** A long chapter takes hundreds of megabytes, which the next one may need. */
    private forgetRemoved(): void {
        this.adopted = this.adopted.filter(({ frame }) => frame.isConnected);
    }

    private async remark(update: (sheet: Sheet) => Promise<void>): Promise<void> {
        this.forgetRemoved();
        await Promise.all(this.adopted.map(update));
        if (this.stage) this.laidOut(this.stage);
    }

    private drawMarks(sheet: Sheet): void {
        sheet.drawMarks(this.settings, this.isDark(sheet));
        sheet.spokenMarks.draw(this.spoken, this.isDark(sheet));
        sheet.drawCaret(this.caret);
    }

    private isDark(sheet: Sheet): boolean {
        return this.settings.mode === "night" && !this.isPage(sheet.spine);
    }

    private isPage(spine: number): boolean {
        return isPage(this.title, this.title.spine[spine], this.isFacing);
    }

    private sheetOf(place: Place): Sheet | undefined {
        return this.sheets.find(({ spine }) => spine === place.spine);
    }

    private get isContinuous(): boolean {
        return this.settings.continuousScroll && this.title.spine.every((item) => item.isFixed);
    }

    private get isFacing(): boolean {
        return this.title.isFixed ? this.settings.facingPages : this.settings.isPaginated;
    }

    private arrangement(): string {
        return `${this.isContinuous} ${this.isFacing}`;
    }

    private applySettings(): void {
        this.spreads = spreadsOf(this.title, this.isFacing);
        document.body.setAttribute("aria-hidden", String(this.settings.isReadByCaret));
        const { background } = this.settings;
        const surround = this.title.isFixed ? this.settings.surround : background;
        document.getElementById("settings")!.textContent = `
            .stage { background: ${background}; } .stage.fixed { background: ${surround}; }
            ${scrollBarStyle(".stage", this.settings)}`;
    }

    private layOut(): void {
        this.stage?.layOut();
        this.nextStage?.layOut();
    }

    private makeStage(spine: number): Stage {
        if (!this.isPage(spine)) return new FlowStage(this, this.title, spine);
        const { isLinear } = this.title.spine[spine];
        const isShown = (spread: Spread) =>
            this.isContinuous && isLinear ? this.title.spine[spread[0]].isLinear : spread.includes(spine);
        return new FixedStage(this, this.title, this.spreads.filter(isShown));
    }

    private async turnNow(step: Step, ticket: number): Promise<void> {
        const { stage } = this;
        if (!stage || this.move || ticket < this.lastJump) return;
        const within = stage.neighbour(step);
        const beyond = this.spineBeyond(step);
        if (within) {
            await within();
            if (ticket > this.lastJump) this.arrive(ticket);
        } else if (beyond !== undefined) {
            await this.travel(step < 0 ? "end" : startOf(beyond), beyond, ticket);
        }
    }

    private async travel(target: Target, spine: number, ticket: number, needsNewStage = false): Promise<void> {
        const move = (this.move = { target, spine, ticket });
        const holds = (stage?: Stage) => (!needsNewStage && stage?.spines.includes(spine) ? stage : undefined);
        let stage = holds(this.nextStage) ?? holds(this.stage);
        if (stage !== this.nextStage) this.nextStage?.element.remove();
        const place = target === "end" ? startOf(spine) : target;
        if (!stage && ticket !== UNASKED) report({ type: "loading", place, ticket });
        stage ??= this.makeStage(spine);
        this.nextStage = stage === this.stage ? undefined : stage;

        const failure = await stage.reveal(target).then(() => undefined, String);
        if (move !== this.move) return;
        this.move = this.nextStage = undefined;
        if (failure) {
            if (stage !== this.stage) stage.element.remove();
            return report({ type: "arrived", place: this.stage?.place ?? startOf(spine), ticket, error: failure });
        }
        if (stage !== this.stage) this.present(stage);
        this.arrive(ticket);
    }

    /** Among pages in a column, the web engine would select all of the one that was clicked last. */
    private selectShownPage(event: KeyboardEvent, clicked: Sheet): void {
        const { ctrlKey, key, code } = event;
        const shown = this.sheets.find(({ spine }) => spine === this.stage!.place.spine);
        if (!ctrlKey || (key !== "a" && code !== "KeyA") || !shown || shown === clicked) return;
        event.preventDefault();
        clearSelection(clicked);
        this.stage!.focus();
        shown.document.getSelection()!.selectAllChildren(shown.document.body ?? shown.document.documentElement);
    }

    private present(stage: Stage): void {
        // A screen reader would follow the focus into the page even from a control outside the view.
        const hadFocus = document.hasFocus();
        const former = this.stage;
        this.stage = stage;
        this.reportedLayout = "";
        stage.element.classList.remove("pending");
        if (hadFocus) stage.focus();
        former?.element.remove(); // only now, so that the focus never falls back to the shell
        this.forgetRemoved();
        report({ type: "selection" });
        this.laidOut(stage);
    }

    private reportFolded({ spine, document, content }: Sheet): void {
        if (document.querySelector("details")) report({ type: "folded", spine, stretches: content.folded() });
    }

    private arrive(ticket: number): void {
        for (const sheet of this.sheets) this.reportFolded(sheet);
        this.reportView();
        if (ticket !== UNASKED) report({ type: "arrived", place: this.stage!.place, ticket });
    }

    /** The nearest item of the reading order on one side of the stage. */
    private spineBeyond(step: Step): number | undefined {
        const { spine } = this.title;
        let index = this.stage!.spines.at(step < 0 ? 0 : -1)! + step;
        while (spine[index] && !spine[index].isLinear) index += step;
        return spine[index] ? index : undefined;
    }

    private reportView(): void {
        const stage = this.stage!;
        const leadsOn = (step: Step) => stage.neighbour(step) !== undefined || this.spineBeyond(step) !== undefined;
        const layout = stage.layout();
        for (const point of [...layout.notes, ...layout.anchors]) point.y = Math.round(point.y);
        const text = JSON.stringify(layout);
        if (text !== this.reportedLayout) report({ type: "layout", layout });
        this.reportedLayout = text;
        const surroundings = { start: stage.spines[0], hasPrevious: leadsOn(-1), hasNext: leadsOn(1) };
        const inSight = stage.inSight();
        report({ type: "viewport", viewport: { ...stage.viewport(), ...surroundings, inSight } });
    }
}
