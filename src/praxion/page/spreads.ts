import type { SpineItem, Title } from "./protocol";

/** The fixed pages that are shown together, in reading order. */
export type Spread = number[];

/** Whether an item is shown as one page. Among facing fixed pages, so is flowing text that asks for a side. */
export function isPage(title: Title, item: SpineItem, isFacing: boolean): boolean {
    const asksForSide = item.canFace && item.isLinear && (item.side === "left" || item.side === "right");
    return item.isFixed || (title.isFixed && isFacing && asksForSide);
}

/** Pairs facing pages as they would lie in the bound book, whose first page stands alone. */
export function spreadsOf(title: Title, isFacing: boolean): Spread[] {
    const [leading, trailing] = title.isRightToLeft ? ["right", "left"] : ["left", "right"];
    const canFace = (item: SpineItem) =>
        isFacing && isPage(title, item, isFacing) && item.isLinear && item.canFace && item.side !== "center";
    const spreads: Spread[] = [];
    let open: Spread | undefined;
    title.spine.forEach((item, index) => {
        if (open && canFace(item) && item.side !== leading) {
            open.push(index);
            open = undefined;
            return;
        }
        const spread = [index];
        spreads.push(spread);
        const leads = item.side === leading || (item.side !== trailing && index > 0);
        if (item.isLinear) open = canFace(item) && leads ? spread : undefined;
    });
    return spreads;
}
