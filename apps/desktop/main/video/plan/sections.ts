// A page as views that fit a film's frame: a part begins at a heading, and no view is taller than the frame's shape.
import type { InventoryItem, Rect } from '#shared/motion/video/inventory.ts';
import { VIDEO_PROFILE_1080P } from '#shared/motion/video/timeline.ts';

/**
 * The frame's proportions are taken from the film profile, so viewsOf compares shapes and not
 * pixel sizes.
 */
const { width: VIEW_W, height: VIEW_H } = VIDEO_PROFILE_1080P;
const MARGIN = 24;
const NARROWEST = 720;

export interface PageSection {
  items: InventoryItem[];
  rect: Rect;
}

export function sectionsOf(items: readonly InventoryItem[], pageWidth: number): PageSection[] {
  const groups: InventoryItem[][] = [];
  for (const item of items) {
    // Private items go before any grouping or measuring, so they widen no rect and reach no scene.
    if (item.private) continue;
    // A heading without a level counts as level 2 and begins a part; one of level 4 or deeper
    // stays in the running part.
    const begins = item.kind === 'heading' && (item.level ?? 2) <= 3;
    if (begins || !groups.length) groups.push([item]);
    else groups.at(-1)!.push(item);
  }
  return groups
    .flatMap((group) => viewsOf(group, pageWidth))
    .map((view) => ({ items: view, rect: unionRect(view, pageWidth) }));
}

/** All of them with a margin, and not narrower than a readable page. */
export function unionRect(items: readonly Pick<InventoryItem, 'rect'>[], pageWidth: number): Rect {
  // At least one item is needed here, since Math.min of nothing is Infinity.
  const left = Math.min(...items.map(({ rect }) => rect.x)) - MARGIN;
  const top = Math.min(...items.map(({ rect }) => rect.y)) - MARGIN;
  const right = Math.max(...items.map(({ rect }) => rect.x + rect.w)) + MARGIN;
  const bottom = Math.max(...items.map(({ rect }) => rect.y + rect.h)) + MARGIN;
  // Items from x 100 to 300 span 76 to 324 with margins. On a page 1280 wide that width of 248
  // grows to 720, and the centred x of -160 becomes 0.
  const w = Math.max(right - left, Math.min(pageWidth, NARROWEST));
  return { x: Math.max(0, (left + right - w) / 2), y: Math.max(0, top), w, h: bottom - top };
}

function viewsOf(group: readonly InventoryItem[], pageWidth: number): InventoryItem[][] {
  const views: InventoryItem[][] = [];
  let view: InventoryItem[] = [];
  for (const item of group) {
    const { w, h } = unionRect([...view, item], pageWidth);
    const isLoneHeading = view.length === 1 && view[0]?.kind === 'heading';
    // For a 16:9 frame, a view 720 wide may be 413 high. An item that breaks the limit begins the
    // next view, unless the view is empty or holds just a heading, which stays with what follows
    // it.
    if (h > (1.02 * w * VIEW_H) / VIEW_W && view.length && !isLoneHeading) {
      views.push(view);
      view = [];
    }
    view.push(item);
  }
  return view.length ? [...views, view] : views;
}
