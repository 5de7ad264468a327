/**
 * A line that tells of the selected numbers. Over a sheet it is their sum, or whichever figure the person chose last; over a
 * document's table their sum, average and count.
 */
import { formatGridDisplay, formatValue } from '#shared/sheets/formats/format-display.ts';
import { parseNumericText, readerAmong } from '#shared/sheets/formula/numeric-text.ts';
import type { GridLocale } from '#shared/sheets/formula/values.ts';
import { GRID_ATTRS } from '#shared/sheets/grid-attrs.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { h, tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { tr, uiDir } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss } from '../../core/tool-kit/tool-styles.ts';
import { countedText, gridLocaleOf } from '../cells/dom-io.ts';
import { sheetEntry } from '../entry/sheet-entry.ts';
import { gridSelectionCells } from './grid-selection.ts';
import { afterSelectionPainted, paintGridSelection } from './overlay.ts';
import { activeGridCell } from './selection-state.ts';

/**
 * The value is text ready to be shown. The key ends the name of the translated label and is also
 * what gets stored as the person's choice, so renaming one needs a new label and makes an older
 * stored choice match nothing.
 */
export interface SheetStat {
  key: 'sum' | 'average' | 'min' | 'max' | 'count' | 'countNumbers';
  value: string;
}

const STAT_KEY = 'lx-sheet-stat';

/**
 * With nothing selected the list of cells is empty; that counts as no sheet and hides the line. A
 * single cell of a sheet ends the same way, since `sheetStats` answers null for it. A line that
 * was never built needs no hiding.
 */
export function installStatusLine(): void {
  afterSelectionPainted(() => {
    const cells = gridSelectionCells();
    const isSheet = cells[0]?.closest('[data-lx-sheet-tab]') != null;
    const stats = isSheet ? sheetStats(cells) : null;
    if (stats) showSheetStat(stats);
    else if (!isSheet && cells.length > 1) showSelectionStatus(gridSelectionSummary(cells));
    else if (line) line.hidden = true;
  });
}

/** Null when there is nothing to tell. */
export function sheetStats(cells: readonly Element[]): SheetStat[] | null {
  if (cells.length < 2) return null;
  const { texts, numbers } = valuesOf(cells);
  if (!texts.length) return null;
  const counts: SheetStat[] = [{ key: 'count', value: String(texts.length) }];
  // Only words are selected, so their count is the one figure there is.
  if (!numbers.length) return counts;
  const sum = sumOf(numbers);
  const figures = {
    sum,
    average: sum / numbers.length,
    min: numbers.reduce((least, number) => Math.min(least, number)),
    max: numbers.reduce((most, number) => Math.max(most, number)),
  };
  // The sum has to stay first: `showSheetStat` falls back on the first figure when the stored
  // choice isn't among them.
  return [
    ...Object.entries(figures).map(
      ([key, number]) => ({ key, value: written(number, localeOf(cells)) }) as SheetStat,
    ),
    ...counts,
    { key: 'countNumbers', value: String(numbers.length) },
  ];
}

/** Of a document's table, with numbers written as its language does. */
export function gridSelectionSummary(cells: readonly HTMLTableCellElement[]): SheetStat[] {
  const { texts, numbers } = valuesOf(cells);
  // Ten decimals cut off the tail that a division leaves: 10 / 3 goes on as 3.3333333333.
  const shown = (number: number) => formatValue(Number(number.toFixed(10)), localeOf(cells));
  const sum = sumOf(numbers);
  const parts: SheetStat[] = [];
  if (numbers.length > 0) parts.push({ key: 'sum', value: shown(sum) });
  if (numbers.length > 1) parts.push({ key: 'average', value: shown(sum / numbers.length) });
  return [...parts, { key: 'count', value: String(texts.length) }];
}

let line: HTMLElement | null = null;

/** What the cells hold, empty ones left out, and which of it are numbers. */
function valuesOf(cells: readonly Element[]): { texts: string[]; numbers: number[] } {
  // What the attribute holds goes before the text that is shown. The text counts only where the
  // attribute is missing altogether.
  const filled = cells
    .map((cell) => ({ held: cell.getAttribute(GRID_ATTRS.value), text: countedText(cell).trim() }))
    .filter(({ held, text }) => held ?? text);
  const table = cells[0]?.closest('table');
  // Where nothing is worked out, no number stands beside "1.200".
  const bare = filled.flatMap(({ held, text }) => (held === null ? text : []));
  // Only outside a grid are the bare texts read together, by a reader made from all of them and
  // the table's language. In a grid it answers null, and `parseNumericText` decides alone.
  const read =
    table && !table.hasAttribute(GRID_ATTRS.grid) ? readerAmong(bare, gridLocaleOf(table)) : () => null;
  // A 0 stays among the numbers, since `??` passes over null and undefined only. What can't be
  // read as a number becomes an empty list, which `flatMap` drops, so there may be fewer numbers
  // than texts.
  return {
    texts: filled.map(({ held, text }) => held ?? text),
    numbers: filled.flatMap(
      ({ held, text }) => (held === null ? read(text) : null) ?? parseNumericText(held ?? text) ?? [],
    ),
  };
}

