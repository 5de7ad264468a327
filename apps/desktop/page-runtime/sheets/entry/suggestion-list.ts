/** The list under a cell that offers functions and ranges while a formula is typed. The cell keeps the caret. */
import type { FormulaSuggestion } from '#shared/sheets/formula/suggestions.ts';
import { seenFoot } from '../../core/tool-kit/seen-foot.ts';
import { h, tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { tr, uiLanguage } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss, tkCss } from '../../core/tool-kit/tool-styles.ts';

export function showSuggestions(
  anchor: DOMRect,
  items: readonly FormulaSuggestion[],
  accept: (item: FormulaSuggestion) => void,
): void {
  if (!items.length) {
    hideSuggestions();
    return;
  }
  [panelItems, panelIndex, panelAccept] = [items, 0, accept];
  if (!list?.isConnected) list = build();
  list.hidden = false;
  paint();
  placeSuggestions(anchor);
}

/** Under its cell, or above it where there is more room. */
export function placeSuggestions(anchor: DOMRect): void {
  if (!list || list.hidden) return;
  const below = seenFoot() - 8 - (anchor.bottom + 4);
  const above = anchor.top - 4 - 8;
  const want = Math.min(MOST_PX, list.scrollHeight || MOST_PX);
  const isUpward = below < Math.min(want, 160) && above > below;
  const room = Math.min(MOST_PX, Math.max(LEAST_PX, isUpward ? above : below));
  const height = Math.min(want, room);
  const left = Math.max(8, Math.min(anchor.left, innerWidth - (list.offsetWidth || 280) - 8));
  tkCss(list, {
    left: `${Math.round(left)}px`,
    top: `${Math.round(isUpward ? anchor.top - 4 - height : anchor.bottom + 4)}px`,
    maxHeight: `${room}px`,
  });
}

/** Answers whether the list took the key. Escape closes it, and is still the cell's. */
export function handleSuggestionKey({ key }: Pick<KeyboardEvent, 'key'>): boolean {
  if (!suggestionsOpen()) return false;
  if (key === 'ArrowDown' || key === 'ArrowUp') {
    panelIndex = (panelIndex + (key === 'ArrowDown' ? 1 : -1) + panelItems.length) % panelItems.length;
    paint();
    return true;
  }
  if (key === 'Escape') hideSuggestions();
  if (key !== 'Tab' && key !== 'Enter') return false;
  take(panelIndex);
  return true;
}

export function suggestionsOpen(): boolean {
  return list !== null && !list.hidden;
}

export function hideSuggestions(): void {
  if (list) list.hidden = true;
}

const MOST_PX = 320;
const LEAST_PX = 120;

let list: HTMLElement | null = null;
let panelItems: readonly FormulaSuggestion[] = [];
let panelIndex = 0;
let panelAccept: (item: FormulaSuggestion) => void = () => {};

function take(index: number): void {
  const item = panelItems[index];
  hideSuggestions();
  if (item) panelAccept(item);
}

function paint(): void {
  const rows = panelItems.map((item, at) => {
    const { label } = item;
    const help = helpOf(item);
    const row = h('div', 'lxk-gridsug-row');
    const isChosen = at === panelIndex;
    row.setAttribute('role', 'option');
    row.setAttribute('aria-selected', String(isChosen));
    row.append(h('div', 'lxk-gridsug-name', label));
    if (isChosen && help) row.append(h('div', 'lxk-gridsug-help', help));
    row.addEventListener('pointerdown', (event) => {
      event.preventDefault();
      event.stopPropagation();
      take(at);
    });
    return row;
  });
  list!.ariaLabel = tr('toolDialogs.grid.suggestions');
  list!.replaceChildren(...rows, foot());
  rows[panelIndex]?.scrollIntoView({ block: 'nearest' });
}

/** In other languages, what the menu of functions says of them, and no English beside it. */
function helpOf({ label, help }: FormulaSuggestion): string {
  if (/^en\b/i.test(uiLanguage())) return help;
  const key = `sheetBar.function.${/^=?([A-Z]+)(?:\(|$)/.exec(label)?.[1]}`;
  const text = tr(key);
  return text === key ? '' : text;
}

function foot(): HTMLElement {
  const el = h('div', 'lxk-gridsug-foot');
  const keys: Record<string, string> = { '{tab}': 'Tab', '{arrows}': '↑↓' };
  for (const piece of tr('toolDialogs.grid.suggestFoot').split(/(\{tab\}|\{arrows\})/)) {
    if (keys[piece]) el.append(h('kbd', 'lxk-kbd', keys[piece]));
    else if (piece) el.append(piece);
  }
  return el;
}

function build(): HTMLElement {
  defineToolCss('grid-suggest', LOOK);
  const root = tkRoot('lxk-gridsug', 'grid-suggest');
  root.setAttribute('role', 'listbox');
  root.dir = 'ltr';
  // The cell keeps the caret and the page hears nothing of it.
  for (const type of ['mousedown', 'pointerup', 'mouseup', 'click']) {
    root.addEventListener(type, (event) => {
      event.preventDefault();
      event.stopPropagation();
    });
  }
  document.body.append(root);
  return root;
}

const LOOK = `
.lxk-gridsug {
  position: fixed;
  z-index: 40;
  box-sizing: border-box;
  width: 280px;
  padding: 4px;
  overflow: auto;
  border: 1px solid var(--ds-line);
  border-radius: var(--ds-radius);
  background: var(--ds-raised);
  box-shadow: var(--ds-shadow-2);
  color: var(--ds-ink);
  font: 13px/18px var(--ds-font);
}
.lxk-gridsug[hidden] { display: none; }
.lxk-gridsug-row { display: block; padding: 5px 8px; border-radius: var(--ds-radius-s); cursor: pointer; }
.lxk-gridsug-row:hover { background: var(--ds-hover); }
.lxk-gridsug-row[aria-selected="true"] { background: var(--ds-chosen); }
.lxk-gridsug-name { display: block; font-weight: 500; font-variant-numeric: tabular-nums; }
.lxk-gridsug-help { display: block; color: var(--ds-ink-2); }
.lxk-gridsug-foot { display: block; padding: 6px 8px 3px; color: var(--ds-ink-3); font-size: 12px; }
.lxk-kbd {
  display: inline-block;
  padding: 0 5px;
  border: 1px solid var(--ds-line-strong);
  border-radius: 4px;
  font-size: 11px;
}`;
