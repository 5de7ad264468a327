/** What is drawn around a formula while it is typed: each range that it names in a colour of its own, and what it gives. */
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { defineToolCss, tkCss } from '../../core/tool-kit/tool-styles.ts';
import { gridSurfaceOf } from '../selection/overlay.ts';

/**
 * Taken in turn by a range's position: with six colours, the seventh range (6 % 6 = 0) has the
 * first one again.
 */
export const RANGE_COLOURS = ['#2563eb', '#c2410c', '#7c3aed', '#15803d', '#be185d', '#0e7490'];

/**
 * Draws all boxes anew on each call, in a layer over the grid of the first group's table. Without
 * a first cell, or a surface for its table, the boxes are cleared.
 */
export function paintReferencedRanges(groups: readonly (readonly HTMLTableCellElement[])[]): void {
  lastRefGroups = groups;
  const table = groups[0]?.[0]?.closest('table');
  const surface = table && gridSurfaceOf(table);
  if (!surface) {
    layer?.replaceChildren();
    return;
  }
  // The layer may have been taken out of the page, or belong to another table's surface.
  if (!layer?.isConnected || layer.parentElement !== surface) {
    layer?.remove();
    layer = chromeElement('div', 'grid-refs');
    layer.style.cssText =
      'position: absolute; inset: 0; z-index: 5; pointer-events: none; contain: layout style;';
    surface.append(layer);
  }
  watch(table);
  // Cells are measured against the window, boxes placed within the layer, so its corner is
  // subtracted.
  const origin = layer.getBoundingClientRect();
  layer.replaceChildren(
    ...groups.map((cells, at) => {
      // Two opposite corners are enough for a rectangle, and each group needs at least one cell.
      // The smaller and larger edges are taken, so it doesn't matter which corner comes first.
      const [first, last] = [cells[0]!, cells.at(-1)!].map((cell) => cell.getBoundingClientRect());
      const [left, top] = [Math.min(first!.left, last!.left), Math.min(first!.top, last!.top)];
      const box = chromeElement('div', 'grid-refs');
      box.style.cssText =
        'position: absolute; box-sizing: border-box; pointer-events: none; border-radius: 2px; ' +
        `border: 2px dashed ${RANGE_COLOURS[at % RANGE_COLOURS.length]}; ` +
        `left: ${Math.round(left - origin.left)}px; top: ${Math.round(top - origin.top)}px; ` +
        `width: ${Math.round(Math.max(first!.right, last!.right) - left)}px; ` +
        `height: ${Math.round(Math.max(first!.bottom, last!.bottom) - top)}px;`;
      return box;
    }),
  );
}

export function clearReferencedRanges(): void {
  // Emptied too, or the next change of the table's size would draw the old ranges again.
  lastRefGroups = [];
  layer?.replaceChildren();
}

/** Beside the cell. */
export function showResultPreview(anchor: DOMRect, text: string): void {
  if (!chip?.isConnected) chip = build();
  chip.textContent = text;
  // Has to come before placing, which passes over a hidden chip.
  chip.hidden = false;
  placeResultPreview(anchor);
}

/**
 * Centred on the cell's height: for a cell at 100px that is 20px high, the top is 100 + (20 - 26)
 * / 2 = 97px.
 */
export function placeResultPreview(anchor: DOMRect): void {
  if (!chip || chip.hidden) return;
  tkCss(chip, {
    left: `${Math.round(anchor.right + 8)}px`,
    top: `${Math.round(anchor.top + (anchor.height - CHIP_PX) / 2)}px`,
  });
}

export function hideResultPreview(): void {
  if (chip) chip.hidden = true;
}

const CHIP_PX = 26;

let layer: HTMLElement | null = null;
let chip: HTMLElement | null = null;
let lastRefGroups: readonly (readonly HTMLTableCellElement[])[] = [];
let observer: ResizeObserver | null = null;
let watched: Element | null = null;

/**
 * One table at a time is observed. The observer calls back once soon after `observe`, too; that
 * repaint ends here at the first line, as the table is the same, so it doesn't go round in
 * circles.
 */
function watch(table: Element): void {
  if (watched === table) return;
  observer ??= new ResizeObserver(() => lastRefGroups.length && paintReferencedRanges(lastRefGroups));
  observer.disconnect();
  observer.observe(table);
  watched = table;
}

function build(): HTMLElement {
  defineToolCss('grid-preview', LOOK);
  const root = tkRoot('lxk-gridval', 'grid-preview');
  root.dir = 'ltr';
  document.body.append(root);
  return root;
}

/**
 * Fixed, because the anchor is measured against the window; after scrolling it has to be placed
 * again.
 */
const LOOK = `
.lxk-gridval {
  position: fixed;
  z-index: 39;
  display: block;
  box-sizing: border-box;
  height: ${CHIP_PX}px;
  max-width: 240px;
  padding: 0 8px;
  overflow: hidden;
  border-radius: var(--ds-radius-s);
  background: var(--ds-ink);
  color: var(--ds-paper);
  font: 500 12px/26px var(--ds-font);
  font-variant-numeric: tabular-nums;
  text-overflow: ellipsis;
  white-space: nowrap;
  pointer-events: none;
}
.lxk-gridval[hidden] { display: none; }`;
