/** Where the caret stands, and whether something can be suggested there. */
import { straightQuotes } from '#shared/page/suggestion/lines.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { isEmptyLine } from '../../editing/caret/landing-caret.ts';
import { isBlank } from '../../editing/session/text-hosts.ts';
import { PAUSE_KEY } from '../hints/off-offer.ts';
import { blockOf, splitAtCaret } from '../reading/caret-text.ts';
import { entriesOf } from '../reading/page-entries.ts';
import { tableCell } from '../reading/table-cell.ts';
import type { Autocomplete, CaretSpot, Surface } from './state.ts';

/** Code, links, forms, sheets, played blocks, labels of drawings, and what writes itself. */
const SKIPPED =
  'pre, code, a[href], form, button, [data-lx-stage], [data-lx-sheet], [data-lx-sheet-tab], [data-lx-draw], [data-lx-shape-text], [data-lx-toc], [data-lx-pending]';
/** What may stand behind the caret: it closes the sentence that is being written. */
const CLOSING = /^[\s"')\]}”’».,;:!?]*$/;
const CELL = 'td, th';

export interface CaretPlace {
  hostEl: HTMLElement;
  surface: Surface;
  r: Range;
  el: Element;
  /** A cell, else the block around the caret. */
  block: HTMLElement;
}

/** Nothing is suggested and nothing asked, unless the person says what to write. */
export function isOff({ state, host }: Autocomplete): boolean {
  return !state.enabled || host.isComposing() || isPaused(host.pagePath());
}

export function isPaused(pagePath: string): boolean {
  try {
    return sessionStorage.getItem(PAUSE_KEY + pagePath) === '1';
  } catch {
    return false;
  }
}

/** Null without a caret, or where nothing is suggested. */
export function caretPlace({ host }: Autocomplete): CaretPlace | null {
  const hostEl = host.editingHost();
  const selection = getSelection();
  if (!hostEl || !selection?.isCollapsed || !selection.rangeCount) return null;
  const r = selection.getRangeAt(0).cloneRange();
  const el = elementOf(r.startContainer);
  if (!el || !hostEl.contains(el) || el.closest(SKIPPED)) return null;
  const surface = host.surfaceOf(hostEl);
  if (!surface) return null;
  const cell = surface === 'deck' ? null : el.closest<HTMLElement>(CELL);
  return { hostEl, surface, r, el, block: cell && hostEl.contains(cell) ? cell : blockOf(el, hostEl) };
}

/** `anywhere`: also where words follow in the block. */
export function here(partner: Autocomplete, anywhere = false): CaretSpot | null {
  return isOff(partner) ? null : spotAtCaret(partner, anywhere);
}

/** The same, whether or not suggestions are wanted. */
export function spotAtCaret(partner: Autocomplete, anywhere = false): CaretSpot | null {
  const place = caretPlace(partner);
  if (!place) return null;
  const { hostEl, surface, r, el } = place;
  if (isCell(place)) {
    const { before, after } = splitAtCaret(place.block, r);
    const cell = tableCell(place.block, before);
    if (!cell || !(anywhere || endsThere(after))) return null;
    return { hostEl, surface, r, block: place.block, before, after, entries: [], idx: -1, cell };
  }
  const entries = entriesOf(rootOf(place));
  const idx = entries.findIndex((entry) => entry.el.contains(el));
  const block = entries[idx]?.el ?? place.block;
  if (isTaken(block)) return null;
  const { before, after } = splitAtCaret(block, r);
  return anywhere || endsThere(after) ? { hostEl, surface, r, block, before, after, entries, idx } : null;
}

/** The place that a block takes, whether or not somebody writes in it. */
export function spotOf({ host }: Autocomplete, block: HTMLElement): CaretSpot | null {
  const hostEl = block.closest<HTMLElement>('[data-lx-doc-tab], [data-lumivex-box]') ?? document.body;
  const surface = host.surfaceOf(hostEl);
  if (!surface) return null;
  const entries = entriesOf(rootOf({ hostEl, surface }));
  const idx = entries.findIndex(({ el }) => el.contains(block));
  const r = document.createRange();
  r.setStart(block, 0);
  return { hostEl, surface, block, r, before: '', after: '', entries, idx };
}

/** What is read as one text around the caret: a slide, a page, or the document. */
export function rootOf({ hostEl, surface }: Pick<CaretSpot, 'hostEl' | 'surface'>): Element {
  if (surface === 'deck') return hostEl.closest('[data-lumivex-slide]') ?? hostEl;
  return surface === 'page' ? document.body : hostEl;
}

export function isCell({ block }: Pick<CaretPlace, 'block'>): boolean {
  return block.matches(CELL);
}

/** Also on a slide, where a table's row is one block. */
export function isInCell({ hostEl, el }: Pick<CaretPlace, 'hostEl' | 'el'>): boolean {
  const cell = el.closest(CELL);
  return cell !== null && hostEl.contains(cell);
}

export function endsThere(after: string): boolean {
  return CLOSING.test(after);
}

/** A picture has the whole line: words would be shown upon it. */
function isTaken(block: Element): boolean {
  return isBlank(block) && !isEmptyLine(block);
}

/** The block's text before the caret; null when the caret is elsewhere. */
export function typedIn(block: Element): string | null {
  const selection = getSelection();
  if (!selection?.isCollapsed || !selection.rangeCount || !block.contains(selection.anchorNode)) return null;
  if (isTaken(block)) return null;
  return splitAtCaret(block, selection.getRangeAt(0)).before;
}

/** A quotation mark takes its form once it is typed. */
export function atSpot(block: Element, typed?: string): boolean {
  const now = typedIn(block);
  return now !== null && (typed === undefined || straightQuotes(now) === straightQuotes(typed));
}
