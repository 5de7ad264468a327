/**
 * One watch over the whole page, for all who want to know what comes, goes and changes. The browser asks every observer
 * about every change: with one for each of them, a format for a whole book took a third longer.
 */
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { SHEET_PADCOL_ATTR } from '#shared/sheets/pad-marks.ts';

/**
 * Calls `arrived` for each element that a script or an edit adds, not for those inside it, nor for the runtime's. What
 * the parser adds is not told: whoever watches looks at the whole page once, when that is parsed.
 */
export function onElementsAdded(arrived: (el: Element) => void): void {
  if (!arrivals.length) whenParsed(() => onChildrenChanged(tellOfArrivals));
  arrivals.push(arrived);
}

/** Calls `changed` when children of any element came or went, the runtime's own among them. */
export function onChildrenChanged(changed: Changed): void {
  childListeners.push(changed);
  watch();
}

/** Calls `changed` when one of these attributes was written on any element. */
export function onAttributesChanged(names: readonly string[], changed: Changed): void {
  for (const name of names) attributeListeners.set(name, [...(attributeListeners.get(name) ?? []), changed]);
  watch();
}

/** Runs when the page's markup is parsed: now, when it already is. */
export function whenParsed(run: () => void): void {
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', run, { once: true });
  else run();
}

type Changed = (records: readonly MutationRecord[]) => void;

const arrivals: ((el: Element) => void)[] = [];
const childListeners: Changed[] = [];
const attributeListeners = new Map<string, Changed[]>();
let watcher: MutationObserver | null = null;

/** Asked again, the same observer watches for what is wanted by now. */
function watch(): void {
  watcher ??= new MutationObserver(tell);
  watcher.observe(document, {
    subtree: true,
    childList: childListeners.length > 0,
    attributeFilter: [...attributeListeners.keys()],
  });
}

function tell(records: readonly MutationRecord[]): void {
  const told = new Map<Changed, MutationRecord[]>();
  for (const record of records) {
    const { type, attributeName } = record;
    const concerned = type === 'childList' ? childListeners : (attributeListeners.get(attributeName!) ?? []);
    for (const changed of concerned) {
      const known = told.get(changed);
      if (known) known.push(record);
      else told.set(changed, [record]);
    }
  }
  for (const [changed, its] of told) attempt(() => changed(its));
}

function tellOfArrivals(records: readonly MutationRecord[]): void {
  for (const { addedNodes } of records) {
    for (const node of addedNodes) if (node instanceof Element) tellOf(node);
  }
}

function tellOf(el: Element): void {
  // A long sheet gets thousands of spare cells at once.
  if (el.hasAttribute(OVERLAY_ATTR) || el.hasAttribute(SHEET_PADCOL_ATTR) || !el.isConnected) return;
  if (el.parentElement?.closest(`[${OVERLAY_ATTR}]`)) return;
  for (const arrived of arrivals) attempt(() => arrived(el));
}

function attempt(look: () => void): void {
  try {
    look();
  } catch (error) {
    console.warn('[hygiene] a change of the page could not be looked at:', String(error).slice(0, 120));
  }
}