/** What each addition rounds off is added at the end: thousands of amounts would leave a trace of it. */
function sumOf(numbers: readonly number[]): number {
  // Take 1e16, 1 and -1e16. Adding the 1 leaves the total at 1e16 and puts the lost 1 in `rest`;
  // the last step brings the total to 0, and 0 + 1 gives the right sum, where plain adding gives
  // 0. No numbers give 0.
  let [total, rest] = [0, 0];
  for (const number of numbers) {
    const next = total + number;
    // The larger of the two goes first in the subtraction, because the digits that get lost are
    // those of the smaller one.
    rest += Math.abs(total) >= Math.abs(number) ? total - next + number : number - next + total;
    total = next;
  }
  return total + rest;
}

function openLine(): HTMLElement {
  // Built when first needed, and again if it has been taken out of the document since.
  if (!line?.isConnected) line = build();
  line.hidden = false;
  line.dir = uiDir();
  return line;
}

function showSelectionStatus(parts: readonly SheetStat[]): void {
  const shown = parts.map(({ key, value }) => {
    const part = h('span', 'lxk-gridstat-part', `${tr(`toolDialogs.grid.stat.${key}`)} `);
    part.append(h('span', 'lxk-gridstat-v', value));
    return part;
  });
  // Replaces whatever was there, the list of a sheet included. The styles place the line by which
  // of the two it holds.
  openLine().replaceChildren(...shown);
}

function showSheetStat(stats: readonly SheetStat[]): void {
  const into = openLine();
  const chosen = storedChoice();
  // The stored choice may be missing here: with `average` stored and only words selected, the
  // count is shown. The store isn't touched, so the average is back with the next numbers.
  // `sheetStats` gives null rather than an empty list, so there is a first figure.
  const shown = stats.find(({ key }) => key === chosen) ?? stats[0]!;
  const select = h('select', 'lxk-gridstat-pick');
  select.setAttribute('aria-label', tr('toolDialogs.grid.figures'));
  for (const { key, value } of stats) {
    const option = h('option', '', `${tr(`toolDialogs.grid.stat.${key}`)}  ${value}`);
    option.value = key;
    option.selected = key === shown.key;
    select.append(option);
  }
  // The paint asked for at the end makes the followers run on the next frame, and they build this
  // list anew from what is stored.
  select.addEventListener('change', () => {
    try {
      localStorage.setItem(STAT_KEY, select.value);
    } catch {
      // It holds for this selection.
    }
    // One types on in the cells.
    sheetEntry.arrive(activeGridCell);
    writeAt(activeGridCell);
    paintGridSelection();
  });
  into.replaceChildren(select);
}

/**
 * Reading the storage can throw where the browser denies it; that counts as no choice. Whether the
 * key still exists is left to `showSheetStat`.
 */
function storedChoice(): string | null {
  try {
    return localStorage.getItem(STAT_KEY);
  } catch {
    return null;
  }
}

/**
 * The first cell speaks for all of them. Outside a table the decimal sign is a point.
 */
function localeOf([cell]: readonly Element[]): GridLocale {
  const table = cell?.closest('table');
  return table ? gridLocaleOf(table) : { decimal: '.' };
}

/** As the cells write theirs: 6.601 would be another number in a sheet of another language. */
function written(number: number, locale: GridLocale): string {
  // Rounding comes before counting the decimals: 0.30000000000000004 becomes 0.3 and is written
  // with one decimal, not seventeen.
  const rounded = Number(number.toFixed(10));
  const decimals = String(rounded).split('.')[1]?.length ?? 0;
  return formatGridDisplay(rounded, { kind: 'thousands', decimals }, locale);
}

function build(): HTMLElement {
  defineToolCss('grid-status', LOOK);
  const root = tkRoot('lxk-gridstat', 'grid-status');
  root.setAttribute('role', 'status');
  document.body.append(root);
  return root;
}

const LOOK = `
.lxk-gridstat {
  position: fixed;
  bottom: 16px;
  left: 50%;
  z-index: 30;
  display: block;
  border: 1px solid var(--ds-line);
  border-radius: var(--ds-round);
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-2);
  color: var(--ds-ink);
  transform: translateX(-50%);
}
.lxk-gridstat[hidden] { display: none; }
/* Over a document, the bar of Vyr has the middle of the foot; on a phone, it has the side where the line begins. */
.lxk-gridstat:has(.lxk-gridstat-part) { bottom: calc(8px + var(--lx-stage-reserve-b, 0px) / var(--lx-ui-zoom, 1)); }
@media (max-width: 560px) {
  .lxk-gridstat:has(.lxk-gridstat-pick) { inset-inline: auto 12px; transform: none; }
}
.lxk-gridstat-part {
  display: inline-block;
  padding: 8px 0 8px 14px;
  color: var(--ds-ink-2);
  font: 500 13px/18px var(--ds-font);
}
.lxk-gridstat-part:last-child { padding-right: 14px; }
.lxk-gridstat-v { color: var(--ds-ink); font-variant-numeric: tabular-nums; }
.lxk-gridstat-pick {
  min-height: 34px;
  padding: 0 12px;
  border: 0;
  border-radius: var(--ds-round);
  background: transparent;
  color: inherit;
  font: 500 13px/18px var(--ds-font);
  font-variant-numeric: tabular-nums;
  cursor: pointer;
}`;
