// Which of the pages that are written at the same time stands in front, and where the others are.
import type { StreamPage } from '../page-order.ts';

export interface FocusState {
  /** Paths in the order of their tiles; the first one is the large tile. */
  layout: readonly string[];
  focus: string | null;
  /** When the focus came by a swap, or when the run ended; 0 otherwise. */
  since: number;
  /** After the first swap the tiles keep an order of their own. */
  locked: boolean;
}

export interface TilePlace {
  left: number;
  top: number;
  width: number;
  height: number;
}

export const emptyFocus: FocusState = { layout: [], focus: null, since: 0, locked: false };

/** A page that was brought to the front stays there so long, also when it is finished. */
export const FOCUS_MIN_DWELL_MS = 4000;

/** The same state when nothing changes. `quietMs`: a page that has been still for longer isn't being written. */
export function stepFocus(
  previous: FocusState,
  pages: readonly StreamPage[],
  { now, over, quietMs }: { now: number; over: boolean; quietMs: number },
): FocusState {
  const order = pages.map(({ path }) => path);
  const [first] = order;
  if (first === undefined) return previous.layout.length > 0 ? emptyFocus : previous;
  if (over) {
    const isSettled = !previous.locked && previous.focus === first && areSame(previous.layout, order);
    return isSettled ? previous : { layout: order, focus: first, since: now, locked: false };
  }
  const { locked } = previous;
  const kept = locked ? previous.layout.filter((path) => order.includes(path)) : [];
  const layout = [...kept, ...order.filter((path) => !kept.includes(path))];
  const front = layout[0]!;
  const current = locked && previous.focus !== null && order.includes(previous.focus) ? previous.focus : front;
  const since = current === previous.focus ? previous.since : 0;
  const target = nextInFront(pages, current, now - since >= FOCUS_MIN_DWELL_MS, now - quietMs);
  if (target === front) {
    const isSame = previous.focus === front && previous.since === since && areSame(previous.layout, layout);
    return isSame ? previous : { layout, focus: front, since, locked };
  }
  const swapped = layout.map((path) => (path === front ? target : path === target ? front : path));
  return { layout: swapped, focus: target, since: now, locked: true };
}

/** Where the tiles stand in their grid, by the paths of their pages. */
export function placesIn(grid: HTMLElement, tiles: Iterable<HTMLElement>): Map<string, TilePlace> {
  const origin = grid.getBoundingClientRect();
  return new Map(
    [...tiles].map((tile) => {
      const { left, top } = tile.getBoundingClientRect();
      const sheet = tile.querySelector<HTMLElement>('.gvc-sheet-wrap');
      const [width, height] = [sheet?.offsetWidth ?? 0, sheet?.offsetHeight ?? 0];
      return [tile.dataset.path ?? '', { left: left - origin.left, top: top - origin.top, width, height }];
    }),
  );
}

/** "our-team.html" is "Our Team"; a main page has no name of its own. */
export function prettyName(path: string): string {
  const name = path.slice(path.lastIndexOf('/') + 1).replace(/\.html?$/i, '');
  if (/^(?:index)?$/i.test(name)) return '';
  return name.replace(/[-_]+/g, ' ').replace(/(?<![\p{L}\p{N}\p{M}'’])\p{L}/gu, (first) => first.toUpperCase());
}

function nextInFront(
  pages: readonly StreamPage[],
  current: string,
  hasDwelt: boolean,
  quietSince: number,
): string {
  const shown = pages.find(({ path }) => path === current);
  if (!(shown?.done || shown?.failed) || !hasDwelt) return current;
  const started = pages.filter((page) => page.path !== current && hasStarted(page));
  return (started.find(({ lastAt }) => lastAt > quietSince) ?? started[0])?.path ?? current;
}

function hasStarted({ length, lastAt, saved, done, failed }: StreamPage): boolean {
  return length > 0 && lastAt > 0 && !saved && !done && !failed;
}

function areSame(a: readonly string[], b: readonly string[]): boolean {
  return a.length === b.length && a.every((path, at) => path === b[at]);
}
