/** Pixels a second, for each pixel that the pointer has gone past. */
const SPEED = 6;
/** The web engine starts this far inside the view, where a line may be cut off. */
const EDGE = 24;
const LONGEST_FRAME_MS = 50;

/**
 * Has the page scroll the faster, the further a selection is dragged past the edge. The web engine would tear along
 * at a thousand pixels a second from the first.
 */
export class DragPace {
    private time = 0;
    private rest = 0;

    /**
     * Where a scroller may be on its way from one position to another, while the pointer is `distance` into a view of
     * that `length`.
     */
    limit(from: number, to: number, distance: number, length: number): number {
        const past = Math.min(0, distance - EDGE) + Math.max(0, distance - length + EDGE);
        const step = this.step(past);
        return past !== 0 && Math.abs(step) < Math.abs(to - from) ? from + step : to;
    }

    /** How far to scroll by now for a pointer that rests outside the view. */
    stepOutside(distance: number, length: number): number {
        const isOutside = distance < 0 || distance > length;
        return isOutside ? this.step(distance < 0 ? distance - EDGE : distance - length + EDGE) : 0;
    }

    private step(past: number): number {
        const now = performance.now();
        const elapsed = Math.min(now - this.time, LONGEST_FRAME_MS) / 1000;
        this.time = now;
        this.rest = past === 0 ? 0 : this.rest + SPEED * past * elapsed;
        const step = Math.trunc(this.rest);
        this.rest -= step;
        return step;
    }
}
